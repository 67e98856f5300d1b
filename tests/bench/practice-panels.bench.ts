import { buildPanel, HABITS, SCREENS } from '#view/wiring/testing/build-panel.ts'
import { CIRCUITS } from '#view/wiring/testing/practice-panels.ts'
import { flawsOf } from '#view/wiring/testing/wire-flaws.ts'

/**
 * How long each panel's wires were before they looked for ways that are easier to follow, and devices stood in rows: as
 * built with all devices first, then tidied; as built in turn, then tidied.
 */
const BEFORE = {
  phone: {
    direct: [6747, 6222, 6397, 6222],
    reversing: [14275, 14004, 12457, 14004],
    starDelta: [18606, 16047, 15964, 16047],
    flat: [6730, 6150, 6225, 6150],
  },
  tablet: {
    direct: [12289, 12052, 11001, 12052],
    reversing: [19156, 20301, 17384, 20301],
    starDelta: [24188, 24635, 19292, 24635],
    flat: [6671, 6338, 6323, 6338],
  },
}

/** How well the wires of the first circuits can be followed. This takes the same way on every machine. */
export default async () => {
  const rows: Record<string, string | number>[] = []
  for (const screen of Object.keys(SCREENS) as (keyof typeof SCREENS)[])
    for (const circuit of Object.keys(CIRCUITS) as (keyof typeof CIRCUITS)[]) {
      const before = BEFORE[screen][circuit].values()
      for (const habit of HABITS) {
        const { panel, scenes } = await buildPanel(CIRCUITS[circuit], SCREENS[screen], habit)
        for (const state of ['as built', 'tidied']) {
          if (state === 'tidied') await scenes.beautify()
          const { length, ...counts } = flawsOf(panel)
          rows.push({
            what: `${screen}: ${circuit}, ${habit}, ${state}`,
            ...counts,
            length,
            before: before.next().value!,
          })
        }
      }
    }
  return rows
}
