import { ref } from 'vue'
import { prepareAudio } from '#kit/audio.ts'
import { toast } from '#kit/dialogs.ts'
import { storage } from '#kit/storage.ts'
import type { HostEvents } from '#view/bridge/host-events.ts'
import { AudioManager } from './audio-manager.ts'
import type { LineFor } from './view-line.ts'

type SoundingLine = LineFor<{ 'audio.set': { enabled: boolean } }, Pick<HostEvents, 'audio.request'>>

/** One switch for all editors. */
const SOUND_KEY = 'editorSoundOn'
const KEY_CLICK = '11'

/** What the view gives to hear, while the user wants to hear it. */
export class ViewSounds {
  readonly on = ref(true)
  private readonly line: SoundingLine
  private readonly manager = AudioManager.getInstance()
  /** Another page lies above, or the phone is locked. */
  private hidden = false

  constructor(line: SoundingLine) {
    this.line = line
    this.readSetting()
    line.on('audio.request', (request) => this.play(request))
  }

  /** Another editor may have changed it. */
  readSetting() {
    this.on.value = storage.get(SOUND_KEY) !== false
  }

  tellView() {
    const enabled = this.on.value && !this.hidden
    this.line.send('audio.set', { enabled })
    if (enabled) prepareAudio()
  }

  /** Silence while the page is out of sight; the view starts its running sounds anew when it is told to go on. */
  hide() {
    this.hidden = true
    this.tellView()
    this.stop()
  }

  show() {
    this.hidden = false
    this.readSetting()
  }

  toggle() {
    this.on.value = !this.on.value
    storage.set(SOUND_KEY, this.on.value).catch((error) => console.error('保存音效状态失败:', error))
    this.tellView()
    if (!this.on.value) this.stop()
    toast(this.on.value ? '音效开' : '音效关')
  }

  stop() {
    this.manager.stop()
  }

  end() {
    this.manager.destroy()
  }

  playKeyClick = () => this.play({ action: 'play', audioId: KEY_CLICK })

  private play({ action, audioId, channelId, volume, loop }: HostEvents['audio.request'] & { loop?: boolean }) {
    const { manager } = this
    const loudness = Number.isFinite(volume) ? volume! : 1
    const channel = channelId || audioId
    const starts = action === 'play' || action === 'startLoop' || action === 'startChannel'
    if (starts && (this.hidden || !this.on.value)) return
    if (action === 'play') manager.playAudio(audioId)
    else if (action === 'stop') manager.stopCurrentAudio()
    else if (action === 'startLoop') manager.playAudio(audioId, false, true, false, loudness, channelId)
    else if (action === 'startChannel') manager.playChannelAudio(audioId, loudness, channel, loop === true)
    else if (action === 'stopLoop') manager.stopLoopingAudio(channel)
    else if (action === 'setLoopVolume') manager.setLoopingAudioVolume(channel, loudness)
    else if (action === 'stopAllLoop') manager.stopAllLoopingAudios()
  }
}
