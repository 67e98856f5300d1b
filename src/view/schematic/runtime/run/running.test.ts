/*
 * Drives a whole schematic page the way a user and the surrounding app would, with fingers and
 * page commands, and checks what comes out: toasts, sound requests, step status and the state of
 * devices. Time passes where a test advances the page's clock, so debounces and timer delays are
 * crossed without waiting. What the page has sent is read through helpers that hand over the
 * events heard since the last reading, so a test often reads once just to discard what came before
 * the action it is about. Circuits are built from short wire lists or taken from shared ones.
 */
import { expect, test } from 'vitest'
import { SYMBOLS, type SymbolType } from '#catalogue/symbols/index.ts'
import { openSheet, type SchematicPage } from '#view/schematic/runtime/testing/test-page.ts'
import { buildScene } from '#view/schematic/testing/build-scene.ts'
import { CIRCUITS, TEMPLATES } from '#view/schematic/testing/circuits.ts'
import type { AdapterMode } from './adapter-mode.ts'

const toasts = (page: SchematicPage) => page.heard('host.toast.request').map(({ title }) => title)
/**
 * A request without a clip has an empty audioId, so trimming turns a cut-off into plain "stop".
 */
const sounds = (page: SchematicPage) =>
  page.heard('audio.request').map(({ action, audioId }) => `${action} ${audioId}`.trim())
/**
 * Takes the latest status since the last reading. It must follow something that makes the page
 * report one, or there is nothing to return.
 */
const status = (page: SchematicPage) => page.heard('schema.stepDebug.status').at(-1)!

test('each fault is told once, until it is gone', async () => {
  const page = await openSheet(buildScene({ SA1: 'spst_switch' }, 'L1 - SA1.1\nSA1.2 - N'))
  page.send('audio.set', { enabled: true })
  sounds(page)
  // SA1 joins L1 straight to N, so the first and third taps make a short circuit and the second
  // ends it. The 100 ms between taps are longer than the 50 ms in which a repeated sound is
  // swallowed.
  const seen = [1, 2, 3].map(() => {
    page.tap('SA1').clock.advance(100)
    return [toasts(page).length, sounds(page).includes('play 8')]
  })
  expect(seen).toEqual([
    [1, true],
    [0, false],
    [1, true],
  ])
  // The fourth tap opens SA1 again, so neither it nor the rotation has a fault to tell.
  page.tap('SA1').send('selection.rotate', undefined)
  expect(toasts(page)).toEqual([])
})

test('each new short circuit sounds once, whatever else is shorted', async () => {
  const switches = { SA1: 'spst_switch', SA2: 'spst_switch', SA3: 'spst_switch' } as const
  const wires = 'L1 - SA1.1\nSA1.2 - N\nL2 - SA2.1\nSA2.2 - PE\nL1 - SA3.1'
  const page = await openSheet(buildScene(switches, wires))
  page.send('audio.set', { enabled: true })
  // SA1 shorts L1 to N. SA3 has nothing on its second terminal, so closing it adds no short. SA2
  // shorts L2 to PE, which is new although SA1's is still there. The next tap on SA1 opens it, and
  // the last makes its short anew while that of SA2 goes on.
  const sounded = ['SA1', 'SA3', 'SA2', 'SA1', 'SA1'].map((name) => {
    sounds(page)
    page.tap(name).clock.advance(100)
    // The switch's own click is among the requests too, so only the presence of clip 8 counts.
    return sounds(page).includes('play 8')
  })
  expect(sounded).toEqual([true, false, true, false, true])
})

/** Kinds of symbol by the clip that a finger on them plays. */
const CLICKS = {
  1: ['main_contact'],
  3: ['switch', 'spst_switch', 'spdt_switch'],
  4: `button_no button_nc manual_button_no manual_button_nc float_switch_no float_switch_nc manual_switch_self_lock_no
    manual_switch_self_lock_nc switch_self_lock_no switch_self_lock_nc reset_button double_no_button double_nc_button
    latching_button`.split(/\s+/),
  7: ['circuit_breaker', 'circuit_breaker_with_protection', 'isolation_switch']
    .flatMap((kind) => [1, 2, 3, 4].map((poles) => `${kind}_${poles}p`))
    .concat('rcd_1pn', 'rcd_2p', 'rcd_3pn', 'rcd_4p'),
}
/** These have always been silent. */
const SILENT =
  `limit_switch_no limit_switch_nc stop_switch_no stop_switch_nc rotary_switch_no rotary_switch_nc rotary_switch
  two_pos_rotary_switch cross_rotary_switch three_pos_with_off_rotary_switch three_pos_rotary_switch change_over_switch_a
  change_over_switch_b configurable_change_over_switch thermal_relay`.split(/\s+/)

