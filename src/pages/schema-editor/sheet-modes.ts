import { shallowReactive } from 'vue'
import { toast } from '#kit/dialogs.ts'
import type { StepStatus } from '#view/schematic/commands.ts'
import type { SchematicLine } from './schematic-line.ts'

const NO_STEPS: StepStatus = {
  enabled: false,
  frameIndex: -1,
  frameCount: 0,
  hasFrames: false,
  canStep: false,
  canStepBack: false,
  hasRuntimeTimers: false,
  title: '',
  detail: '',
  clockPolicy: 'running',
  frames: [],
}

/** What the page has switched on at the sheet, and how far the steps of its circuit have come. */
export class SheetModes {
  readonly state = shallowReactive({
    /** The current is seen flowing. */
    learning: false,
    /** A finger frames symbols and moves them together. */
    marquee: false,
    symbolsLocked: false,
    /** For developers: what lines are led around. */
    obstacles: false,
    steps: NO_STEPS,
  })
  /** The sheet is there to look at and to try: nothing on it can be changed. */
  readonly isStudy: boolean
  private readonly line: SchematicLine

  constructor(line: SchematicLine, isStudy: boolean) {
    this.line = line
    this.isStudy = isStudy
    this.state.learning = isStudy
    line.on('runtime.ready', () => this.tellView())
    line.on('schema.stepDebug.status', (status) => {
      this.state.steps = status
    })
  }

  /** A view that starts knows none of it. */
  private tellView() {
    const { line, state } = this
    const { learning, marquee, symbolsLocked, obstacles } = state
    state.steps = NO_STEPS
    line.send('schema.obstacleDebug.set', { visible: obstacles })
    if (this.isStudy) line.send('mode.readonly.set', { readonly: true })
    if (symbolsLocked) line.send('schema.mode.symbolMoveLock.set', { locked: true })
    if (marquee) line.send('mode.marquee.set', { enabled: true })
    if (learning) line.send('schema.mode.learning.set', { enabled: true })
  }

  get isStepping() {
    return this.state.steps.enabled
  }

  /** Nothing can be edited; the user learns why from `mayEdit`. */
  get isLocked() {
    return this.isStudy || this.isStepping || this.state.learning
  }

  /** False, with a word to the user, while nothing can be changed. */
  mayEdit = (): boolean => {
    if (this.isStudy) toast('当前模式不支持编辑')
    else if (this.isStepping) toast('请先退出动作分解')
    else if (this.state.learning) toast('请先退出演示模式')
    return !this.isLocked
  }

  toggleMarquee = () => {
    if (!this.mayEdit()) return
    const enabled = !this.state.marquee
    if (enabled && this.state.symbolsLocked) this.setSymbolsLocked(false)
    this.setMarquee(enabled)
    toast(enabled ? '已进入框选模式' : '已退出框选模式')
  }

  toggleLearning = () => {
    const enabled = !this.state.learning
    if (this.state.marquee) this.setMarquee(false)
    this.setLearning(enabled)
    toast(enabled ? '已进入演示模式' : '已退出演示模式')
  }

  toggleStepping = () => {
    // Steps begin from the circuit that stands there.
    if (!this.line.isLoadedOrSays()) return
    const enabled = !this.isStepping
    // The view leaves both by itself.
    if (enabled) Object.assign(this.state, { marquee: false, learning: false })
    this.line.send('schema.stepDebug.set', { enabled })
    toast(enabled ? '已开启动作分解' : '已关闭动作分解')
  }

  toggleSymbolLock = () => {
    if (!this.mayEdit()) return
    const locked = !this.state.symbolsLocked
    this.setSymbolsLocked(locked)
    toast(locked ? '符号不可移动，画布不可单指拖动' : '符号可移动，画布可单指拖动')
  }

  toggleObstacles = () => {
    const visible = !this.state.obstacles
    this.state.obstacles = visible
    this.line.send('schema.obstacleDebug.set', { visible })
    toast(visible ? '障碍框已显示' : '障碍框已隐藏')
  }

  /** Only the drawing itself is to be seen. Gives what brings back what was on. */
  leaveAll(): () => void {
    const { learning, marquee } = this.state
    if (this.isStepping) this.line.send('schema.stepDebug.set', { enabled: false })
    if (learning) this.setLearning(false)
    if (marquee) this.setMarquee(false)
    return () => {
      if (learning) this.setLearning(true)
      if (marquee) this.setMarquee(true)
    }
  }

  step(way: 'next' | 'back' | 'complete') {
    const { enabled, canStep, canStepBack, hasFrames } = this.state.steps
    const can = { next: canStep, back: canStepBack, complete: hasFrames }
    if (enabled && can[way]) this.line.send(`schema.stepDebug.${way}`)
  }

  private setLearning(enabled: boolean) {
    this.state.learning = enabled
    this.line.send('schema.mode.learning.set', { enabled })
  }

  private setMarquee(enabled: boolean) {
    this.state.marquee = enabled
    this.line.send('mode.marquee.set', { enabled })
  }

  private setSymbolsLocked(locked: boolean) {
    this.state.symbolsLocked = locked
    this.line.send('schema.mode.symbolMoveLock.set', { locked })
  }
}
