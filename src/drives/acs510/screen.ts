/*
 * Turns the panel state into a description of the keypad's screen, without drawing or changing
 * anything. drawScreen puts together header, soft keys and message, and gets the lines from
 * linesOf. That one gives way first to booting, then to a fault, and otherwise picks the builder
 * for the open menu. The language is worked out once from parameter 9901 and handed down as a
 * flag. Vertical places are fixed percentages, which also decide what a message covers.
 */
import {
  changedParameters,
  displaySignal,
  effectiveParameter,
  groupParameters,
  parameterByCode,
  parameterName,
  valueText,
} from './catalogue.ts'
import { describeCode } from './fault-codes.ts'
import { GROUPS, type ParameterGroup } from './groups.ts'
import type { PanelState } from './state.ts'

export type LineRole = 'title' | 'large' | 'value' | 'normal' | 'small'

export interface ScreenLine {
  /**
   * Names the place on the screen and not its content: a scrolled list keeps group-slot-0 for its
   * first line whatever group stands there.
   */
  key: string
  /** In percent of the screen's height. */
  top: number
  /**
   * Left, center and right may share one line, as in the fault logger with code, frequency and
   * current.
   */
  left?: string
  center?: string
  right?: string
  role: LineRole
  selected?: boolean
}

/** What the keypad's screen shows; body and dialog draw the same. */
export interface ScreenFrame {
  powered: boolean
  header: { left: string; center: string; right: string }
  lines: readonly ScreenLine[]
  /** Labels of the two soft keys. */
  footer: { left: string; right: string }
  overlayMessage: string
}

/** Only 0 is English; every other language shows Chinese. */
export const isEnglish = ({ parameters }: PanelState) => parameters['9901'] === 0

export const groupName = ({ name, nameEn }: ParameterGroup, english: boolean) => (english ? nameEn : name)
/**
 * An unknown selection falls back to the first group, so callers always get an element of GROUPS
 * itself.
 */
export const groupOf = ({ selectedGroup }: PanelState) =>
  GROUPS.find(({ code }) => code === selectedGroup) ?? GROUPS[0]!
/** The selected parameter of the selected group, or its first one. */
export function parameterOf(state: PanelState) {
  // Each group needs at least one parameter, as the first row is the fallback for a selection from
  // another group.
  const rows = groupParameters(groupOf(state).code)
  return rows.find(({ code }) => code === state.selectedParameter) ?? rows[0]!
}

/**
 * The limit includes the ellipsis: with 32, a longer text keeps 31 characters.
 */
const cut = (text: string, limit = 30) => (text.length > limit ? `${text.slice(0, limit - 1)}…` : text)

/** From here on a message lies over the lines. */
const MESSAGE_TOP = 60

/** Tops of a list's three lines. */
const LIST = [34, 46, 58]
/**
 * Three places for small lines. The list of changed parameters is cut to this number.
 */
const RECORDS = [35, 46, 57]

export function drawScreen(state: PanelState): ScreenFrame {
  const english = isEnglish(state)
  const { powered, controlMode, effectiveDirection, referenceFrequency, faultCode, screenMessage } = state
  // In a menu the fault doesn't take the screen, so its code replaces the reference in the header
  // and stays visible.
  const isElsewhere = faultCode !== '' && !showsFault(state)
  const [left, right] = softKeys(state)
  const say = (texts: readonly [string, string]) => texts[english ? 0 : 1]
  // With a message, lines from 60 % downwards are dropped. Lists keep all three rows, since the
  // last sits at 58, but the parameter's index at 70 and an alarm at 76 give way.
  const lines = powered ? linesOf(state, english) : []
  return {
    powered,
    header: powered
      ? {
          left: controlMode,
          center: effectiveDirection,
          right: isElsewhere ? faultCode : `${referenceFrequency.toFixed(1)}Hz`,
        }
      : { left: '', center: '', right: '' },
    lines: screenMessage ? lines.filter(({ top }) => top < MESSAGE_TOP) : lines,
    footer: { left: say(left), right: say(right) },
    overlayMessage: powered ? screenMessage : '',
  }
}

/**
 * The order is fixed: softKeys and MAIN_MENU rely on English at 0 and Chinese at 1.
 */
type Text = readonly [english: string, chinese: string]