test('each kind of symbol sounds under a finger as it always has', async () => {
  const types = Object.keys(SYMBOLS) as SymbolType[]
  // Only kinds that a hand can work are tapped; the others have no click to compare.
  const moved = types.filter((type) => SYMBOLS[type].hand)
  // A tag of its own: on one device the second breaker would find the switch thrown.
  const page = await openSheet(buildScene(Object.fromEntries(moved.map((type, at) => [`X${at}`, type])), ''))
  page.send('viewport.zoom', { scale: 0.3 }).send('audio.set', { enabled: true })
  const heard = moved.map((type, at) => {
    sounds(page)
    // Without the pause, neighbouring kinds that share a clip would fall within its 50 ms
    // debounce, and the second would seem silent.
    page.tap(`X${at}`).clock.advance(100)
    return [type, sounds(page).join()]
  })
  // A click cuts off the sound before it, so a single tap gives two requests, joined here as
  // "stop,play 4" for a button.
  const clicks = Object.entries(CLICKS).flatMap(([clip, kinds]) => kinds.map((kind) => [kind, `stop,play ${clip}`]))
  // Kinds that are added later sound as their records say.
  expect(Object.fromEntries(heard)).toMatchObject(Object.fromEntries([...clicks, ...SILENT.map((kind) => [kind, ''])]))
})

test('a buzzer is heard as long as it works', async () => {
  const wires = 'L - SA1.1\nSA1.2 - HA1.1 - HL1.1\nN - HA1.2 - HL1.2'
  const page = await openSheet(buildScene({ SA1: 'spst_switch', HA1: 'buzzer', HL1: 'lamp' }, wires))
  page.send('audio.set', { enabled: true })
  const heard = () => {
    sounds(page)
    page.tap('SA1').clock.advance(100)
    // Leaves out the click of SA1 itself, which is sent as "stop" and "play".
    return sounds(page).filter((sound) => sound.includes('Loop'))
  }
  // The two calls run in order: the first tap closes SA1 and starts the hum, the second opens it
  // and ends the hum.
  expect([heard(), heard()]).toEqual([['startLoop 5'], ['stopLoop 5']])
})

test('motors hum as long as one of them runs', async () => {
  const page = await openSheet(CIRCUITS.selfHold())
  page.send('viewport.zoom', { scale: 0.3 }).send('audio.set', { enabled: true }).tap('QF1')
  sounds(page)
  page.tap('SB2').clock.advance(100)
  expect(sounds(page)).toEqual(['stop', 'play 4', 'startLoop motor-steady'])
  page.send('audio.set', { enabled: false })
  // Switching off ends the hum by its own name before the general stopAllLoop. The set of humming
  // sounds is thereby emptied, without which the hum couldn't start again below.
  expect(sounds(page)).toEqual(['stop', 'stopLoop motor-steady', 'stopAllLoop'])
  // A request that doesn't say whether sound is enabled counts as switching it on. The motor still
  // runs, so its hum starts at once, without a new run of the circuit.
  page.send('audio.set', {} as never)
  expect(sounds(page)).toEqual(['startLoop motor-steady'])
})

for (const mode of ['runtime', 'legacy', 'shadow'] as AdapterMode[])
  test(`star-delta changes over when its timer has counted (${mode})`, async () => {
    const page = await openSheet(CIRCUITS.starDelta(), mode)
    page.send('viewport.zoom', { scale: 0.3 }).tap('QF1').tap('SB2')
    page.clock.advance(4000)
    expect([page.isOn('KM3'), page.isOn('KM2')]).toEqual([true, false])
    // A timer goes on counting through an undo.
    page.drag('M1', { x: 380, y: 680 }).send('history.undo', undefined)
    // Makes 5.5 s in all, past the timer's 5 s. Had the undo begun the count afresh, only 1.5 s
    // would have passed and KM3 would still be on.
    page.clock.advance(1500)
    expect([page.isOn('KM3'), page.isOn('KM2')]).toEqual([false, true])
  })

