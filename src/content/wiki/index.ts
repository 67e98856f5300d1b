/*
 * Gathers the study pages of all component groups into one table and renders each page as
 * Markdown. The groups stay separate modules; the spreads below join them under the component's
 * type name. A new group therefore needs both an import and a spread, and its pages then appear in
 * both tables.
 */
import { breakers } from './breakers.ts'
import { buttons } from './buttons.ts'
import { contactors } from './contactors.ts'
import { drives } from './drives.ts'
import { fuses } from './fuses.ts'
import { lighting } from './lighting.ts'
import { loads } from './loads.ts'
import { machineGuards } from './machine-guards.ts'
import { meters } from './meters.ts'
import { motorProtection } from './motor-protection.ts'
import { motors } from './motors.ts'
import { type ComponentPages, toMarkdown } from './page.ts'
import { relays } from './relays.ts'
import { remotes } from './remotes.ts'
import { residualCurrentDevices } from './residual-current.ts'
import { selectors } from './selectors.ts'
import { sensors } from './sensors.ts'
import { signals } from './signals.ts'
import { sockets } from './sockets.ts'
import { supplies } from './supplies.ts'
import { surgeProtectors } from './surge-protectors.ts'
import { switches } from './switches.ts'
import { temperature } from './temperature.ts'
import { terminals } from './terminals.ts'
import { timers } from './timers.ts'
import { transmitters } from './transmitters.ts'

/** Study pages by the component's type name. */
export const COMPONENT_PAGES: ComponentPages = {
  ...breakers,
  ...buttons,
  ...contactors,
  ...drives,
  ...fuses,
  ...lighting,
  ...loads,
  ...machineGuards,
  ...meters,
  ...motorProtection,
  ...motors,
  ...relays,
  ...remotes,
  ...residualCurrentDevices,
  ...selectors,
  ...sensors,
  ...signals,
  ...sockets,
  ...supplies,
  ...surgeProtectors,
  ...switches,
  ...temperature,
  ...terminals,
  ...timers,
  ...transmitters,
}

/**
 * Rendered once, when the module loads, with the same keys as the table above. A type name used in
 * two groups would keep only the page spread last, and no error would tell at run time.
 */
export const WIKI: Readonly<Record<string, string>> = Object.fromEntries(
  Object.entries(COMPONENT_PAGES).map(([type, page]) => [type, toMarkdown(page)]),
)