/** A fault takes the first screen alone: its cause may be a parameter, which the menus lead to. */
export const showsFault = ({ faultCode, menu }: PanelState) => faultCode !== '' && menu === 'OUTPUT'

function softKeys(state: PanelState): readonly [Text, Text] {
  const exit: Text = ['EXIT', '退出']
  const enter: Text = ['ENTER', '进入']
  // Has to come before the switch, because a shown fault implies the menu OUTPUT and would
  // otherwise get DIR and MENU.
  if (showsFault(state)) return [['RESET', '复位'], exit]
  switch (state.menu) {
    case 'OUTPUT':
      return [
        ['DIR', '方向'],
        ['MENU', '菜单'],
      ]
    case 'MAIN_MENU':
    case 'GROUPS':
      return [exit, enter]
    case 'PARAMETERS':
      return [exit, ['EDIT', '编辑']]
    case 'EDIT':
      return [
        ['CANCEL', '取消'],
        ['SAVE', '保存'],
      ]
    default:
      // Changed parameters and fault logger can only be left, so the right key has no label.
      return [exit, ['', '']]
  }
}

export const MAIN_MENU: readonly Text[] = [
  ['PARAMETERS', '参数'],
  ['CHANGED PAR', '已修改参数'],
  ['FAULT LOGGER', '故障记录器'],
]

function linesOf(state: PanelState, english: boolean): ScreenLine[] {
  const say = (en: string, zh: string) => (english ? en : zh)
  const { faultCode } = state
  // Booting goes before the fault: a fault that is already there shows only once the start is
  // over.
  if (state.booting)
    return [
      { key: 'boot-logo', top: 26, center: 'ABB', role: 'large' },
      { key: 'boot-model', top: 51, center: 'ACS510', role: 'value' },
      { key: 'boot-message', top: 68, center: say('INITIALIZING', '初始化中'), role: 'small' },
    ]
  if (showsFault(state))
    return [
      { key: 'fault-title', top: 20, left: say('FAULT', '故障'), role: 'title' },
      { key: 'fault-code', top: 34, center: faultCode, role: 'large' },
      { key: 'fault-description', top: 58, center: describeCode(faultCode, english), role: 'small' },
      {
        key: 'fault-warning',
        top: 70,
        role: 'small',
        center: say('RUN CMD ON: RESET STARTS', '启动命令仍在时，复位后立即启动'),
      },
    ]
  // There is no default case, so a new menu needs its own case here; without one drawScreen would
  // get no list to work with.
  switch (state.menu) {
    case 'OUTPUT':
      return outputLines(state, english)
    case 'MAIN_MENU':
      return [
        { key: 'main-title', top: 20, left: say('MAIN MENU', '主菜单'), role: 'title' },
        ...MAIN_MENU.map(([en, zh], at): ScreenLine => {
          // The index counts from 0 in the order of MAIN_MENU, which may have no more entries than
          // LIST has places.
          const selected = at === state.mainMenuIndex
          return { key: `main-${at}`, top: LIST[at]!, left: say(en, zh), role: 'normal', selected }
        }),
      ]
    case 'GROUPS':
      return groupLines(state, english)
    case 'PARAMETERS':
      return parameterLines(state, english)
    case 'EDIT':
      return editLines(state, english)
    case 'CHANGED':
      return changedLines(state, english)
    case 'FAULTS':
      return faultLines(state, english)
  }
}

function outputLines(state: PanelState, english: boolean): ScreenLine[] {
  const lines = ([0, 1, 2] as const).map((slot): ScreenLine => {
    const center = cut(displaySignal(state.parameters, slot), 20)
    // The gap after the first signal is wider because that line is drawn large.
    return { key: `output-${slot}`, top: [25, 51, 64][slot]!, center, role: slot === 0 ? 'large' : 'normal' }
  })
  const { alarmCode } = state
  // An alarm leaves the three signals in place and only adds a line below them.
  if (!alarmCode) return lines
  const center = cut(`${alarmCode} ${describeCode(alarmCode, english)}`, 28)
  return [...lines, { key: 'alarm', top: 76, center, role: 'small' }]
}