test('a press is gone through step by step', async () => {
  const page = await openSheet(TEMPLATES['contactor-demo']())
  page.send('schema.stepDebug.set', { enabled: true }).tap('SB1')
  const first = status(page)
  expect(first).toMatchObject({ enabled: true, frameIndex: 0, canStep: true })
  expect(page.editor.view.stepped.size).toBeGreaterThan(0)

  // Discards earlier toasts, so that just the two refused taps are counted.
  toasts(page)
  page.tap('SB1').tap('SB1')
  // Both taps are refused, but they come within the 500 ms in which the reminder isn't repeated.
  expect(toasts(page)).toEqual(['请先完成当前步骤'])
  expect(page.export().devices.find(({ tagName }) => tagName === 'SB1')!.state.manualState).toBe(true)

  page.send('schema.stepDebug.back', undefined)
  // Going back from frame 0 leads to -1, the state before the press had any effect.
  expect(status(page).frameIndex).toBe(-1)
  // From before the first frame, as many steps forward as there are frames lead through to the
  // end.
  for (let i = 0; i < first.frameCount; i++) page.send('schema.stepDebug.next', undefined)
  expect(status(page)).toMatchObject({ title: '完成', canStep: false })
  expect(page.isOn('KM1')).toBe(true)
  page.send('schema.stepDebug.set', { enabled: false })
  expect(status(page)).toMatchObject({ enabled: false, hasFrames: false })
  expect(page.isOn('KM1')).toBe(true)
})

test('before its first step a switch stands as it did', async () => {
  const page = await openSheet(buildScene({ SA1: 'spst_switch', HL1: 'lamp' }, 'L - SA1.1\nSA1.2 - HL1.1\nHL1.2 - N'))
  const position = () => page.export().symbols.find(({ id }) => id === 'SA1')!.switchState
  const open = position()
  page.send('schema.stepDebug.set', { enabled: true }).tap('SA1')
  const closed = position()
  // Makes sure that the tap did move the switch; otherwise the comparison after going back would
  // prove nothing.
  expect(closed).not.toBe(open)
  page.send('schema.stepDebug.back', undefined)
  expect(position()).toBe(open)
  page.send('schema.stepDebug.complete', undefined)
  expect([position(), page.isOn('HL1')]).toEqual([closed, true])
})

test('a push button is let go within its steps', async () => {
  const page = await openSheet(CIRCUITS.selfHold())
  page.send('viewport.zoom', { scale: 0.3 }).tap('QF1').send('schema.stepDebug.start', undefined)
  page.tap('SB2').clock.advance(200)
  page.send('schema.stepDebug.complete', undefined)
  // The motor runs on though the button is up, because the contactor holds itself.
  expect(page.isOn('M1')).toBe(true)
  expect(page.editor.buttons.symbol).toBeUndefined()
  expect(page.export().devices.find(({ tagName }) => tagName === 'SB2')!.state.manualState).toBe(false)
  page.send('schema.stepDebug.stop', undefined)
  expect(page.isOn('M1')).toBe(true)
})

test('in an older drawing, whose buttons no step can show, the circuit works while steps are switched on', async () => {
  const page = await openSheet(
    buildScene(
      {
        SB1: 'button_no',
        KT1: 'on_delay_time_coil',
        'KT1 no': 'on_delay_contact_no',
        HL1: 'lamp',
        SB2: 'latching_button',
      },
      'L - SB1.1 - KT1 no.1\nSB1.2 - KT1.1\nKT1 no.2 - HL1.1\nN - KT1.2 - HL1.2',
    ),
  )
  page.send('schema.stepDebug.start', undefined).down('SB1').clock.advance(5100)
  expect(page.isOn('HL1')).toBe(true)
  // The delay applies to switching on only: once the coil is dead, the lamp goes out without
  // another count.
  page.up('SB1').clock.advance(100)
  expect([page.isOn('KT1'), page.isOn('HL1')]).toEqual([false, false])
})

