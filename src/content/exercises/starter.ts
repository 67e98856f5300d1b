import type { PanelText } from './exercise.ts'

/** What most motor circuits have in common. */
export const MOTOR_SUPPLY: PanelText['supplies'] = ['L1', 'L2', 'L3', 'N', 'E']

/** From the breaker QF by this contactor and the thermal relay FR to the motor M. */
export const mainCircuit = (contactor: string): string[] => [
  ...['L1 QF.1', 'L2 QF.3', 'L3 QF.5'],
  ...[`QF.2 ${contactor}.1/L1`, `QF.4 ${contactor}.3/L2`, `QF.6 ${contactor}.5/L3`],
  ...[`${contactor}.2/T1 FR.1/L1`, `${contactor}.4/T2 FR.3/L2`, `${contactor}.6/T3 FR.5/L3`],
  ...['FR.2/T1 M.U', 'FR.4/T2 M.V', 'FR.6/T3 M.W', 'E M.PE'],
]

/** The same as rows of a schematic; the main contacts are called "KM main". */
export const drawnMainCircuit = (contactor: string) => `
  L1/L2/L3 - QF.1/2/3
  QF.4/5/6 - ${contactor} main.1/2/3
  ${contactor} main.4/5/6 - FR.1/2/3
  FR.4/5/6 - M.1/2/3
  PE - M.4`

/** KM2 gives the motor L1 and L3 the other way round. */
export const REVERSED = [
  ...['KM1.1/L1 KM2.1/L1', 'KM1.3/L2 KM2.3/L2', 'KM1.5/L3 KM2.5/L3'],
  ...['KM2.2/T1 KM1.6/T3', 'KM2.4/T2 KM1.4/T2', 'KM2.6/T3 KM1.2/T1'],
]

export const DRAWN_REVERSED = `${drawnMainCircuit('KM1')}
      KM1 main.1/2/3 - KM2 main.1/2/3
      KM1 main.4/5/6 - KM2 main.6/5/4`
