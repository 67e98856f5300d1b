/*
 * Describes meters by their terminals and the pictures for their readings. Joins name a pin by its
 * one-based place in the list, not by its label: the single-phase meter is listed from right to
 * left, so label 1 is pin 4 and its join to 3 leads to label 2. A one-way join stands on the
 * incoming terminal and names the outgoing one. The ammeter's join has no such limit, and the
 * voltmeter and SpemTcSprite join nothing. The voltmeter has a state and a picture for each of six
 * readings, from v0 to v380.
 */
import { onOff, staticSprite } from './looks.ts'
import type { DeviceRecord } from './record.ts'

/**
 * For pictures that the app carries: spem-dc gives /static/img/sprites/spem-dc-1.png and its -0
 * partner. No image set is named, so the table of image sets skips these meters, and their paths
 * lack the store prefix, so they are preloaded with the panel instead of fetched by type.
 */
const ownLooks = (file: string) => ({
  images: { on: staticSprite(`${file}-1`), off: staticSprite(`${file}-0`) },
  thumb: 'off',
  states: { on: 'on', off: 'off' },
  first: 'off',
})

/** Meters pass on what they measure one way only, from the supply to the load. */
export const meters = {
  SpemSprite: {
    title: '单相电表',
    code: 'dxdb',
    letters: 'PJ',
    alsoCalled: '电能表',
    width: 86,
    height: 126,
    pins: [
      { label: '4', x: 73.5, y: 112 },
      { label: '3', x: 50, y: 112, joins: 1, oneWay: true },
      { label: '2', x: 27, y: 112.5 },
      { label: '1', x: 3.5, y: 112.5, joins: 3, oneWay: true },
    ],
    ...onOff('spem', 'sprite/spem'),
  },
  SpemDcSprite: {
    title: '直接式三相电表',
    code: 'zjssxdb',
    letters: 'PJ',
    alsoCalled: '电能表',
    width: 165,
    height: 167,
    pins: [
      { label: 'A进', x: 2.3, y: 154.4, joins: 2, oneWay: true },
      { label: 'A出', x: 27.3, y: 154.4 },
      { label: 'B进', x: 52.3, y: 154.4, joins: 4, oneWay: true },
      { label: 'B出', x: 77.3, y: 154.4 },
      { label: 'C进', x: 102.3, y: 154.4, joins: 6, oneWay: true },
      { label: 'C出', x: 127.3, y: 154.4 },
      { label: 'N', x: 152.3, y: 154.4 },
    ],
    ...ownLooks('spem-dc'),
  },
  SpemTcSprite: {
    title: '互感式三相电表',
    code: 'hgssxdb',
    letters: 'PJ',
    alsoCalled: '电能表',
    width: 173,
    height: 175,
    pins: [
      { label: '1', x: 1.4, y: 163.6 },
      { label: '2', x: 16, y: 146.5 },
      { label: '3', x: 30, y: 163.6 },
      { label: '4', x: 57.5, y: 163.6 },
      { label: '5', x: 72, y: 146.5 },
      { label: '6', x: 85.5, y: 163.6 },
      { label: '7', x: 113.5, y: 163.6 },
      { label: '8', x: 128, y: 146.5 },
      { label: '9', x: 142, y: 163.6 },
      { label: 'N', x: 160, y: 146.5 },
    ],
    ...ownLooks('spem-tc'),
  },
  AmmeterSprite: {
    title: '电流表',
    code: 'dlb',
    letters: 'PA',
    width: 81,
    height: 97,
    pins: [
      { label: '左侧端子', mark: '1', x: 4, y: 83, joins: 2 },
      { label: '右侧端子', mark: '2', x: 66, y: 83 },
    ],
    groups: [{ pins: [1, 2], label: '接线端子' }],
    ...onOff('ammeter', 'sprite/ammeter'),
  },
  VoltmeterSprite: {
    title: '电压表',
    code: 'dyb',
    letters: 'PV',
    width: 81,
    height: 97.5,
    pins: [
      { mark: '1', x: 4, y: 84 },
      { mark: '2', x: 66, y: 84 },
    ],
    imageSet: 'voltmeter',
    images: {
      v0Img: 'sprite/voltmeter.png',
      v24Img: 'sprite/voltmeter-24v.png',
      v36Img: 'sprite/voltmeter-36v.png',
      v127Img: 'sprite/voltmeter-127v.png',
      v220Img: 'sprite/voltmeter-220v.png',
      v380Img: 'sprite/voltmeter-380v.png',
    },
    thumb: 'v0Img',
    states: { v0: 'v0Img', v24: 'v24Img', v36: 'v36Img', v127: 'v127Img', v220: 'v220Img', v380: 'v380Img' },
    first: 'v0',
  },
} satisfies Record<string, DeviceRecord>