test('timers count on when the steps are left out, with either delay', async () => {
  const offDelay = buildScene(
    { SB1: 'switch_self_lock_no', KT1: 'off_delay_time_coil', 'KT1 no': 'off_delay_contact_no', HL1: 'lamp' },
    'L - SB1.1 - KT1 no.1\nSB1.2 - KT1.1\nKT1 no.2 - HL1.1\nN - KT1.2 - HL1.2',
  )
  const complete = (page: SchematicPage) => page.send('schema.stepDebug.complete', undefined)
  const starter = await openSheet(CIRCUITS.starDelta())
  complete(starter.send('viewport.zoom', { scale: 0.3 }).send('schema.stepDebug.start', undefined).tap('QF1'))
  complete(starter.tap('SB2'))
  // Completing the steps has used up none of the delay: the count begins with its full 5 s.
  expect(starter.editor.running.timers.remaining('KT1')).toBe(5)
  starter.clock.advance(5100)
  // Steps that the change-over itself may bring are completed before the contactors are read.
  complete(starter)
  expect([starter.isOn('KM3'), starter.isOn('KM2')]).toEqual([false, true])

  const lamp = await openSheet(offDelay)
  complete(lamp.send('schema.stepDebug.start', undefined).tap('SB1'))
  complete(lamp.tap('SB1'))
  // The coil is dead by now, but its off-delay contact stays closed until the count ends.
  expect(lamp.isOn('HL1')).toBe(true)
  lamp.clock.advance(5100)
  complete(lamp)
  expect(lamp.isOn('HL1')).toBe(false)
})

test('the contact of an off-delay timer opens when its coil becomes part of another one', async () => {
  const page = await openSheet(
    buildScene(
      { SB1: 'switch_self_lock_no', KT1: 'off_delay_time_coil', 'KT1 no': 'off_delay_contact_no', HL1: 'lamp' },
      'L - SB1.1 - KT1 no.1\nSB1.2 - KT1.1\nKT1 no.2 - HL1.1\nN - KT1.2 - HL1.2',
    ),
  )
  page.tap('SB1').editor.focus('KT1')
  // The first rename keeps the tag and changes nothing. As KT2 the coil no longer belongs to the
  // contact's device, so the contact opens. Back as KT1 it closes again, since SB1 still feeds the
  // coil.
  const seen = ['KT1', 'KT2', 'KT1'].map((tag) => {
    page.send('schema.selection.rename', { tag })
    return page.isOn('HL1')
  })
  expect(seen).toEqual([true, false, true])
})

test('after a circuit has chattered its contactors work as before', async () => {
  const chattering = buildScene(
    { SB1: 'switch_self_lock_no', 'KM1 nc': 'contact_nc', 'KM1 no': 'contact_no', KM1: 'coil', HL1: 'lamp' },
    'L - SB1.1\nSB1.2 - KM1 nc.1\nKM1 nc.2 - KM1.1\nL - HL1.1\nHL1.2 - KM1 no.1\nN - KM1.2 - KM1 no.2',
  )
  const page = await openSheet(chattering)
  // KM1 is fed through its own normally closed contact: pulling in cuts its supply, and dropping
  // out restores it, so no run can settle.
  page.tap('SB1')
  expect(toasts(page)).toContain('回路未稳定，请检查自锁/互锁')
  // The phases a contactor goes through while it switches mustn't end up in a saved drawing.
  expect(JSON.stringify(page.export())).not.toContain('coil_off')
  page.tap('SB1')
  expect(page.editor.sheet.deviceRegistry.findByTag('contactor', 'KM1')!.state.derivedContacts.ncClosed).toBe(true)

  // Works were saved with contacts that a phase holds open.
  const stored = TEMPLATES.interlock()
  for (const { deviceType, state } of stored.devices)
    if (deviceType === 'contactor') state.debugPhase = 'coil_off_no_open'
  const opened = await openSheet(stored)
  opened.tap('SB1')
  expect(opened.isOn('KM1')).toBe(true)
})

