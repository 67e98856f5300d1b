import { shallowRef } from 'vue'
import { toast } from '#kit/dialogs.ts'
import type { WorkKeeper } from '#pages/editing/works/work-keeper.ts'
import type { PanelLine } from '#pages/editor/panel/panel-line.ts'
import type { Practice } from '#pages/editor/scene/opening.ts'
import { drawnWires } from '#pages/editor/scene/scene-text.ts'
import type { Room, VerifyFinding, VerifyResult } from '#view/wiring/commands.ts'

/** After the last change; a panel that is being drawn on changes many times. */
const REFRESH_MS = 120

/** Compares the trainee's wires with the exercise's solution, for as long as the findings are in sight. */
export class Checking {
  /** Null while the findings are closed. */
  readonly result = shallowRef<VerifyResult | null>(null)
  private readonly line: PanelLine
  private readonly practice: Practice
  private readonly keeper: WorkKeeper
  /** The wires that the last check has found right; empty when something was wrong. */
  private rightWires = ''
  private timer: ReturnType<typeof setTimeout> | undefined

  constructor(line: PanelLine, practice: Practice, keeper: WorkKeeper) {
    this.line = line
    this.practice = practice
    this.keeper = keeper
    line.on('scene.dirty', ({ dirty }) => {
      if (!dirty || !this.result.value) return
      clearTimeout(this.timer)
      this.timer = setTimeout(() => this.refresh(), REFRESH_MS)
    })
  }

  /** Whether wires were drawn that no check has found right as they are now. */
  get isUndone(): boolean {
    const wires = drawnWires(this.keeper.text)
    return wires !== '' && wires !== this.rightWires
  }

  open = async () => {
    try {
      this.result.value = await this.check('verify.open')
    } catch (error) {
      toast((error as Error).message)
    }
  }

  /** Marks it on the panel, in the room that the findings leave. */
  focus(finding: VerifyFinding, room: Room) {
    this.line.send('editor.verify.focus', { ...finding, room })
  }

  close = () => {
    clearTimeout(this.timer)
    if (!this.result.value) return
    this.result.value = null
    this.line.send('editor.verify.clearHighlight')
  }

  private async refresh() {
    const result = await this.check('verify.refresh').catch(console.warn)
    if (result && this.result.value) this.result.value = result
  }

  private async check(reason: string): Promise<VerifyResult> {
    const { originalLines, pinToComponentMap } = this.practice
    const wires = drawnWires(await this.keeper.snapshot(reason))
    const { result } = await this.line.ask('editor.verify.run', { reason, originalLines, pinToComponentMap })
    if (!result) throw new Error('校验失败，请重试')
    this.rightWires = result.wrong + result.missing + result.extra === 0 ? wires : ''
    return result
  }
}
