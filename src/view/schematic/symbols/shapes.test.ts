/*
 * Checks how shapes are completed when a stored record is read, and what a dragged handle makes of
 * them. Both tables run through `place`: the stored records are compared after serializing, the
 * drags after `reshaped`. `toMatchObject` looks at the named fields alone, so a case lists just
 * what it is about.
 */
import { expect, test } from 'vitest'
import { PinManager } from '#view/schematic/model/pins.ts'
import type { SymbolJson } from '#view/schematic/model/scene-json.ts'
import { reshaped } from './shapes.ts'
import { createSchemaSymbol, serializeSymbol } from './symbol.ts'

/**
 * `fields` is spread last, so a case may replace any of the defaults. No pins are needed, since
 * shapes have none.
 */
const place = (fields: Partial<SymbolJson>) =>
  createSchemaSymbol({ id: 'a', x: 0, y: 0, pinIds: [], ...fields } as SymbolJson, new PinManager())

const stored: [string, Partial<SymbolJson>, Partial<SymbolJson>][] = [
  ['a frame too small to grasp', { symbolType: 'dashed_box', width: 10, height: 90 }, { width: 28, height: 90 }],
  ['a line of an older scene', { symbolType: 'solid_line', width: 140 }, { lineLength: 140 }],
  ['a new text', { symbolType: 'TextSprite' }, { docText: '新建文本', docFontSize: 14, width: 78, manualSize: false }],
  [
    'a text in a box drawn by hand',
    { symbolType: 'TextSprite', docText: '主回路与控制回路', width: 30, data: { textBoxManualSize: true } },
    { width: 30, manualSize: true },
  ],
  [
    'an uploaded picture',
    { symbolType: 'ImageSprite', imgUrl: 'https://elsewhere.example/x.png', data: { cloudImgUrl: 'a/b c.png' } },
    { imgUrl: '/files/a/b%20c.png', cloudImgUrl: 'a/b c.png', width: 100, height: 100 },
  ],
]
for (const [name, fields, wanted] of stored)
  test(`${name} is read`, () => expect(serializeSymbol(place(fields))).toMatchObject(wanted))

/**
 * The line is 84 long, so moving its end by (-84, -50) leaves it at (0, -50): length 50, angle
 * -90, stored as 270. The picture's width would fall to 10, is held at 20, and the same scale of
 * 0.2 turns its height of 50 into 10.
 */
const drags: [string, Partial<SymbolJson>, { x: number; y: number }, Partial<SymbolJson>][] = [
  ['a frame grows in steps', { symbolType: 'solid_box' }, { x: 20, y: 0 }, { width: 98, height: 56 }],
  ['a line turns up', { symbolType: 'solid_line' }, { x: -84, y: -50 }, { lineLength: 50, rotation: 270 }],
  ['a line put into itself keeps its angle', { symbolType: 'solid_line' }, { x: -84, y: 0 }, { lineLength: 28 }],
  ['a text stays large enough', { symbolType: 'TextSprite' }, { x: -500, y: -500 }, { width: 20, height: 20 }],
  [
    'a picture keeps its shape',
    { symbolType: 'ImageSprite', width: 100, height: 50 },
    { x: -90, y: 0 },
    { width: 20, height: 10 },
  ],
  [
    'a turned picture stays at its corner',
    { symbolType: 'ImageSprite', rotation: 90 },
    { x: 0, y: 100 },
    { width: 200, height: 200, x: -100, y: 0 },
  ],
]
for (const [name, fields, moved, wanted] of drags)
  test(name, () => expect(reshaped(place(fields), moved)).toMatchObject(wanted))
