import { PanelLine } from '#pages/editing/line/view-line.ts'
import type { Command } from '#view/bridge/messages.ts'
import type { ViewPort } from '#view/bridge/view-link.ts'
import type { Commands, Events } from '#view/wiring/commands.ts'

type Answers = {
  [Name in keyof Commands]?: (payload: Commands[Name], panel: { emit: ViewPort<Events>['emit'] }) => void
}

/** A line to a panel that answers as the test says, already open. Everything sent is noted. */
export async function panelLine(answers: Answers) {
  const line = new PanelLine()
  const sent: Command<Commands>[] = []
  let emit!: ViewPort<Events>['emit']
  const mount = (port: ViewPort<Events>) => {
    emit = port.emit
    return {
      onCommand(command: Command<Commands>) {
        sent.push(command)
        const answer = answers[command.type] as ((payload: unknown, panel: unknown) => void) | undefined
        answer?.(command.payload, port)
      },
      unmount() {},
    }
  }
  line.link.open({ mount }, {} as HTMLElement)
  emit('runtime.ready', { runtime: '', platform: '', canvasCount: 1, renderer: '', symbolTypes: [] })
  emit('scene.loaded', { ok: true, symbolCount: 0, lineCount: 0, pinCount: 0, rawCount: 0 })
  await Promise.resolve()
  return { line, sent, emit }
}
