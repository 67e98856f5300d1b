import { ManualClock } from '#clock.ts'
import type { Command, Message, PayloadOf } from '#view/bridge/messages.ts'
import { plainCopy } from '#view/bridge/plain-copy.ts'
import type { OpenView, ViewPort } from '#view/bridge/view-link.ts'
import { CanvasApp } from '#view/canvas/index.ts'
import type { Surroundings } from '#view/frame/surroundings.ts'

/** Plays the page in a test, against a real view on a canvas of 390 x 700 px that nobody sees. */
export class FramedPage<Commands, Events, View extends OpenView<Commands>> {
  readonly clock = new ManualClock()
  readonly events: Message<Events>[] = []
  /** The latest state under each key. */
  readonly states = new Map<string, unknown>()
  room = { width: 390, height: 700 }
  readonly view: View
  /** The browser tells of the room's size: of the first one too. */
  tellRoom = (): void => {}

  constructor(open: (port: ViewPort<Events>, around: Surroundings) => View, platform = 'desktop') {
    this.view = open(
      {
        container: {} as HTMLElement,
        emit: (type, ...[payload]) => this.events.push(plainCopy({ type, payload }) as Message<Events>),
        publish: (key, state) => this.states.set(key, plainCopy(state)),
        forget: (key) => this.states.delete(key),
      },
      {
        clock: this.clock,
        userAgent: 'test',
        platform,
        newCanvas: (images, view) => new CanvasApp({ ...this.room, images, view }),
        room: () => this.room,
        pixelRatio: () => 3,
        onResize: (listener) => {
          this.tellRoom = listener
          return () => {}
        },
        onNetworkBack: () => () => {},
      },
    )
  }

  send<Name extends keyof Commands>(type: Name, ...[payload]: PayloadOf<Commands, Name>): this {
    this.view.onCommand({ id: type, type, payload } as unknown as Command<Commands>)
    return this
  }

  /** Lets time pass, and everything come to rest that waits for it. */
  async wait(ms = 0): Promise<this> {
    this.clock.advance(ms)
    await new Promise((resolve) => setTimeout(resolve))
    return this
  }

  /** What the view has said under this name, since the last time it was asked. */
  heard<Name extends keyof Events>(type: Name): Events[Name][] {
    const found = this.events.filter((event) => event.type === type)
    for (const event of found) this.events.splice(this.events.indexOf(event), 1)
    return found.map((event) => event.payload as Events[Name])
  }
}
