/*
 * Plays strings of key presses on a real drive and keypad and compares the text on the display.
 * The table holds a surface, the keys, the expected text and, where needed, changed parameters;
 * each row begins with a new drive. Two further tests close the dialog in the middle of an edit
 * and after a save.
 */
import { expect, test } from 'vitest'
import type { Values } from './catalogue.ts'
import { Ms300 } from './drive.ts'
import { type Key, Keypad } from './keypad.ts'
import { displayText } from './screen.ts'
import { readPanelState } from './state.ts'

/** ▲ ▼ M(ODE) E(NTER) R(UN) S(TOP), and a dot for each second that passes. */
const KEYS: Readonly<Record<string, Key>> = { '▲': 'UP', '▼': 'DOWN', M: 'MODE', E: 'ENTER', R: 'RUN', S: 'STOP' }

function play(surface: 'body' | 'dialog', keys: string, parameters: Values = {}) {
  const drive = new Ms300(readPanelState({ parameters }))
  const keypad = new Keypad(drive)
  // MI6 is on throughout, so a row that sets 02-06 to 10 gives the drive an external fault before
  // the first key.
  const inputs = [false, false, false, false, false, true, false]
  for (const now of [0, 1]) drive.judge({ isFed: true, inputs, analog: { AVI: null, ACI: null } }, now)
  let now = 1
  for (const key of keys) {
    // Time moves on dots alone. A body message said at 1 ends at 1001, so one dot clears it; in
    // the dialog it would last until 1501.
    if (key === '.') now += 1000
    drive.advance(now)
    keypad.advance(now)
    // A dot has no entry in KEYS and presses nothing.
    if (KEYS[key]) keypad.press(KEYS[key], surface, now)
  }
  return { drive, keypad, shown: displayText(drive.state) }
}

// Counts of arrows depend on the order of the tables: five steps up from 0 in 00-20 give 6,
// because 5 is not among its choices.
test.each<[string, 'body' | 'dialog', string, string, Values?]>([
  ['the reference moves in half hertz', 'body', '▲▲▲▼', 'F1.00'],
  ['pages go round', 'body', 'MMMMM', 'F0.00'],
  ['the direction', 'body', 'MMMM▼', 'rEv'],
  ['a forbidden direction', 'body', 'MMMM▼', 'Frd', { '00-23': 1 }],
  ['the user page', 'body', 'MM', 'v560'],
  ['groups end at 08', 'body', 'E▲▲▲▲▲▲▲▲▲', '08'],
  ['the body opens the parameter where it stood', 'body', 'EE', '0020'],
  ['the dialog opens the first one', 'dialog', 'EE', '0003'],
  ['DFM comes before 02-18', 'body', 'E▲▲E▲▲▲▲▲▲▲▲▲▲▲▲▲', '0239'],
  ['choices are gone through in their order', 'body', 'EEE▲▲▲▲▲', '6'],
  ['numbers keep to their limits and decimals', 'body', 'E▲EE▼', '49.99'],
  ['an edit that is left changes nothing', 'body', 'E▲EE▼ME', '50.00'],
  ['an edit that is saved', 'body', 'E▲EE▼E', 'End'],
  ['its message goes', 'body', 'E▲EE▼E.', '0100'],
  ['in the dialog it stays longer', 'dialog', 'E▲EE▼E.', 'End'],
  ['a read-only value, on the body', 'body', 'EE▲▲▲▲E', '0024'],
  ['a read-only value, in the dialog', 'dialog', 'EE▲▲▲▲▲▲▲▲▲▲E', 'READ ONLY'],
  ['RUN under terminals', 'dialog', 'R', '00-21 != keypad', { '00-21': 1 }],
  ['STOP under terminals', 'dialog', 'S', 'STOP DISABLED', { '00-21': 1 }],
  ['STOP that works after a RUN that didn’t', 'dialog', 'RS', 'F0.00', { '00-21': 1, '00-32': 1 }],
  ['RUN in a forbidden direction', 'dialog', 'R', 'DIR DISABLED', { '00-23': 2 }],
  ['RUN with a fault', 'dialog', 'R.', 'FAULT ACTIVE', { '02-06': 10 }],
  ['a fault whose cause stays is not reset', 'dialog', 'S', 'EF', { '02-06': 10 }],
])('%s', (_name, surface, keys, shown, parameters) => {
  expect(play(surface, keys, parameters).shown).toBe(shown)
})

// The stored 50 shows that the edited 49.99 was dropped, and an infinite end time that no message
// is waiting to be cleared.
test('a dialog that closes leaves no edit half done, and no message', () => {
  const edited = play('dialog', 'E▲EE▼')
  edited.keypad.leaveDialog()
  expect([displayText(edited.drive.state), edited.drive.state.parameters['01-00']]).toEqual(['0100', 50])
  const saved = play('dialog', 'E▲EE▼E')
  saved.keypad.leaveDialog()
  expect([displayText(saved.drive.state), saved.keypad.messageEndsAt]).toEqual(['0100', Number.POSITIVE_INFINITY])
})
