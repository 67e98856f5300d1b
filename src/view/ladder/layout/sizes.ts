// The ladder's measures, in its own units: px on the screen, except in a zoomed preview.

/** An insertion place is a square; nothing in a rung's row is narrower. */
export const SLOT = 54
/** Between elements side by side. */
export const GAP = 8
/** Between the branches of a parallel group, so that single contacts stand one lane apart. */
export const BRANCH_GAP = 34
/** Between two lines of a rung, one below the other. */
export const LANE = 70
/** A contact; every element of a condition is as high. */
export const CONTACT = { width: 58, height: 36, inset: 16 }
/** Room for a branch's insertion place at the end of each parallel branch. */
export const BRANCH_SLOT_ROOM = SLOT + 2
export const BRANCH_BUTTON = 14

export const COIL = { width: 68, height: 42 }

export const LEFT_RAIL = 10
export const CONDITION_START = LEFT_RAIL + 24
/** The least distance of the rails. */
const RAILS_APART = 180
const RIGHT_MARGIN = 10
/** Between a condition and the outputs, where the branches without a place of their own leave. */
export const SECTION_GAP = 54

/** For a view that has no size yet. */
export const DEFAULT_WIDTH = 680
/** The least height of a program's title and description. */
export const FIRST_RUNG_TOP = 106
export const RUNG_TITLE_HEIGHT = 38
export const RUNG_PADDING = { top: 12, bottom: 22 }
export const LEAST_RUNG_HEIGHT = 88
export const LEAST_DOCUMENT_HEIGHT = 300
/** Below the last rung. */
export const DOCUMENT_END = 10
export const RAIL_TOP = 12

export const rightRailOf = (sceneWidth: number) => Math.max(LEFT_RAIL + RAILS_APART, sceneWidth - RIGHT_MARGIN)

export const COLOURS = {
  power: '#2563eb',
  wire: '#111827',
  symbol: '#0f172a',
  label: '#111827',
  secondary: '#475569',
}
