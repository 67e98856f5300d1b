import { editorSprite } from './looks.ts'

/** Pictures that belong to the panel itself or to several devices. */
export const PANEL_PICTURES = {
  pinL: editorSprite('pin-l'),
  pinN: editorSprite('pin-n'),
  pinE: editorSprite('pin-e'),
  pinL1: editorSprite('pin-l1'),
  pinL2: editorSprite('pin-l2'),
  pinL3: editorSprite('pin-l3'),
  fan: editorSprite('fan-blades'),
  trashOff: 'pages/editor/static/trash-off.png',
  trashOn: 'pages/editor/static/trash-on.png',
}
