import { expect, test } from 'vitest'
import { findDevice } from '#catalogue/devices/index.ts'
import { printedMark } from '#catalogue/devices/record.ts'
import { DeviceCatalog } from '#catalogue/devices/study.ts'
import { COMPONENT_PAGES } from '#content/wiki/index.ts'

test('every component that the study centre lists has a page', () => {
  const listed = [...DeviceCatalog].filter(([, { hasWiki }]) => hasWiki).map(([type]) => type)
  expect(Object.keys(COMPONENT_PAGES).sort()).toEqual(listed.sort())
})

test.each(Object.entries(COMPONENT_PAGES))(
  'the page of %s is whole and names the terminals of the device',
  (type, page) => {
    const { pins } = findDevice(type)!
    const printed = pins.map(printedMark).filter(Boolean)
    // Connectors bear no marks at all: their pages call the terminals what the checker calls them.
    const marks = new Set(printed.length > 0 ? printed : pins.map(({ label }) => label))
    const named = page.terminals.flatMap(([names]) => names.split(' '))
    expect(named.sort()).toEqual([...marks].sort())

    const { terminals, faults, cautions, ...texts } = page
    const sections = [...Object.values(texts), terminals.flat().join(''), faults.join(''), cautions.join('')]
    expect(sections.filter((text) => text.trim().length < 10)).toEqual([])
  },
)
