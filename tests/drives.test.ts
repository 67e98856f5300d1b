/*
 * Plays four drives with fingers on a phone page, by large keypad or by the small keys on the
 * body, and checks what they show, do and keep. The large-keypad tests run alike: openDrive stores
 * a wired scene, openKeypad loads the editor and opens the dialog, keys are tapped, the dialog is
 * closed, and the stored draft is read before openKeypad loads the page again to show what lasted.
 * The small-keypad test instead builds its panel in Node, exports it into a bench page and reads
 * the state there. Speeds and drafts follow a key with a delay, so such checks poll.
 */
import type { Locator } from 'playwright-core'
import { afterEach, expect, test } from 'vitest'
import type { Acs510 } from '#drives/acs510/drive.ts'
import type { Point } from '#view/canvas/index.ts'
import type { Sprite } from '#view/wiring/devices/sprite.ts'
import { ControlManager } from '#view/wiring/scene/control-manager.ts'
import { testPanel } from '#view/wiring/testing/test-panel.ts'
import type { Wiring } from './bench/wiring-page.ts'
import { fingersOn, hold } from './browser.ts'
import { openCanvasPage } from './bundle.ts'
import { type DriveOnPanel, openDrive } from './drive-on-phone.ts'
import { app, browser, openPage, runApp } from './running-app.ts'

/**
 * Exists in the bench page, not in Node: the functions given to page.evaluate can use it, and must
 * get everything else as arguments.
 */
declare const wiring: Wiring

runApp()
// Motors that turn on pages of earlier tests would hold up the next one.
afterEach(() => Promise.all(browser.contexts().map((context) => context.close())))

const driveOnPhone = async (...drive: DriveOnPanel) => openDrive(await openPage(), app.url, ...drive)

/**
 * The position holds until the layout moves, so it is measured just before use. An element that
 * isn't visible has no box, and the destructuring throws.
 */
async function middleOf(key: Locator): Promise<Point> {
  const { x, y, width, height } = (await key.boundingBox())!
  return { x: x + width / 2, y: y + height / 2 }
}

/** A finger goes down on a key, slides off, rests there longer than a held key takes to repeat, and comes back. */
async function slideOff(key: Locator) {
  const middle = await middleOf(key)
  const touch = await fingersOn(key.page())
  // Both at once: on a busy machine the key would repeat in between.
  await Promise.all([touch('touchStart', middle), touch('touchMove', { ...middle, y: middle.y - 60 })])
  // Had the key gone on repeating, these 1.5 s off and on it would push the value past what the
  // tests expect.
  await key.page().waitForTimeout(900)
  await touch('touchMove', middle)
  await key.page().waitForTimeout(600)
  await touch('touchEnd')
}

test('a drive is set and started by its large keypad, and keeps what was set when the page opens again', async () => {
  const acs510 = await driveOnPhone('ACS510Sprite', 'VORIVA-ACS510', [28, 29, 30, 33, 34, 35])
  const { dialog, press, openKeypad } = acs510
  await openKeypad()
  await press('▷', '▷', '▷', '▼', '▷', '▲', '▲', '▷')
  await dialog.getByText('参数已保存').waitFor()
  await dialog.getByText('交变宏', { exact: true }).waitFor()
  await press('◁', '◁', '◁')
  await dialog.locator('button', { hasText: 'LOC' }).tap()
  await press('▲', '▲')
  // Two taps and this slide must come to exactly 3.0 Hz.
  await slideOff(dialog.locator('.keys button').getByText('▲', { exact: true }))
  await press('START')
  await expect.poll(() => dialog.locator('.large').textContent()).toBe('3.0 Hz')
  await press('STOP')
  await expect.poll(() => dialog.locator('.large').textContent()).toBe('0.0 Hz')

  await acs510.close()
  await expect.poll(acs510.draft).toContain('"9902":3')
  await openKeypad()
  // The stopped drive last showed 0.0 Hz in large, so the 3.0Hz in the head is the speed that was
  // set, kept along with LOC and the direction.
  await expect.poll(() => dialog.locator('.head').textContent()).toBe('LOCFWD3.0Hz')
})

