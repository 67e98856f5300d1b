import { surroundingsIn } from '#view/frame/surroundings.ts'
import { SchematicView } from '#view/schematic/runtime/schematic-view.ts'

// For scripts that run inside the browser: the schematic view, without the page around it.

const container = document.getElementById('canvas')!
const device = { platform: () => 'web', onNetworkChange: () => () => {} }

export const view = new SchematicView(
  { container, emit: () => {}, publish: () => {}, forget: () => {} },
  {
    ...surroundingsIn(container, device),
    adapterMode: () => 'runtime',
    place: () => ({ x: 0, y: 0, window: { width: innerWidth, height: innerHeight } }),
  },
)