function groupLines(state: PanelState, english: boolean): ScreenLine[] {
  // Searching by identity works because groupOf returns an element of GROUPS and no copy.
  const selected = GROUPS.indexOf(groupOf(state))
  // Keeps the selected group in the middle row except at the ends. With 20 groups, selection 5
  // starts the window at 4, selection 0 at 0, and selection 19 at 17, where it stands in the last
  // row. This needs at least three groups.
  const first = Math.min(Math.max(selected - 1, 0), GROUPS.length - LIST.length)
  const title = english ? 'PARAMETER GROUPS' : '参数组'
  return [
    { key: 'group-title', top: 20, left: title, right: `${selected + 1}/${GROUPS.length}`, role: 'title' },
    ...LIST.map((top, slot): ScreenLine => {
      const group = GROUPS[first + slot]!
      const left = cut(`${String(group.code).padStart(2, '0')} ${groupName(group, english)}`, 32)
      return { key: `group-slot-${slot}`, top, left, role: 'normal', selected: first + slot === selected }
    }),
  ]
}

function parameterLines(state: PanelState, english: boolean): ScreenLine[] {
  const group = groupOf(state)
  const rows = groupParameters(group.code)
  // The index below is found by identity, so groupParameters must hand out the same row objects at
  // each call. With copies the screen would show 0 as the position.
  const row = parameterOf(state)
  const value = valueText(effectiveParameter(row, state.parameters), state.parameters[row.code], english)
  return [
    { key: 'parameter-title', top: 20, left: cut(`${group.code} ${groupName(group, english)}`), role: 'title' },
    {
      key: 'parameter-code',
      top: 34,
      role: 'normal',
      selected: true,
      left: cut(`${row.code} ${parameterName(row, english)}`, 32),
    },
    { key: 'parameter-value', top: 50, center: cut(value, 22), role: 'value' },
    { key: 'parameter-index', top: 70, center: `${rows.indexOf(row) + 1}/${rows.length}`, role: 'small' },
  ]
}

function editLines(state: PanelState, english: boolean): ScreenLine[] {
  const row = parameterOf(state)
  // Shows the draft, while the parameter view shows the stored value. The two differ until the
  // draft is saved.
  const value = valueText(effectiveParameter(row, state.parameters), state.editDraftValue, english)
  return [
    { key: 'edit-title', top: 20, left: cut(`${row.code} ${parameterName(row, english)}`, 32), role: 'title' },
    { key: 'edit-value', top: 42, center: cut(value, 22), role: 'value' },
    { key: 'edit-help', top: 66, center: english ? 'ADJUST VALUE' : '调整参数值', role: 'small' },
  ]
}

function changedLines({ parameters }: PanelState, english: boolean): ScreenLine[] {
  const title = english ? 'CHANGED PARAMETERS' : '已修改参数'
  // Only the first three changes fit; the rest isn't hinted at on the screen.
  const changed = changedParameters(parameters).slice(0, RECORDS.length)
  const none = english ? 'NO CHANGED PARAMETERS' : '无已修改参数'
  return [
    { key: 'changed-title', top: 20, left: title, role: 'title' },
    ...changed.map((row, at): ScreenLine => {
      const value = valueText(parameterByCode(row.code)!, parameters[row.code], english)
      return { key: `changed-${at}`, top: RECORDS[at]!, left: cut(`${row.code} ${value}`, 32), role: 'small' }
    }),
    ...(changed.length === 0 ? [{ key: 'changed-none', top: 46, center: none, role: 'small' } as const] : []),
  ]
}

/**
 * Expects at most three records in the history, as each takes its height from RECORDS by its index
 * and nothing is cut off here.
 */
function faultLines({ faultHistory }: PanelState, english: boolean): ScreenLine[] {
  const none = english ? 'NO FAULT RECORDS' : '无故障记录'
  return [
    { key: 'fault-log-title', top: 20, left: english ? 'FAULT LOGGER' : '故障记录器', role: 'title' },
    ...faultHistory.map(
      ({ code, frequency, current }, at): ScreenLine => ({
        key: `fault-record-${at}`,
        top: RECORDS[at]!,
        role: 'small',
        left: code,
        center: `${frequency.toFixed(1)}Hz`,
        right: `${current.toFixed(1)}A`,
      }),
    ),
    ...(faultHistory.length === 0 ? [{ key: 'fault-none', top: 46, center: none, role: 'small' } as const] : []),
  ]
}
