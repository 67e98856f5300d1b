/**
 * The sounds of the simulated devices. One main player gives the short clips, one after the other; channels of their
 * own are for what hums on or must overlap, such as a motor each.
 */
import { type Clip, SOUNDS } from '#catalogue/sounds.ts'
import { type AudioPlayer, createPlayer } from '#kit/audio.ts'

export type AudioId = string | number

interface Channel {
  audioId: AudioId
  channelId: AudioId
  context: AudioPlayer
  loop: boolean
  volume: number
}

const clipOf = (id: AudioId): Clip | undefined =>
  Object.hasOwn(SOUNDS, id) ? (SOUNDS as Record<AudioId, Clip>)[id] : undefined

/** As the clip's record says it loops without a gap; a clip that isn't made for it starts over. */
const loopOf = (clip: Clip, loop: boolean) => (loop ? (clip.loop ?? true) : false)

export class AudioManager {
  private static instance: AudioManager | null = null

  static getInstance(): AudioManager {
    AudioManager.instance ??= new AudioManager()
    return AudioManager.instance
  }

  private innerAudioContext: AudioPlayer | null = null
  private currentAudioId: AudioId | null = null
  private audioQueue: AudioId[] = []
  private readonly loopingAudios = new Map<string, Channel>()

  /**
   * Plays a clip on the main player. The one that sounds there is cut off, unless this is the same, or is to wait in
   * the queue. With `loop` it goes to a channel.
   */
  playAudio(id: AudioId, queue = false, loop = false, force = false, volume = 1, channelId?: AudioId) {
    const clip = this.clipOrComplain(id)
    if (!clip) return
    if (loop) return this.playLoopingAudio(id, volume, channelId)
    if (this.currentAudioId !== null && !this.innerAudioContext?.paused) {
      if (force) console.log('强制中断当前音频:', this.currentAudioId)
      else if (queue) return this.addToQueue(id)
      else if (String(id) === String(this.currentAudioId)) return
    }
    this.innerAudioContext?.release()
    this.currentAudioId = id
    this.innerAudioContext = createPlayer({
      src: clip.file,
      volume,
      onEnded: () => this.next(),
      onError: (error) => {
        console.error('音频播放错误:', error)
        this.next()
      },
    })
    this.innerAudioContext.play()
  }

  playLoopingAudio(id: AudioId, volume = 1, channelId: AudioId = id) {
    this.playChannelAudio(id, volume, channelId, true)
  }

  /** Plays a clip on a channel of its own. What sounds there already goes on, with the new volume. */
  playChannelAudio(id: AudioId, volume = 1, channelId: AudioId = id, loop = false) {
    const clip = clipOf(id)
    if (!clip) return
    const key = String(channelId)
    const playing = this.loopingAudios.get(key)
    if (playing && String(playing.audioId) === String(id) && playing.loop === loop) {
      setVolume(playing, volume)
      return
    }
    if (playing) this.stopChannel(key, playing)
    const end = () => {
      if (this.loopingAudios.get(key) === channel) this.loopingAudios.delete(key)
      context.release()
    }
    const context = createPlayer({
      src: clip.file,
      volume,
      loop: loopOf(clip, loop),
      onEnded: end,
      onError: (error) => {
        console.error('音频播放错误:', error)
        end()
      },
    })
    const channel: Channel = { audioId: id, channelId, context, loop, volume }
    this.loopingAudios.set(key, channel)
    context.play()
    console.log(`开始播放频道音频: ${id}`)
  }

  /** Takes a channel, or a clip: then every channel that plays it. */
  stopLoopingAudio(id: AudioId) {
    for (const [key, channel] of this.channelsFor(id)) this.stopChannel(key, channel)
  }

  setLoopingAudioVolume(id: AudioId, volume: number) {
    for (const [, channel] of this.channelsFor(id)) setVolume(channel, volume)
  }

  getLoopingAudios(): AudioId[] {
    return [...this.loopingAudios.values()].map(({ channelId }) => channelId)
  }

  stopAllLoopingAudios() {
    for (const [key, channel] of [...this.loopingAudios]) this.stopChannel(key, channel)
  }

  addToQueue(id: AudioId) {
    if (!this.clipOrComplain(id)) return
    this.audioQueue.push(id)
    console.log(`音频${id}已添加到队列，当前队列长度: ${this.audioQueue.length}`)
    if (this.currentAudioId === null) this.playNextInQueue()
  }

  playNextInQueue() {
    const id = this.audioQueue.shift()
    if (id !== undefined) this.playAudio(id)
  }

  pause() {
    if (this.currentAudioId !== null) this.innerAudioContext?.pause()
  }

  resume() {
    if (this.currentAudioId !== null) this.innerAudioContext?.play()
  }

  /** Silences everything. */
  stop() {
    this.stopCurrentAudio()
    this.stopAllLoopingAudios()
  }

  /** Channels go on. */
  stopCurrentAudio() {
    this.innerAudioContext?.stop()
    this.currentAudioId = null
    this.audioQueue = []
  }

  /** The next clip gets a new player. */
  destroy() {
    this.stop()
    this.innerAudioContext?.release()
    this.innerAudioContext = null
  }

  clearQueue() {
    this.audioQueue = []
    console.log('音频队列已清空')
  }

  getQueueLength(): number {
    return this.audioQueue.length
  }

  getQueue(): AudioId[] {
    return [...this.audioQueue]
  }

  private next() {
    this.currentAudioId = null
    this.playNextInQueue()
  }

  private clipOrComplain(id: AudioId): Clip | undefined {
    const clip = clipOf(id)
    if (!clip) console.error(`未找到ID为${id}的音频资源`)
    return clip
  }

  private channelsFor(id: AudioId): [string, Channel][] {
    const named = this.loopingAudios.get(String(id))
    if (named) return [[String(id), named]]
    return [...this.loopingAudios].filter(([, { audioId }]) => String(audioId) === String(id))
  }

  private stopChannel(key: string, { context }: Channel) {
    this.loopingAudios.delete(key)
    context.release()
    console.log(`停止循环播放音频: ${key}`)
  }
}

function setVolume(channel: Channel, volume: number) {
  channel.volume = volume
  channel.context.setVolume(volume)
}
