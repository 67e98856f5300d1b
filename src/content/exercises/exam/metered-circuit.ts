import { DRAWN_STARTER, drawnMainCircuit, mainCircuit } from '#content/exercises/starter.ts'

/** The main circuit with the ammeter PA on L3, behind the transformer TA. */
export const METERED_CIRCUIT = [
  ...mainCircuit('KM').flatMap((wire) => (wire === 'QF.6 KM.5/L3' ? ['QF.6 TA.P1', 'TA.P2 KM.5/L3'] : [wire])),
  ...['TA.S1 PA.1', 'PA.2 TA.S2', 'TA.S2 E'],
]

export const DRAWN_METERED_CIRCUIT = `${drawnMainCircuit('KM').replace(
  'QF.4/5/6 - KM main.1/2/3',
  'QF.4/5 - KM main.1/2\nQF.6 - TA.1\nTA.2 - KM main.3',
)}
  TA.3 - PA.1
  PA.2 - TA.4
  PA.2 - PE b`

export const METERED_PARTS = {
  ...DRAWN_STARTER.parts,
  TA: 'current_transformer',
  PA: 'ammeter',
  PV: 'voltmeter',
  FU: 'fuse',
}
