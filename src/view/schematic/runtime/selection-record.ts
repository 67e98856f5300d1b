/*
 * Turns the current selection into the record by which the page titles it and knows which actions
 * to offer. selectionRecord goes by the kind of target, and for a symbol it hands over to
 * symbolRecord, which asks the symbol catalogue and the device registry. Nothing here changes the
 * selection or the sheet, so the record holds only for the moment at which it is built. The small
 * predicates are exported so that others judge a symbol by the same rules.
 */
import { SYMBOLS } from '#catalogue/symbols/index.ts'
import type { Selection as SelectionRecord } from '#view/schematic/commands.ts'
import { isToggle } from '#view/schematic/symbols/hands.ts'
import { statusOf } from '#view/schematic/symbols/status.ts'
import { displayNameOf, type SchemaSymbol } from '#view/schematic/symbols/symbol.ts'
import type { Selection } from './selection.ts'
import type { Sheet } from './sheet.ts'

/**
 * Spread first into each record, so that a kind names only what it allows; spread last, it would
 * undo that. canEditText and canEditConfig are not among these, and records of other kinds than a
 * symbol lack them.
 */
const NONE = {
  canDelete: false,
  canRename: false,
  canRotate: false,
  canAct: false,
  canBind: false,
  canDuplicate: false,
  canDuplicateDevice: false,
  canLineFlip: false,
  canLineBend: false,
  canLineStraighten: false,
  canSwitchLine: false,
}

/** A drawing aid is as it is drawn; the free lines turn by their handle. */
const NOT_TURNED = ['dashed_box', 'dashed_line', 'solid_line', 'solid_box', 'TextSprite']

/** It has a tag of its own, which names no device. */
export const hasOwnTag = ({ symbolType, deviceId }: SchemaSymbol): boolean => {
  const { label, deviceType, deviceTypes } = SYMBOLS[symbolType]
  return !deviceId && label !== undefined && !deviceType && !deviceTypes
}

/** An auxiliary contact, which may be part of one device or another. */
export const isFreeContact = ({ symbolType }: SchemaSymbol) => ['no', 'nc'].includes(SYMBOLS[symbolType].role)

/**
 * The role origin rules a symbol out whatever else it has. After that one of the three is enough,
 * so a contact without a device passes by its role.
 */
export const canRename = (symbol: SchemaSymbol): boolean =>
  SYMBOLS[symbol.symbolType].role !== 'origin' && (!!symbol.deviceType || isFreeContact(symbol) || hasOwnTag(symbol))

/** What the page is told of the selection. */
export function selectionRecord(selection: Selection, sheet: Sheet): Omit<SelectionRecord, 'debug'> {
  const { target, symbol, line } = selection
  if (target.kind === 'group') {
    // Counts the chosen ids without looking them up; Selection.review is what takes out those that
    // are gone.
    const { size } = target.ids
    const detail = '拖动选框可整体移动，点空白可取消当前框选，取消后可重新拉框'
    return { ...NONE, kind: 'multi', title: `已框选 ${size} 个符号`, detail, multiCount: size, canDelete: true }
  }
  // symbol and line are looked up in the sheet by id. If the chosen one is no longer there, no
  // branch fits and the record at the end, 未选中, is returned.
  if (symbol) return symbolRecord(symbol, sheet)
  if (line && target.kind === 'line') {
    // Being defined is what counts: a line with an empty list of waypoints is still one that can
    // be straightened.
    const isLed = line.waypoints !== undefined
    return {
      ...NONE,
      kind: 'line',
      title: '连线',
      detail: `${line.routeMode === 'v' ? '先竖后横' : '先横后竖'} · ${isLed ? '可编辑折线' : '自动正交线'}`,
      canDelete: true,
      canLineFlip: true,
      canLineBend: true,
      canLineStraighten: isLed,
      canSwitchLine: target.picked.length > 1,
    }
  }
  if (target.kind === 'wire') {
    const detail = target.to ? '松手即可连接目标端子' : '拖到另一端子松手完成连接'
    return { ...NONE, kind: 'drag-line', title: '拖动画线中', detail }
  }
  if (target.kind === 'pin') {
    const detail = '请选择第二个端点完成连接，或从端子直接拖出一条正交线'
    return { ...NONE, kind: 'pending-pin', title: '连线中', detail }
  }
  return { ...NONE, kind: 'none', title: '未选中', detail: '可添加符号、拖动画线、导入导出' }
}

function symbolRecord(symbol: SchemaSymbol, { deviceRegistry }: Sheet): Omit<SelectionRecord, 'debug'> {
  const { symbolType, deviceId } = symbol
  const { role } = SYMBOLS[symbolType]
  // An empty detail falls through to the status text, and an empty status to the symbolType.
  // canBind goes by the role alone, so it stays true for a contact that has a device already.
  return {
    ...NONE,
    kind: 'symbol',
    title: displayNameOf(symbol),
    detail: detailOf(symbol) || statusOf(symbol, deviceRegistry).text || symbolType,
    canDelete: true,
    canRename: canRename(symbol),
    canEditText: symbolType === 'TextSprite',
    canEditConfig: symbolType === 'configurable_change_over_switch',
    canRotate: !NOT_TURNED.includes(symbolType),
    canAct: isToggle(symbol),
    canBind: isFreeContact(symbol),
    canDuplicate: true,
    canDuplicateDevice: !!deviceId && role !== 'origin',
  }
}

/** Drawing aids tell their size. */
function detailOf({ symbolType, width, height, lineLength, rotation = 0 }: SchemaSymbol): string {
  if (symbolType === 'dashed_box' || symbolType === 'solid_box') return `${width} x ${height}`
  if (symbolType !== 'dashed_line' && symbolType !== 'solid_line') return ''
  // A length of 119.6 and a rotation of 44.7 read 长度 120，角度 45°. A missing length reads as 0.
  return `长度 ${Math.round(lineLength ?? 0)}，角度 ${Math.round(rotation)}°`
}