test('zooming or dragging that begins on a start button starts nothing; a press that is held does', async () => {
  const page = await openSheet(CIRCUITS.starDelta())
  page.send('viewport.zoom', { scale: 0.3 }).tap('QF1').send('schema.mode.symbolMoveLock.set', { locked: true })
  const at = page.placeOf('SB2')
  const wanders: (() => void)[] = [
    () => page.move({ x: at.x + 60, y: at.y }).up({ x: at.x + 60, y: at.y }),
    () =>
      page
        .down({ x: at.x + 80, y: at.y + 90 }, 2)
        .up(at)
        .up({ x: at.x + 80, y: at.y + 90 }, 2),
  ]
  for (const wander of wanders) {
    page.down(at).clock.advance(50)
    // The press works at once, before it is known whether the finger will wander. So the wander
    // has to take back what the press did, or KM1 would go on holding itself.
    expect(page.isOn('KM1')).toBe(true)
    wander()
    page.clock.advance(200)
    expect([page.isOn('KM1'), page.isOn('KT1')]).toEqual([false, false])
  }
  // The place is asked for anew, since the wanders may have moved the view.
  page.down(page.placeOf('SB2')).clock.advance(3000)
  // Of the stop button, the wish to move the view mustn't stop a timer's count.
  page.up(page.placeOf('SB2'))
  const stop = page.placeOf('SB1')
  page
    .down(stop)
    .move({ x: stop.x + 60, y: stop.y })
    .up({ x: stop.x + 60, y: stop.y })
  expect(page.isOn('KM1')).toBe(true)
  // With the 3 s before, this makes 5.1 s. The withdrawn press on the stop button must therefore
  // give the timer back the count it had reached, not a fresh 5 s.
  page.clock.advance(2100)
  expect([page.isOn('KM3'), page.isOn('KM2')]).toEqual([false, true])
})

test('who jogs a motor may let the thumb wander', async () => {
  const page = await openSheet(buildScene({ SB1: 'button_no', KM1: 'coil' }, 'L - SB1.1\nSB1.2 - KM1.1\nN - KM1.2'))
  page.send('schema.learning.set', { enabled: true })
  const { x, y } = page.placeOf('SB1')
  page.down('SB1').clock.advance(1000)
  page.move({ x: x + 30, y })
  expect([page.isOn('KM1'), page.placeOf('SB1')]).toEqual([true, { x, y }])
  // The finger goes up beside the button, and still lets go of the one it pressed.
  page.up({ x: x + 30, y })
  expect(page.isOn('KM1')).toBe(false)
})

test('two fingers hold two buttons, and each lets go of its own', async () => {
  const press = buildScene(
    { SB1: 'button_no', SB2: 'button_no', KM1: 'coil', SB3: 'button_nc', HL1: 'lamp', SA1: 'spst_switch', HL2: 'lamp' },
    `L - SB1.1
     SB1.2 - SB2.1
     SB2.2 - KM1.1
     L b - SB3.1
     SB3.2 - HL1.1
     L b - SA1.1
     SA1.2 - HL2.1
     N - KM1.2 - HL1.2 - HL2.2`,
  )
  const page = await openSheet(press)
  const { scale } = page.editor.app.scene
  const states = () => {
    // Gives the circuit time to follow the fingers before it is read.
    page.clock.advance(200)
    return ['KM1', 'HL1'].map(page.isOn)
  }
  // SB1 and SB2 are in series, so KM1 is on only while both fingers hold.
  page.down('SB1', 1).down('SB2', 2)
  expect(states()).toEqual([true, true])
  // Fingers that press hard wander: they carry neither their buttons nor the view.
  const { x, y } = page.placeOf('SB1')
  page.move({ x: x + 30, y }, 1).down('SB3', 3)
  expect(states()).toEqual([true, false])
  page.up('SB3', 3).up('SB2', 2)
  expect(states()).toEqual([false, true])
  // A switch is worked while a button is held.
  page.down('SA1', 2).up('SA1', 2).down('SB2', 2)
  // KM1 comes back with SB2 alone pressed anew, which shows that finger 1 has held SB1 throughout,
  // even while SA1 was worked.
  expect([...states(), page.isOn('HL2')]).toEqual([true, true, true])
  page.up({ x: x + 30, y }, 1).up('SB2', 2)
  expect(states()).toEqual([false, true])
  expect([page.placeOf('SB1'), page.editor.app.scene.scale]).toEqual([{ x, y }, scale])
})
