/** Sounds: any number of players at once, each with its own volume, and loops without a gap. */

export interface PlayerOptions {
  src: string
  volume?: number
  /** At its end the sound starts over; or it goes round between two points, in seconds, without a gap. */
  loop?: boolean | { start: number; end: number }
  onEnded?: () => void
  onError?: (error: unknown) => void
}

export interface AudioPlayer {
  readonly paused: boolean
  /** From the start, or from where it was paused. */
  play(): void
  pause(): void
  /** Back to the start. */
  stop(): void
  setVolume(volume: number): void
  /** The player can't be used afterwards. */
  release(): void
}

/** Seconds in which a stopped sound fades; cut off in the middle of a wave it would click. */
const FADE = 0.06

/** Decoded once; a motor that starts for the tenth time must start at once. */
const sounds = new Map<string, Promise<AudioBuffer>>()
let context: AudioContext | null = null
/** Until the first sound the phone's own player sleeps: awake it would work for nothing. */
let isUsed = false
/** A page that opens has other things to do for so long. */
const OPENING_MS = 2000

/** Opening the phone's player takes a slow one 50 ms: those of an idle moment, not of the first key that clicks. */
export function prepareAudio() {
  if (context) return
  // On a page that nobody has touched yet, browsers warn of it.
  if (navigator.userActivation?.hasBeenActive === false) {
    addEventListener('pointerup', prepareAudio, { capture: true, once: true })
    return
  }
  const open = () => void openContext()
  // Safari doesn't tell when it is idle.
  setTimeout(() => (typeof requestIdleCallback === 'function' ? requestIdleCallback(open) : open()), OPENING_MS)
}

export function createPlayer(options: PlayerOptions): AudioPlayer {
  isUsed = true
  const audio = openContext()
  wake()
  const gain = audio.createGain()
  gain.connect(audio.destination)
  gain.gain.value = clamp(options.volume ?? 1)
  let node: AudioBufferSourceNode | null = null
  let fader: GainNode | null = null
  let startedAt = 0
  let offset = 0
  let wanted = false
  /** Grows with every play and stop: a sound that arrives too late for its play stays silent. */
  let turn = 0

  async function start() {
    wanted = true
    turn += 1
    const mine = turn
    try {
      const buffer = await loadSound(options.src)
      if (mine !== turn) return
      node = audio.createBufferSource()
      node.buffer = buffer
      if (options.loop) {
        node.loop = true
        if (typeof options.loop === 'object') {
          node.loopStart = options.loop.start
          node.loopEnd = options.loop.end
        }
      }
      node.onended = () => {
        if (mine !== turn) return
        silence()
        options.onEnded?.()
      }
      // Its own, so that the next sound can begin while this one fades.
      fader = audio.createGain()
      fader.connect(gain)
      node.connect(fader)
      node.start(0, offset % buffer.duration)
      startedAt = audio.currentTime - offset
    } catch (error) {
      if (mine !== turn) return
      silence()
      options.onError?.(error)
    }
  }

  function silence() {
    turn += 1
    wanted = false
    offset = 0
    fader?.gain.setTargetAtTime(0, audio.currentTime, FADE / 4)
    node?.stop(audio.currentTime + FADE)
    node = null
    fader = null
  }

  return {
    get paused() {
      return !wanted
    },
    play() {
      if (!wanted) start()
    },
    pause() {
      const at = node ? audio.currentTime - startedAt : 0
      silence()
      offset = at
    },
    stop: silence,
    setVolume(volume) {
      // A jump in the wave would be heard as a click.
      gain.gain.setTargetAtTime(clamp(volume), audio.currentTime, 0.015)
    },
    release() {
      silence()
      setTimeout(() => gain.disconnect(), 2000 * FADE)
    },
  }
}

function openContext(): AudioContext {
  if (context) return context
  context = new AudioContext()
  if (!isUsed) context.suspend().then(wake, () => {})
  // Browsers keep a page silent until it is touched, and phones silence it again after a call. The finger that asks for the
  // first sound has to wake it too, mostly by the events that follow.
  for (const event of ['pointerdown', 'pointerup', 'touchend', 'click', 'keydown'])
    addEventListener(event, wake, { capture: true, passive: true })
  document.addEventListener('visibilitychange', () => document.visibilityState === 'visible' && wake())
  return context
}

function wake() {
  if (isUsed && context && context.state !== 'running') context.resume().catch(() => {})
}

function loadSound(src: string): Promise<AudioBuffer> {
  const known = sounds.get(src)
  if (known) return known
  const loading = fetch(src).then(async (response) => {
    if (!response.ok) throw new Error(`音频加载失败：${response.status}`)
    return openContext().decodeAudioData(await response.arrayBuffer())
  })
  sounds.set(src, loading)
  loading.catch(() => sounds.delete(src))
  return loading
}

const clamp = (volume: number) => Math.min(1, Math.max(0, volume))
