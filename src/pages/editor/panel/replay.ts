import type { Tool } from '#pages/editing/chrome/tools.ts'
import type { PanelLine } from '#pages/editor/panel/panel-line.ts'
import type { Events, SceneNode } from '#view/wiring/commands.ts'

const RATES = [1, 2, 4, 0.5]

/** Draws the wires again one after the other: a demonstration those of the solution, all others what stands there. */
export class Replay {
  private readonly line: PanelLine
  private readonly demonstrated: () => SceneNode[]

  constructor(line: PanelLine, demonstrated: () => SceneNode[]) {
    this.line = line
    this.demonstrated = demonstrated
  }

  private get source() {
    const sourceLines = this.demonstrated()
    return sourceLines.length > 0 ? { sourceLines } : undefined
  }

  start = () => this.line.send('editor.traceback.start', this.source)

  /** The panel has been arranged anew. */
  goOn = () => this.line.send('editor.traceback.replay', { ...this.source, goesOn: true })

  /** They stand in place of all others until the replay is stopped, since the panel is locked that long. */
  tools({ running, paused, rate }: Events['editor.traceback.state'], stopped: () => void): Tool[] {
    const { line } = this
    const next = RATES[(RATES.indexOf(rate) + 1) % RATES.length]!
    const again: Tool = {
      id: 'replay',
      text: '重播',
      icon: 'replay',
      run: () => line.send('editor.traceback.replay', this.source),
    }
    const stop: Tool = {
      id: 'stop',
      text: '退出',
      icon: 'stop',
      run() {
        line.send('editor.traceback.stop')
        stopped()
      },
    }
    const whileRunning: Tool[] = [
      {
        id: 'rate',
        text: `${rate}倍速`,
        icon: 'speed',
        run: () => line.send('editor.traceback.rate.set', { rate: next }),
      },
      paused
        ? { id: 'resume', text: '继续', icon: 'play', run: () => line.send('editor.traceback.resume') }
        : { id: 'pause', text: '暂停', icon: 'pause', run: () => line.send('editor.traceback.pause') },
      again,
      { id: 'finish', text: '完成', icon: 'finish', run: () => line.send('editor.traceback.finish') },
    ]
    return [...(running ? whileRunning : [again]), stop].map((tool) => ({ ...tool, inBar: true }))
  }
}
