/*
 * Takes four PLCs through the ways a program can reach them: written in the ladder editor, fetched
 * from the user's library, and restored with the panel's draft. A table row names the PLC, its
 * dialect and a load; the load brings its own devices, wires, program and a way to see on screen
 * that it works. Relay types switch a contactor, the others move a slide by pulses. A last test
 * follows a program that is saved after the editor was reloaded.
 */
import type { Page } from 'playwright-core'
import sharp from 'sharp'
import { expect, test } from 'vitest'
import type { DeviceType } from '#catalogue/devices/index.ts'
import { engineProgramToDocument } from '#plc/engine-program.ts'
import type { PlcEngineProgram } from '#plc/types.ts'
import { press, TABLET, untilOpen, untilTold } from './browser.ts'
import { app, openSignedIn, runApp } from './running-app.ts'
import { readOwn } from './storage.ts'
import { openBlankPanel, wiresOf } from './trainee.ts'

runApp()

/** What hangs on the first output, and how to see that it works. */
interface Load {
  /**
   * Keyed by the name that the wiring uses; the search words find the device when it is added.
   */
  devices: Record<string, [type: DeviceType, search: string]>
  /**
   * OUT, PLUS and MINUS stand for terminals of the PLC, which differ by type and are filled in
   * from the table row.
   */
  wires: string
  /** The program that makes it work, as soon as it runs. */
  actions(dialect: string): object[]
  works(page: Page): Promise<void>
}

const constant = (value: number) => ({ kind: 'const', value })
/**
 * The last letter of the area decides the width: SMD gives dword, SMW word, and anything else,
 * such as SMB, byte.
 */
const move = (id: string, area: string, index: number, value: number) => ({
  ...{ id, type: 'mov', dataType: area.endsWith('D') ? 'dword' : area.endsWith('W') ? 'word' : 'byte' },
  ...{ source: constant(value), target: { area, index } },
})
/** From end to end in 40 seconds: whoever looks late still sees it move. */
const [PULSES, HERTZ] = [20_000, 500]

const CONTACTOR: Load = {
  devices: { KM: ['AcNoContactorSprite', 'KM'] },
  wires: 'OUT KM.A1, KM.A2 N, L KM.1/L1, KM.2/T1 KM.3/L2',
  actions: (dialect) => [
    { id: 'a', type: 'coil', op: 'OUT', target: { area: dialect === 'fx' ? 'Y' : 'Q', index: 0 } },
  ],
  // It says so on a small green ground.
  works: (page) => expect.poll(() => hasSpot(page, [31, 164, 99])).toBe(true),
}
const SLIDE: Load = {
  devices: { U: ['StepperDriverSprite', '步进'], M: ['StepperSlideSprite', '步进'] },
  wires: 'OUT U.PUL+, U.PUL- MINUS, PLUS U.VCC, MINUS U.GND, U.A+ M.A+, U.A- M.A-, U.B+ M.B+, U.B- M.B-',
  // One dialect has frequency and pulse count in the instruction itself. The other reads them from
  // special memory, so the three moves stand before the pulse instruction that uses them.
  actions: (dialect) =>
    dialect === 'fx'
      ? [{ id: 'p', type: 'plsy', freq: constant(HERTZ), pulses: constant(PULSES), output: { area: 'Y', index: 0 } }]
      : [
          ...[move('c', 'SMB', 67, 0xc0), move('f', 'SMW', 68, HERTZ), move('n', 'SMD', 72, PULSES)],
          { id: 'p', type: 'pls', channel: 0 },
        ],
  async works(page) {
    const look = async () => (await page.locator('.render-host').screenshot()).toString('base64')
    const before = await look()
    // Each look is compared with the first one, so any change in the picture counts as movement.
    // Nothing else may be changing there at the time.
    await expect.poll(look).not.toBe(before)
  },
}

/** Whether an area of 8 by 2 px has this colour somewhere on the page. */
async function hasSpot(page: Page, colour: readonly number[]): Promise<boolean> {
  const { data, info } = await sharp(await page.screenshot())
    .removeAlpha()
    .raw()
    .toBuffer({ resolveWithObject: true })
  // Three bytes to a pixel, row after row: in a picture 100 px wide, the pixel at x 2, y 1 starts
  // at byte 306.
  const isColour = (x: number, y: number) => colour.every((part, i) => data[(y * info.width + x) * 3 + i] === part)
  // Six pixels are compared: x, x + 4 and x + 8 in two rows. With steps of 4, a spot 12 px wide is
  // found wherever it begins: from 5 to 16, the points 8, 12 and 16 hit it. The limits keep x + 8
  // and y + 1 inside the picture.
  for (let y = 0; y < info.height - 1; y++)
    for (let x = 0; x < info.width - 8; x += 4)
      if ([0, 1].every((down) => [0, 4, 8].every((right) => isColour(x + right, y + down)))) return true
  return false
}

