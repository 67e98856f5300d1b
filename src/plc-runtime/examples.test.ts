/*
 * Plays the built-in examples on a real kernel in two ways. The first test follows a short script
 * per example, turning its words into key presses, waits, word writes and checks of outputs. The
 * second takes the examples through the editor's document form and back, then runs them under
 * scripted and random button presses and compares the outputs that lit with those the program
 * names. Both tests share one kernel, so each example begins with init and loadProgram.
 */
import { expect, test } from 'vitest'
import { engineProgramDialect, engineProgramToDocument, toEngineProgram } from '#plc/engine-program.ts'
import { builtInExampleItems } from '#plc/examples/index.ts'
import { Random } from '#plc/testing/random.ts'
import { testKernel } from './testing/kernel.ts'

// Each program is operated as its text tells. +X0 presses and holds, -X0 lets go, ^X0 presses shortly, a number waits that
// many ms, D0=5 writes a word, Y0 must be on, !Y0 must be off. Where the Siemens program differs, its story stands apart.
const STORIES: Readonly<Record<string, string>> = {
  '01': '!Y0 +X0 Y0 -X0 !Y0',
  '02': 'Y0 +X0 !Y0 -X0 Y0',
  '03': '+X0 !Y0 +X1 Y0 -X0 !Y0',
  '04': '!Y0 +X0 Y0 +X1 -X0 Y0 -X1 !Y0',
  '05': '+X0 !Y0 +X1 Y0 -X1 +X2 Y0 -X0 !Y0',
  '06': '+X0 !Y0 +X1 Y0 -X0 !Y0 +X2 Y0',
  '07': '+X0 Y0 Y1 Y2 -X0 !Y0 !Y1 !Y2',
  '08': '+X1 !Y1 +X0 Y0 Y1 -X0 !Y0 !Y1',
  '09': '!Y0 ^X0 Y0',
  '10': '^X0 Y0 ^X1 !Y0',
  '11': '+X0 Y0 Y1 -X0 !Y0 Y1 ^X1 !Y1',
  '12': '+X0 2900 !Y0 200 Y0 ^X1 !Y0 3100 Y0 -X0 ^X3 ^X3 ^X3 ^X3 !Y1 ^X3 Y1 ^X2 !Y1',
  '13': '+X0 Y0 ^X1 !Y0 -X0 !Y0 +X0 Y0',
  '14': '+X0 !Y0 -X0 Y0 ^X1 !Y0',
  '15': '+X0 Y0 100 Y0 -X0 !Y0',
  '16': '^X0 ^X0 ^X0 ^X0 !Y0 ^X0 Y0 ^X1 !Y0',
  '17': '+X0 900 !Y0 200 Y0 -X0 !Y0',
  '18': '+X0 Y0 -X0 2900 Y0 200 !Y0',
  '19-fx': '+X0 4000 -X0 +X0 4000 !Y0 1100 Y0 ^X1 !Y0',
  '19-siemens': '+X0 4000 -X0 500 !Y0 +X0 1100 Y0 -X0 Y0 ^X1 !Y0',
  '20': '+X0 9900 !Y0 200 Y0 -X0 20 !Y0',
  '21': '+X0 400 !Y0 200 Y0 400 Y0 200 !Y0 400 Y0 -X0 20 !Y0',
  '22': '+X0 100 Y0 200 !Y0 -X0 !Y0 ^X0 Y0',
  '23': '+X0 100 -X0 ^X0 ^X0 ^X0 !Y0 ^X0 Y0 ^X1 !Y0',
  '24-fx': 'Y0 ^X0 !Y0 ^X1 ^X1 ^X1 ^X1 !Y0 ^X1 Y0 ^X1 Y0 ^X0 !Y0',
  '24-siemens': '^X1 !Y0 ^X0 ^X0 ^X0 ^X0 !Y0 ^X0 Y0 ^X1 !Y0',
  '25': '^X0 ^X0 ^X0 ^X0 !Y0 ^X0 Y0 ^X1 !Y0 ^X0 Y0 ^X2 !Y0',
  '26': '^X0 ^X0 ^X0 ^X0 !Y0 ^X0 Y0 900 Y0 200 !Y0 ^X0 !Y0',
  '27': '!Y0 ^X0 Y0 ^X0 ^X0 Y0 !Y1 ^X0 !Y0 Y1 ^X0 ^X0 Y1 ^X0 !Y0 !Y1 ^X0 Y0',
  '28': '^X1 !Y0 ^X0 !Y0 ^X1 Y0',
  '29': 'Y1 ^X0 !Y1 ^X0 ^X0 ^X0 !Y0 ^X0 Y0 ^X1 !Y0 ^X2 Y1',
  '30': 'Y0 !Y1 ^X0 ^X0 ^X0 ^X0 Y0 ^X0 !Y0 Y1 ^X1 Y0 !Y1',
  '31': '!Y0 !Y1 ^X0 Y0 !Y1 ^X1 !Y0 Y1 ^X2 !Y0 !Y1',
  '32': '^X0 Y0 500 Y0 ^X1 !Y0',
  '33': '+X0 Y0 +X1 Y0 !Y1 -X0 20 Y1 +X0 !Y0 Y1',
  '34': '^X0 Y0 ^X1 !Y0 ^X0,X1 Y0',
  '35': '^X0 Y0 ^X1 !Y0 ^X0,X1 !Y0',
  '36': '^X0 Y0 ^X0 Y0 ^X1 !Y0 ^X0 Y0',
  '37': '^X1 !Y1 ^X0 Y0 ^X2 Y0 !Y2 ^X1 !Y0 Y1 ^X2 !Y1 Y2 ^X0 !Y0 ^X3 !Y0 !Y1 !Y2 ^X0 Y0',
  '38': '^X0 Y0 4900 Y0 200 !Y0 ^X0 Y0 ^X1 !Y0',
  '39': '^X0 Y0 ^X1 Y0 !Y1 ^X2 !Y0 ^X1 Y1 !Y0 ^X0 !Y0 Y1 ^X2 !Y1',
  '40': '^X0 Y0 !Y1 +X2 !Y0 Y1 -X2 !Y0 !Y1 ^X0 Y0 ^X1 !Y0',
  '41': '^X0 Y0 ^X1 Y0 !Y1 ^X2 !Y0 ^X1 Y1 !Y0 ^X2 !Y1',
  '42': '!Y0 ^X0 Y0 !Y1 98*^X0 Y0 !Y1 ^X0 !Y0 Y1 ^X1 !Y0 !Y1',
  '43': '+X0 2900 -X0 !Y0 +X0 3100 Y0 -X0 Y0 ^X1 !Y0',
  '44': '^X0 Y0 !Y1 !Y2 4900 Y0 !Y1 200 !Y0 Y1 !Y2 1000 !Y0 !Y1 Y2 4800 !Y0 !Y1 Y2 200 Y0 !Y1 !Y2 ^X1 !Y0 !Y1 !Y2',
  '45': '49*^X0 !Y0 ^X0 Y0 49*^X0 Y0 !Y1 ^X0 !Y0 Y1 ^X1 !Y1',
  '46': '!Y0 +X0 Y0 -X0 Y0 +X1 !Y0 -X1 !Y0',
  '47': '!Y0 Y1 ^X0 Y0 !Y1 4900 Y0 200 !Y0 Y1',
  '48': 'D0=59 Y0 D0=64 Y0 D0=65 !Y0 D0=60 !Y0 D0=59 Y0',
  '49': '^X0 !Y0 ^X1 Y0 99*^X0 Y0 !Y1 ^X0 !Y0 Y1 ^X1 !Y0 ^X2 !Y1 ^X1 Y0 99*^X0 Y0 ^X0 !Y0',
  '50': '^X0 Y0 Y1 !Y2 4900 Y1 !Y2 200 Y0 !Y1 Y2 10000 Y0 Y2 +X1 !Y0 !Y1 !Y2 ^X0 !Y0 -X1 ^X0 Y1 !Y2 ^X1 !Y1',
  '51': '^X0 Y0 !Y1 !Y2 +X2 !Y0 Y1 Y2 -X2 Y0 !Y1 +X1 !Y0 ^X0 !Y0',
  '52': 'Y1 ^X1 !Y0 +X0 !Y1 !Y0 ^X1 Y0 -X0 !Y0 Y1 +X0 !Y0 ^X1 Y0 +X2 !Y0 ^X1 !Y0 -X2 !Y0 ^X1 Y0',
  '53': 'D0=0 Y0 !Y1 D0=20 !Y0 Y1 D0=79 Y1 D0=80 !Y1 Y2 D0=95 !Y2 Y3 D0=100 Y3',
}
/**
 * Waits in a story are cut into scans of this length: 2900 becomes 290 scans. The checks on either
 * side of a timer's end leave room for this grain.
 */
