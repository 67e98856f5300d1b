/*
 * Gathers what is known of one symbol into a plain record for debugging: its role and tags, the
 * device behind it with all its members, and its terminals. It reads the sheet and changes
 * nothing.
 */
import { SYMBOLS } from '#catalogue/symbols/index.ts'
import type { SymbolRole } from '#catalogue/symbols/record.ts'
import type { SymbolDebug } from '#view/schematic/commands.ts'
import { DEVICE_TYPES } from '#view/schematic/model/tags.ts'
import { statusOf } from '#view/schematic/symbols/status.ts'
import { displayTagOf, type SchemaSymbol } from '#view/schematic/symbols/symbol.ts'
import { isFreeContact } from './selection-record.ts'
import type { Sheet } from './sheet.ts'

/**
 * Typed over all of SymbolRole, so a role added to the catalogue does not compile until it has a
 * label here.
 */
const ROLES: Readonly<Record<SymbolRole, string>> = {
  origin: '电源',
  switch: '开关',
  coil: '线圈',
  no: '常开触点',
  nc: '常闭触点',
  time_delay_no: '延时常开',
  time_delay_nc: '延时常闭',
  main: '主触头',
  fr_control: '热继电器',
  motor: '三相电动机',
  lamp: '指示灯',
  other: '其他',
}

const roleOf = ({ symbolType }: SchemaSymbol) => SYMBOLS[symbolType].role

export function buildSymbolDebug(symbol: SchemaSymbol, sheet: Sheet): SymbolDebug {
  const { id, symbolType, groupIndex = 1, rotation = 0, tagName, deviceType, deviceId, bindingKey } = symbol
  const { deviceRegistry } = sheet
  const symbolRole = roleOf(symbol)
  // The symbol itself is among the members, in reading order, and relatedCount includes it: a coil
  // with two contacts gives 3.
  const members = sheet.membersOf(deviceId).map((member) => ({
    id: member.id,
    title: displayTagOf(member),
    role: roleOf(member),
    roleLabel: ROLES[roleOf(member)],
    status: statusOf(member, deviceRegistry).text,
  }))
  // No key is left undefined for want of a value: missing texts become '', while a missing
  // deviceType, state or originPower becomes null. pending means a no or nc contact that has no
  // device yet.
  return {
    symbolId: id,
    symbolType,
    symbolRole,
    symbolRoleLabel: ROLES[symbolRole],
    groupIndex,
    rotation,
    pending: !deviceId && isFreeContact(symbol),
    tagName: displayTagOf(symbol),
    rawTagName: tagName ?? '',
    deviceType: deviceType ?? null,
    deviceTypeLabel: deviceType ? DEVICE_TYPES[deviceType].label : '未指定',
    deviceId: deviceId ?? '',
    bindingKey: bindingKey ?? '',
    state: deviceRegistry.getController(deviceId)?.export().state ?? null,
    relatedCount: members.length,
    members,
    pins: symbol.pinList.map((pin, index) => ({
      id: pin.id,
      index,
      powers: pin.powers,
      lineCount: pin.lines.length,
      originPower: pin.originPower ?? null,
    })),
  }
}