/** A program of one rung that works from the first scan on. */
function libraryProgram(dialect: string, { actions }: Load): PlcEngineProgram {
  const isFx = dialect === 'fx'
  const head = { metadata: { name: '机床', description: '' }, scanDefaultMs: 20, version: isFx ? '1.0' : 'siemens-0.1' }
  const ref = isFx ? { area: 'X', index: 0 } : { area: 'I', index: 0 }
  // A normally closed contact on an input that no wire reaches: it conducts at once, and the
  // actions run without anybody pressing a button.
  const rungs = [
    { id: 'r', title: '', condition: { id: 'x', type: 'contact', op: 'NC', ref }, actions: actions(dialect) },
  ]
  // The dialects keep their rungs under different keys, and one names itself. The cast is needed
  // because the parts are plain objects here.
  return (isFx ? { ...head, rungs } : { ...head, dialect, networks: rungs }) as unknown as PlcEngineProgram
}

/**
 * Ends translate the load's placeholders into terminals of this PLC, and supply holds the wires
 * that feed it and its outputs.
 */
const PLCS: [
  type: DeviceType,
  search: string,
  dialect: string,
  load: Load,
  ends: Record<string, string>,
  supply: string,
][] = [
  ['Plc2Sprite', '200smartmt40', 'siemens', CONTACTOR, { OUT: 'A.Q0.0' }, 'L A.L1, N A.N, L A.1L'],
  ['Plc3umrSprite', 'fx3u48mr', 'fx', CONTACTOR, { OUT: 'A.Y0' }, 'L A.L, N A.N, L A.COM1'],
  [
    ...(['Plc2ST40Sprite', '200smartst40', 'siemens', SLIDE, { OUT: 'A.Q0.0', PLUS: 'A.L+', MINUS: 'A.M' }] as const),
    'L A.L1, N A.N, A.L+ A.2L+, A.M A.2M',
  ],
  [
    ...(['Plc3umtSprite', 'fx3u48mt', 'fx', SLIDE, { OUT: 'A.Y0', PLUS: 'A.24V', MINUS: 'A.0V' }] as const),
    'L A.L, N A.N, A.24V A.+V0',
  ],
]
test.each(PLCS)(
  '%s runs programs from the ladder editor and from the library, and again from a draft',
  async (type, search, dialect, load, ends, supply) => {
    // A user for each row, from 13800000050 to 13800000053, so that no row finds another's works
    // or drafts.
    const phone = `1380000005${PLCS.findIndex(([one]) => one === type)}`
    const page = await openSignedIn(phone, TABLET)
    // Puts the program straight into the user's library. The user must have signed in before: the
    // row is selected from users, and without a match nothing would be inserted.
    await app.db.query(
      `insert into works (id, user_id, kind, title, image_url, config, sprites, sprite_count, scene_type, created_at, updated_at)
     select $1, id, 'ladder', '机床', '', $2, $3, 1, '', now(), now() from users where phone_number = $4`,
      [`program-${type}`, JSON.stringify(engineProgramToDocument(libraryProgram(dialect, load))), dialect, phone],
    )

    const hand = await openBlankPanel(page, app.url)
    await hand.add(type, search)
    for (const [device, words] of Object.values(load.devices)) await hand.add(device, words)
    await press(page, '收起')
    const types = {
      A: type,
      ...Object.fromEntries(Object.entries(load.devices).map(([name, [device]]) => [name, device])),
    }
    // Replaces whole runs of capitals that the row knows: "OUT KM.A1" becomes "A.Q0.0 KM.A1" for
    // the first PLC, while KM, A and L stay as they are.
    const wiring = `${supply}, ${load.wires}`.replace(/[A-Z]+/g, (end) => ends[end] ?? end)
    await hand.wire(...wiresOf(wiring, types))

    await hand.tap(type, 'download')
    await press(page, '新建程序')
    await page.getByRole('button', { name: '新增梯级' }).waitFor()
    // An example of another family than the editor's present program has to be confirmed, hence
    // the extra press. After a foreign import this holds for the PLC's own family, too.
    const importExample = async (family: string, isOther: boolean) => {
      await press(page, '更多')
      await press(page, '导入示例')
      await page.getByText(family, { exact: true }).click()
      await page.getByRole('button', { name: /^01 / }).click()
      if (isOther) await press(page, '导入')
    }
    const families = ['三菱风格', '西门子风格']
    // Own family first: the list is written for fx and turned round for siemens.
    if (dialect === 'siemens') families.reverse()
    const [own, other] = families as [string, string]
    // The refusal of a foreign program is tried with the contactor rows; the slide rows go
    // straight to their own example.
    if (load === CONTACTOR) {
      await importExample(other, true)
      await press(page, '保存')
      await press(page, '仅下载')
      await page.getByText('程序类型与此 PLC 不符').waitFor()
      await press(page, '关闭')
      // What the PLC refuses can still be put aside.
      await press(page, '保存')
      await press(page, '存草稿并下载')
      await press(page, '只存草稿')
      await untilTold(page, '已存草稿，没有下载')
    }
    await importExample(own, load === CONTACTOR)
    await press(page, '保存')
    await press(page, '仅下载')
    await untilTold(page, '下载成功')
    // The panel has it now: nobody is asked about it again.
    await expect.poll(() => readOwn(page, `plc-editor:draft:${dialect}`)).toBeUndefined()
    // Wait for the sheet to go, as the next tap is on the panel beneath it.
    await page.getByText('仅下载').waitFor({ state: 'hidden' })
    await hand.tap(type, 'monitor')
    await press(page, '设备监控')
    // The monitor names the first output in the PLC's own manner.
    await page.getByText(dialect === 'fx' ? 'Y000' : 'Q0.0', { exact: true }).waitFor()
    await press(page, '关闭')

    await hand.tap(type, 'download')
    // The library's program takes the place of the example just downloaded, so the replacement is
    // confirmed. From here on the load must work.
    await page.getByRole('listitem').filter({ hasText: '机床' }).getByRole('button', { name: '下载' }).click()
    await press(page, '替换')
    await load.works(page)

    // One PLC is enough for the editor's own question. A new example would replace 机床 and is
    // called off; the program read back from the PLC then downloads without being asked about.
    if (type === 'Plc2Sprite') {
      // The editor asks too, but only when another program would take this one's place.
      await hand.tap(type, 'download')
      await press(page, '新建程序')
      await importExample(own, false)
      await press(page, '保存')
      await press(page, '仅下载')
      await page.getByText('PLC 里的“机床”会被替换').waitFor()
      await press(page, '取消')
      await page.getByRole('button', { name: '新增梯级' }).waitFor()
      // Leaves the editor by the browser's way back, and gives up the example that was not
      // downloaded.
      await page.goBack()
      await press(page, '放弃并退出')
      await hand.tap(type, 'download')
      await press(page, '查看机内程序')
      await press(page, '保存')
      await press(page, '仅下载')
      await untilTold(page, '下载成功')
      await load.works(page)
    }

    // The draft is written some time after the change. A reload before it holds the program would
    // restore a panel without it.
    await expect.poll(async () => String(await readOwn(page, 'draft_work_1'))).toContain('机床')
    await page.reload()
    await press(page, '确定')
    await untilOpen(page)
    // Nothing was downloaded since the reload, so the program that runs now came from the draft.
    await load.works(page)
    await page.close()
  },
)

// The reload comes while the editor is open, so the way back to the panel can't rest on what the
// page held in memory. The question about unsaved work is the sign that the panel has opened
// again.
test('a program that is saved after a reload leads back to the panel whose PLC it is for', async () => {
  const page = await openSignedIn('13800000059', TABLET)
  const hand = await openBlankPanel(page, app.url)
  await hand.add('Plc2Sprite', '200smartmt40')
  await press(page, '收起')
  await hand.tap('Plc2Sprite', 'download')
  await press(page, '新建程序')
  await page.getByRole('button', { name: '新增梯级' }).waitFor()
  await page.reload()
  await untilOpen(page)
  await press(page, '保存')
  // The new program has no name yet, so one is typed before it can be put aside as a draft.
  await page.locator('.kit-popup input').fill('机床')
  await press(page, '存草稿')
  await page.getByText('是否恢复上次未保存的作品？').waitFor()
  await page.close()
})