const SCAN_MS = 10

const kernel = await testKernel()

test.each(builtInExampleItems.map((item) => [item.name, item] as const))('%s does what it says', (name, { data }) => {
  const dialect = engineProgramDialect(data)
  const siemens = dialect === 'siemens'
  const number = name.slice(0, 2)
  // The first two characters of an example's name select its story. A number without a plain
  // entry, such as 19 or 24, falls back to the entry for its dialect, where everything but Siemens
  // uses the fx one.
  const story = STORIES[number] ?? STORIES[`${number}-${siemens ? 'siemens' : 'fx'}`]!
  kernel.init(dialect)
  kernel.loadProgram(data)
  // Stories are written with X, Y and D; for Siemens the same text is mapped to its areas, so X0
  // becomes I0, Y0 becomes Q0 and D0 becomes VW0.
  const device = (text: string): [string, number] => {
    const [area, index] = [text[0]!, Number(text.slice(1))]
    return siemens ? [{ X: 'I', Y: 'Q', D: 'VW' }[area]!, index] : [area, index]
  }
  // Devices joined by a comma are all set before the one scan that follows, so ^X0,X1 reaches the
  // program as two buttons pressed in the same scan. Priority stories such as 34 and 35 depend on
  // that.
  const press = (names: string, on: boolean) => {
    for (const text of names.split(',')) kernel.setDevice(...device(text), on)
    kernel.scan(SCAN_MS)
  }
  // Collects the steps played so far, so a failed check shows the story up to the point where it
  // broke.
  const told = [`${name}:`]
  // Some stories open with an output that must already be on, such as 02, so the program needs one
  // scan with nothing pressed before the first check.
  kernel.scan(SCAN_MS)
  for (const step of story.split(' ')) {
    told.push(step)
    // Takes apart a short press: 98*^X0 gives 98 and X0, and ^X0,X1 gives one press of both. Other
    // steps don't match, leave names undefined and fall through to the branches below.
    const [, times = '1', names] = /^(?:(\d+)\*)?\^(.+)/.exec(step) ?? []
    const [written, value] = step.split('=')
    if (names) {
      // A short press lasts one scan down and one scan up, 20 ms in all, so that the next press is
      // a fresh edge. 98*^X0 therefore takes 196 scans.
      for (let count = Number(times); count; count--) {
        press(names, true)
        press(names, false)
      }
    } else if (/^[+-]/.test(step)) press(step.slice(1), step[0] === '+')
    else if (value) {
      // The value is still text when it is tested above, so D0=0 counts as a write too.
      kernel.setDevice(...device(written!), Number(value))
      kernel.scan(SCAN_MS)
    } else if (/^\d/.test(step)) for (let ms = Number(step); ms > 0; ms -= SCAN_MS) kernel.scan(SCAN_MS)
    else expect(kernel.getDevice(...device(step.replace('!', ''))), told.join(' ')).toBe(step[0] !== '!')
  }
})

