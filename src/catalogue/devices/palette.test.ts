import { expect, test } from 'vitest'
import { editorPreloadImages, remoteSpriteImages, SpriteImageTable } from './image-table.ts'
import { DEVICES } from './index.ts'
import { PaletteCategoryList, PaletteIndex, searchPalette } from './palette.ts'
import { DeviceCatalog } from './study.ts'

test('every type can be placed, and stands in the palette once or in two groups', () => {
  // Names are taken from the groups and not from the index, because a map keyed by name would hide
  // the types that stand twice.
  const names = PaletteCategoryList.flatMap(({ data }) => data.map(({ name }) => name))
  expect([...PaletteIndex.keys()].sort()).toEqual(Object.keys(DEVICES).sort())
  // Keeps second and later appearances only. A type in three groups would be listed twice here and
  // fail the test.
  expect(names.filter((name, index) => names.indexOf(name) !== index).sort()).toEqual([
    'PotentiometerSprite',
    'PressureTransmitterMASprite',
    'PressureTransmitterSprite',
    'TachometerSprite',
    'TemperatureTransmitterMASprite',
    'TemperatureTransmitterSprite',
    'ThreePhaseMotorSprite',
  ])
})

test('no two devices bear the same title', () => {
  // The index holds a type once even if two groups show it, so a device can't clash with its own
  // title.
  const titles = [...PaletteIndex.values()].map(({ title }) => title)
  expect(titles.filter((title, at) => titles.indexOf(title) !== at)).toEqual([])
})

test('the search finds by title, search code, type name and group', () => {
  const found = (query: string) => searchPalette(query).flatMap(({ data }) => data.map(({ name }) => name))
  expect(found(' KQKG1P ')).toEqual(['AirSwitchSprite'])
  // All three characters occur in the trade, but no single device has them together, so the looser
  // second pass must stay empty too.
  expect(found('二极管')).toEqual([])
  expect(found('空开')).toEqual(['AirSwitchSprite', 'Air2PSwitchSprite', 'Air3PSwitchSprite', 'Air4PSwitchSprite'])
  expect(found('电源仪表')).toEqual(
    PaletteCategoryList.find(({ letter }) => letter === '电源仪表')!.data.map(({ name }) => name),
  )
  // `toBe` asks for the very same list: a blank query is answered without filtering or copying.
  expect(searchPalette('  ')).toBe(PaletteCategoryList)
})

test('the search knows the words and letters of the trade', () => {
  // Each row asks only that the type be among the results; others may be found as well.
  const words: [query: string, among: string][] = [
    ['时间继电器', 'OnDelayTimeRelaySprite'],
    ['启动按钮', 'ComplexSwitchGreenSprite'],
    ['停止按钮', 'ComplexSwitchRedSprite'],
    ['电动机', 'ThreePhaseMotorSprite'],
    ['马达', 'SinglePhaseMotorSprite'],
    ['断路器', 'Air3PSwitchSprite'],
    ['三极空开', 'Air3PSwitchSprite'],
    ['绿色按钮', 'ComplexSwitchGreenSprite'],
    ['红灯', 'RedLightSprite'],
    ['双控开关', 'OnOffSprite'],
    ['空气开关3P', 'Air3PSwitchSprite'],
    ['空开 3p', 'Air3PSwitchSprite'],
    ['km', 'AcContactorSprite'],
    ['KT2', 'OffDelayRelaySprite'],
    ['FR', 'ThermalRelaySprite'],
    ['QF', 'AirSwitchSprite'],
    ['SB', 'StopSwitchSprite'],
    ['零线排', 'NBarSprite'],
    ['地线', 'PEBarSprite'],
    ['接地排', 'PEBarSprite'],
    ['楼梯开关', 'OnOffSprite'],
    ['双联', 'DpdtSwitchSprite'],
    ['光幕', 'GratingNoSprite'],
    ['24V', 'SwitchPowerSprite'],
    ['西门子', 'Plc2Sprite'],
    ['三菱', 'Plc3umrSprite'],
  ]
  for (const [query, among] of words)
    expect(
      searchPalette(query).flatMap(({ data }) => data.map(({ name }) => name)),
      query,
    ).toContain(among)
})

test('the study centre lists the types that have a page, under their study titles', () => {
  const studied = [...DeviceCatalog.values()].filter(({ hasWiki }) => hasWiki)
  expect(studied.length).toBeGreaterThan(0)
  // The catalogue covers types without a page too; `hasWiki` tells them apart.
  expect([...DeviceCatalog.keys()].sort()).toEqual(Object.keys(DEVICES).sort())
  expect(DeviceCatalog.get('Surge1PProtectorSprite')).toEqual({
    title: '防雷器(1P)',
    img: 'surge-1p-protector.png',
    hasWiki: true,
  })
})

test('pictures to prepare: those of the static store by type, those of the app in one list', () => {
  expect(remoteSpriteImages.OnOffSprite).toEqual(['sprite/spdc-0.png', 'sprite/spdc-1.png'])
  expect(remoteSpriteImages.TextSprite).toBeUndefined()
  expect(remoteSpriteImages.DinRailSprite).toBeUndefined()
  expect(SpriteImageTable.voltmeter!.thumb).toBe('sprite/voltmeter.png')
  expect(editorPreloadImages).toContain(DEVICES.AcNoContactorSprite.images.defaultImg)
  // Paths that begin with `sprite` belong to the static store, so none may slip into the app's own
  // list.
  expect(editorPreloadImages.filter((path) => path.startsWith('sprite'))).toEqual([])
})
