import { breakers } from './breakers.ts'
import { contactors } from './contactors.ts'
import { fuses } from './fuses.ts'
import { lighting } from './lighting.ts'
import { loads } from './loads.ts'
import { machineGuards } from './machine-guards.ts'
import { meters } from './meters.ts'
import { motorProtection } from './motor-protection.ts'
import { motors } from './motors.ts'
import { type ComponentPages, toMarkdown } from './page.ts'
import { residualCurrentDevices } from './residual-current.ts'
import { sensors } from './sensors.ts'
import { signals } from './signals.ts'
import { sockets } from './sockets.ts'
import { supplies } from './supplies.ts'
import { surgeProtectors } from './surge-protectors.ts'
import { switches } from './switches.ts'
import { temperature } from './temperature.ts'
import { terminals } from './terminals.ts'
import { transmitters } from './transmitters.ts'

/** Study pages by the component's type name. */
export const COMPONENT_PAGES: ComponentPages = {
  ...breakers,
  ...contactors,
  ...fuses,
  ...lighting,
  ...loads,
  ...machineGuards,
  ...meters,
  ...motorProtection,
  ...motors,
  ...residualCurrentDevices,
  ...sensors,
  ...signals,
  ...sockets,
  ...supplies,
  ...surgeProtectors,
  ...switches,
  ...temperature,
  ...terminals,
  ...transmitters,
}

export const WIKI: Readonly<Record<string, string>> = Object.fromEntries(
  Object.entries(COMPONENT_PAGES).map(([type, page]) => [type, toMarkdown(page)]),
)
