// Outputs that more than one OUT coil drives: only the last of them has an effect, so the app warns.
import { areaNamed } from './areas'
import * as json from './json-writer'
import { Action, Coil } from './program'
import { Dialect, dialect } from './state'

const MAX_OUTPUTS = 1024
const coils = memory.data(MAX_OUTPUTS)

function outputArea(): string {
  return dialect == Dialect.Siemens ? 'Q' : 'Y'
}

export function clearOutputs(): void {
  memory.fill(coils, 0, MAX_OUTPUTS)
}

export function noteOutput(action: Action): void {
  const device = action.target
  if (action.coil != Coil.Out) return
  const outputs = areaNamed(outputArea())
  if (!outputs || !device.exists || device.at != outputs.start + device.index) return
  const place = coils + device.index
  if (load<u8>(place) < 2) store<u8>(place, load<u8>(place) + 1)
}

export function writeDoubleCoils(): void {
  json.key('doubleCoilKeys')
  json.openList()
  for (let index = 0; index < MAX_OUTPUTS; index++) {
    if (load<u8>(coils + index) > 1) json.deviceText(outputArea(), index)
  }
  json.closeList()
}