const SCANS = 2000
const LEVELS = [10, 50, 90, 97]

/** What the buttons do: a start, quick presses, a long one, then whatever comes. */
function moveButtons(buttons: boolean[], scan: number, random: Random) {
  // Scan 1 presses button 1 alone. Up to scan 299 buttons 0 and 3 are down in even scans and up in
  // odd ones, which feeds counters; up to 1099 button 0 is held for 800 scans, 16 s at 20 ms,
  // which lets timers run out. After that, buttons flip one at a time and stay as they are until
  // flipped again. The array is changed in place, so this state carries over between calls.
  if (scan < 2) buttons[1] = scan === 1
  else if (scan < 300) buttons.splice(0, 4, scan % 2 === 0, false, false, scan % 2 === 0)
  else if (scan < 1100) buttons.splice(0, 4, true, false, false, false)
  else if (random.chance(5)) {
    const place = random.below(4)
    buttons[place] = !buttons[place]
  }
}

test('every example runs for 2,000 scans under busy fingers and lights each of its outputs', () => {
  const dark: string[] = []
  for (const { name, data } of builtInExampleItems) {
    // Each example gets the same seed, so its presses don't depend on its place in the list.
    const random = new Random(1)
    const dialect = engineProgramDialect(data)
    kernel.init(dialect)
    // The way it takes through the editor.
    kernel.loadProgram(toEngineProgram(engineProgramToDocument(data)))
    const [input, output, level] = dialect === 'siemens' ? (['I', 'Q', 'VW'] as const) : (['X', 'Y', 'D'] as const)
    const outputs = [0, 1, 2, 3].map((index) => ({ area: output, index }))
    const buttons = [false, false, false, false]
    const lit = new Set<string>()
    for (let scan = 0; scan < SCANS; scan++) {
      moveButtons(buttons, scan, random)
      // Writes the next level at scans 499, 999, 1499 and 1999: (999 - 499) / 500 is 1, which
      // gives 50. The last level, 97, has just the final scan to act in.
      if (scan % 500 === 499) kernel.setDevice(level, 0, LEVELS[(scan - 499) / 500]!)
      const inputs = buttons.map((value, index) => ({ ref: { area: input, index }, value }))
      const { outputValues } = kernel.stepFast(inputs, outputs, 20)
      for (const key in outputValues) if (outputValues[key]) lit.add(key)
    }
    // Counts the distinct outputs that the program names, by searching its JSON. This relies on
    // area standing directly before index in a device. A program without outputs gives null here,
    // which makes an empty set.
    const used = new Set(JSON.stringify(data).match(/"area":"[YQ]","index":\d/g))
    if (lit.size < used.size) dark.push(`${name}: ${[...lit]} of ${used.size}`)
  }
  // Checked after the loop, so one failing run lists all examples with dark outputs.
  expect(dark).toEqual([])
})
