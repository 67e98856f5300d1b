import { expect, test } from 'vitest'
import { engineProgramDialect, engineProgramToDocument, toEngineProgram } from '#plc/engine-program.ts'
import { builtInExampleItems } from '#plc/examples/index.ts'
import { Random } from '#plc/testing/random.ts'
import { testKernel } from './testing/kernel.ts'

const SCANS = 2000
const LEVELS = [10, 50, 90, 97]

/** What the buttons do: a start, quick presses, a long one, then whatever comes. */
function press(buttons: boolean[], scan: number, random: Random) {
  if (scan === 0) buttons[1] = true
  else if (scan < 300) buttons.splice(0, 4, scan % 2 === 0, false, false, scan % 2 === 0)
  else if (scan < 1100) buttons.splice(0, 4, true, false, false, false)
  else if (random.chance(5)) {
    const place = random.below(4)
    buttons[place] = !buttons[place]
  }
}

test('every example runs for 2,000 scans under busy fingers and lights each of its outputs', async () => {
  const kernel = await testKernel()
  const dark: string[] = []
  for (const { name, data } of builtInExampleItems) {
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
      press(buttons, scan, random)
      if (scan % 500 === 499) kernel.setDevice(level, 0, LEVELS[(scan - 499) / 500]!)
      const inputs = buttons.map((value, index) => ({ ref: { area: input, index }, value }))
      const { outputValues } = kernel.stepFast(inputs, outputs, 20)
      for (const key in outputValues) if (outputValues[key]) lit.add(key)
    }
    const used = new Set(JSON.stringify(data).match(/"area":"[YQ]","index":\d/g))
    if (lit.size < used.size) dark.push(`${name}: ${[...lit]} of ${used.size}`)
  }
  expect(dark).toEqual([])
})
