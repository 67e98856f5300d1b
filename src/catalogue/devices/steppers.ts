/*
 * Describes a stepper driver, a motor and a screw-driven slide as records. All three go through
 * the same states, idle, run and alarm, and each shows one body picture in all of them; the moving
 * pieces are separate `parts`, and `screens` marks out areas of the device. Pins carry a `label`
 * here and no joints, and their numbers follow from their order, counted from 1.
 */
import type { DeviceFamily, Pin } from './record.ts'

/**
 * State names common to the three devices. `first` is written out as 'idle' in each record, so
 * renaming that entry means changing those too.
 */
const ROTATING = ['idle', 'run', 'alarm']
/**
 * Gives each state the same image key: everyState('bodyImg') is { idle: 'bodyImg', run: 'bodyImg',
 * alarm: 'bodyImg' }. The key must exist in the record's `images`.
 */
const everyState = (image: string) => Object.fromEntries(ROTATING.map((state) => [state, image]))

/**
 * Label and y of each driver terminal, from the top down; x is the same for the whole column. The
 * order sets the numbers: GND is pin 11 and VCC pin 12, the pair named in the driver's `loads`, so
 * a row added above them shifts that pair.
 */
const DRIVER_PINS: [string, number][] = [
  ['ENA-', 25],
  ['ENA+', 41],
  ['DIR-', 57],
  ['DIR+', 74],
  ['PUL-', 90],
  ['PUL+', 107],
  ['B-', 123.8],
  ['B+', 140],
  ['A-', 157],
  ['A+', 173],
  ['GND', 189.2],
  ['VCC', 205.5],
]

/** The two windings of a stepper motor, from the left. */
const windings = (left: number, pitch: number, y: number): Pin[] =>
  ['A+', 'A-', 'B+', 'B-'].map((label, i) => ({ label, x: left + pitch * i, y }))

/**
 * Parts are placed by a point inside them, screens by their corner, and the two have to agree. The
 * slide's screw screen starts at x 94 and is 250 wide, so its middle is 219, the x of the screw
 * part; likewise the motor's hub, 48 + 7 and 53 + 7, is centred on the shaft's 55, 60. On the
 * slide the windings take pins 1 to 4 and the limit and home terminals follow from 5.
 */
export const steppers = {
  StepperDriverSprite: {
    title: '步进驱动器',
    code: 'bjqdq',
    resistsDc: true,
    width: 164,
    height: 226,
    loads: [[11, 12]],
    pins: DRIVER_PINS.map(([label, y]) => ({ label, x: 145.5, y })),
    imageSet: 'stepperDriver',
    images: { defaultImg: 'sprite/stepper-driver.png' },
    thumb: 'defaultImg',
    states: everyState('defaultImg'),
    first: 'idle',
    screens: {
      dipSwitches: { x: 24, y: 0, width: 64, height: 20 },
      settings: { x: 88, y: 0, width: 58, height: 20 },
      run: { x: 102, y: 30, width: 10, height: 10 },
      alarm: { x: 120, y: 30, width: 10, height: 10 },
    },
  },
  StepperMotorSprite: {
    title: '步进电机',
    code: 'bjdj',
    letters: 'M',
    alsoCalled: '电动机 马达',
    resistsDc: true,
    width: 110,
    height: 130,
    pins: windings(17, 22, 117),
    imageSet: 'stepperMotor',
    images: { bodyImg: 'sprite/stepper-motor.png', shaftImg: 'sprite/stepper-motor-1.png' },
    thumb: 'bodyImg',
    states: everyState('bodyImg'),
    first: 'idle',
    // The shaft's pointer reaches up from the point about which it turns.
    parts: { shaft: { image: 'shaftImg', x: 55, y: 60, width: 14, height: 38 } },
    screens: { status: { x: 6, y: 94, width: 98, height: 12 }, hub: { x: 48, y: 53, width: 14, height: 14 } },
  },
  StepperSlideSprite: {
    title: '步进丝杆滑台模组',
    code: 'bjsghtmz',
    resistsDc: true,
    width: 397,
    height: 114,
    pins: [
      ...windings(5.5, 20, 101),
      { label: 'L24', x: 87.5, y: 2 },
      { label: 'L0', x: 127.7, y: 2 },
      { label: 'L-', x: 107.5, y: 2 },
      { label: 'H24', x: 202, y: 2 },
      { label: 'H0', x: 242, y: 2 },
      { label: 'HOME', x: 222, y: 2 },
      { label: 'R24', x: 307, y: 2 },
      { label: 'R0', x: 347, y: 2 },
      { label: 'L+', x: 327, y: 2 },
    ],
    imageSet: 'stepperSlide',
    images: {
      bodyImg: 'sprite/stepper-slide.png',
      carriageImg: 'sprite/stepper-slide-1.png',
      screwImg: 'sprite/stepper-slide-2.png',
    },
    thumb: 'bodyImg',
    states: everyState('bodyImg'),
    first: 'idle',
    // Both in the middle of their travel; the screw's picture is one tile of an endless thread.
    parts: {
      screw: { image: 'screwImg', x: 219, y: 44.5, width: 250, height: 11 },
      carriage: { image: 'carriageImg', x: 221.25, y: 56, width: 32.5, height: 74 },
    },
    screens: {
      status: { x: 0, y: 0, width: 68, height: 31 },
      screw: { x: 94, y: 39, width: 250, height: 11 },
      left: { x: 110, y: 87, width: 7, height: 7 },
      home: { x: 230, y: 87, width: 7, height: 7 },
      right: { x: 340, y: 87, width: 7, height: 7 },
    },
  },
} satisfies DeviceFamily