test('fingers on the small keypad of a drive that lies on its side: another macro, a start, a reversal, a fault', async () => {
  const panel = testPanel({ VF: 'ACS510Sprite', M: 'ThreePhaseMotorSprite', S: 'OnOffSprite' })
  const [drive, motor, fault] = ['VF', 'M', 'S'].map((name) => panel.device(name)) as [Sprite, Sprite, Sprite]
  drive.node.set({ x: 40, y: 400, rotation: -90 })
  motor.moveTo({ x: 60, y: 480 })
  fault.moveTo({ x: 260, y: 480 })
  panel.wire('L1', 'VF.#28', 'L2', 'VF.#29', 'L3', 'VF.#30', 'VF.#33', 'M.U', 'VF.#34', 'M.V', 'VF.#35', 'M.W')
  // S bridges #10 and #18: closing it trips the drive further down, and opening it lets the fault
  // go.
  panel.wire('VF.#11', 'VF.#12', 'VF.#10', 'S.1', 'S.2', 'VF.#18')
  // Taken before export, so that the scene carries these parameters into the page. 9902 is not
  // among them, which is why finding it in the snapshot at the end proves that the keys wrote it.
  drive.takeData({ panelState: { parameters: { 2202: 2, 2203: 2, 3003: 6, 3108: 0 } } })
  const page = await openPage()
  await openCanvasPage(page, 'tests/bench/wiring-page.ts')
  await page.evaluate((scene) => wiring.load(scene), new ControlManager(panel.panel).export())
  const touch = await fingersOn(page)
  // Gives the screen point of a key: the middle of its box in the device's own coordinates,
  // through toScene, which heeds the drive's rotation, then fromLocal. The sprites here in Node
  // lend id and record; their live twins in the page are found by the same id. A part that taps
  // doesn't name means the middle of the whole device.
  const place = ({ id, record: { taps, width, height } }: Sprite, part = '') => {
    const box = taps?.[part] ?? { x: 0, y: 0, width, height }
    const middle = { x: box.x + box.width / 2, y: box.y + box.height / 2 }
    return page.evaluate(([id, at]) => wiring.app.scene.fromLocal(wiring.panel.device(id)!.toScene(at)), [
      id,
      middle,
    ] as const)
  }
  // Without parts nothing is tapped, so the switch is tapped with '' as its part.
  const tap = async (device: Sprite, ...parts: string[]) => {
    for (const part of parts) {
      const { x, y } = await place(device, part)
      await page.touchscreen.tap(x, y)
    }
  }
  const states = () =>
    page.evaluate(([drive, motor]) => [wiring.panel.device(drive)!.state, wiring.panel.device(motor)!.caption], [
      drive.id,
      motor.id,
    ] as const)
  await expect.poll(states).toEqual(['stop', ''])
  // Runs in the page. Keys tapped while the drive still boots would be lost, and the sequence
  // below would go astray.
  const startsUp = (id: string) => (wiring.panel.device(id) as unknown as { drive: Acs510 }).drive.state.booting
  await expect.poll(() => page.evaluate(startsUp, drive.id)).toBe(false)

  // The same eight steps as ▷ ▷ ▷ ▼ ▷ ▲ ▲ ▷ on the large keypad.
  await tap(drive, ...['rightSoft', 'rightSoft', 'rightSoft', 'down', 'rightSoft', 'up', 'up', 'rightSoft'])
  await tap(drive, 'control')
  // Both points are measured first, so that no measuring comes between the touches. The second
  // finger lands on start while the first still rests on up: the drive must hear a key although
  // another is held.
  const [up, start] = [await place(drive, 'up'), await place(drive, 'start')]
  await touch('touchStart', up)
  await touch('touchStart', up, start)
  await touch('touchEnd', up)
  await page.waitForTimeout(1000)
  await touch('touchEnd')
  await expect.poll(states).toEqual(['run', '低速正转'])
  // On a running drive this key reverses the motor; on a tripped one, below, it resets the fault.
  await tap(drive, 'leftSoft')
  await expect.poll(states).toEqual(['run', '低速反转'])

  await tap(fault, '')
  await expect.poll(states).toEqual(['error', ''])
  // The switch is still closed, so the reset must be refused.
  await tap(drive, 'leftSoft')
  expect(await states()).toEqual(['error', ''])
  await tap(fault, '')
  // The drive notices a moment later that the fault has gone.
  const reset = async () => {
    await tap(drive, 'leftSoft')
    return states()
  }
  // Every poll presses the key again, since a press that comes too early has no effect.
  await expect.poll(reset).toEqual(['stop', ''])
  const stored = await page.evaluate(() => wiring.scenes.snapshot())
  expect(JSON.stringify(stored)).toContain('9902')
})

test('a key of the MD200 turns the running motor round, as one of its parameters says; it stands still when the page opens again', async () => {
  const md200 = await driveOnPhone('MD200Sprite', 'VORIVA-MD200 Keypad', [12, 13, 14, 18, 19, 20])
  const { dialog, press, openKeypad } = md200
  // An empty display counts as 0, so the checks for more than 1 or 2 Hz can't pass before a speed
  // is shown.
  const hertz = async () => Number(await dialog.locator('output').textContent())
  const says = (text: string) => dialog.getByText(text).waitFor()
  await openKeypad()
  await press('PRG', '▲', '▲', '▲', '▲', '▲', 'ENTER', 'ENTER', '▼', '▼', '▼', 'ENTER')
  await says('2 = 正反转切换')
  await press('PRG', 'PRG', 'RUN', '▼', '▼')
  await expect.poll(hertz).toBeGreaterThan(1)
  await says('状态：运行；方向：FWD')
  await press('MF.K')
  await says('状态：运行；方向：REV')
  await expect.poll(hertz).toBeGreaterThan(1)
  await md200.close()
  // The comma pins the end of the number: 49.5 or 490 would not match.
  await expect.poll(md200.draft).toContain('"F0-08":49,')
  await openKeypad()
  // It was left running in reverse; the direction is kept, the running is not.
  await says('状态：停止；方向：REV')
  expect(await hertz()).toBe(0)
  await press('RUN')
  await expect.poll(hertz).toBeGreaterThan(2)
  await says('状态：运行；方向：REV')
})

test('the knob of the MS300 follows the finger round, and the motor follows the knob', async () => {
  const ms300 = await driveOnPhone('MS300Sprite', 'VORIVA-MS300', [21, 22, 23, 24, 25, 26])
  const { dialog, press, openKeypad } = ms300
  const display = () => dialog.locator('.display').textContent()
  const up = (times: number) => Array.from({ length: times }, () => '▲')
  await openKeypad()
  // The first six ▲ lead to parameter 00-20, the other six to its value 7, which hands the
  // frequency to the knob.
  await press('ENTER', 'ENTER', ...up(6), 'ENTER', ...up(6), 'ENTER')
  await dialog.getByText('00-20 频率指令来源设定').waitFor()
  await dialog.getByText('7 = 数字操作器上调整钮').waitFor()
  await press('MODE')
  await expect.poll(display).toContain('F50.00')

  const knob = dialog.getByRole('slider')
  const box = (await knob.boundingBox())!
  const [x, y] = [box.x + box.width / 2, box.y + box.height / 2]
  const touch = await fingersOn(dialog.page())
  // Degrees run clockwise from the top: 0 lies above the centre, 90 to its right. The cosine is
  // subtracted because y grows downwards on the screen.
  const placeAt = (degrees: number, radius: number) => {
    const angle = (degrees * Math.PI) / 180
    return { x: x + radius * Math.sin(angle), y: y - radius * Math.cos(angle) }
  }
  // From 120° the finger goes back to -15° in 15 moves of 9°, 135° in all, while its distance
  // grows from 30 to 97.5 px. The knob then stands at 50 and the frequency falls from 50.00 to
  // half, 25.00.
  await touch('touchStart', placeAt(120, 30))
  // The way round, a good deal outside the knob.
  for (let degrees = 111; degrees >= -15; degrees -= 9)
    await touch('touchMove', placeAt(degrees, 30 + (120 - degrees) / 2))
  await touch('touchEnd')
  await expect.poll(() => knob.getAttribute('aria-valuenow')).toBe('50')
  await expect.poll(display).toContain('F25.00')

  await press('RUN', 'MODE')
  // A first digit from 1 to 9 rules out a display that still reads zero.
  await expect.poll(display).toMatch(/H[1-9]/)
  await press('STOP')
  await ms300.close()
  await expect.poll(ms300.draft).toContain('"keypadKnobPercent":50')
  await openKeypad()
  await expect.poll(display).toContain('F25.00')
})

test('the V20 hears its terminals or its keys, as two keys together choose', async () => {
  const v20 = await driveOnPhone('V20Sprite', 'VORIVA-V20', [2, 3, 4, 25, 26, 27], { x: 236, y: 170 })
  const { dialog, openKeypad } = v20
  // Finds keys by their accessible name, in place of the press that openDrive returns, which looks
  // for text.
  const press = async (...keys: string[]) => {
    for (const key of keys) await dialog.getByRole('button', { name: key, exact: true }).tap()
  }
  const menu = dialog.getByRole('button', { name: 'M', exact: true })
  const display = () => dialog.locator('.main').textContent()
  const heightOfKeys = async () => (await dialog.locator('.keys').boundingBox())!.y
  await openKeypad()
  await press('M')
  // Compared below: the keys must not shift under the finger when the display changes.
  const height = await heightOfKeys()
  await hold(dialog.page(), await middleOf(menu))
  await press('M', 'OK', '▲', '▲', '▲', '▲', '▲', 'OK')
  await expect.poll(display).toBe('-Cn006')
  expect(await heightOfKeys()).toBe(height)
  await press('启动')
  await dialog.getByText('REMOTE COMMAND').waitFor()
  const { keyboard } = dialog.page()
  // Both keys go down before either comes up, as the drive has to see them together; pressed in
  // turn they would be two separate keys.
  for (const key of ['m', 'Enter']) await keyboard.down(key)
  for (const key of ['m', 'Enter']) await keyboard.up(key)
  await dialog.getByText('MANUAL').waitFor()
  await hold(dialog.page(), await middleOf(menu))
  await dialog.getByText('状态：停止').waitFor()
  await press('启动', '▲', '▲', '▲')
  await slideOff(dialog.getByRole('button', { name: '▲', exact: true }))
  await expect.poll(display).toBe('3.00')
  await v20.close()
  await expect.poll(v20.draft).toContain('"P1040":3')
  await openKeypad()
  await expect.poll(display).toBe('0.00')
  // The two keys aren't pressed again: that the drive starts shows that its choice to hear the
  // keypad was kept, along with the 3.00.
  await press('启动')
  await expect.poll(display).toBe('3.00')
})
