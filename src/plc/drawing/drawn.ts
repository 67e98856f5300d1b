// An instruction as it is drawn, as plain data.

interface PartColour {
  color: string
  /** Takes the colour of power while the instruction has it. All other parts keep theirs. */
  live?: true
}
export interface DrawnLine extends PartColour {
  kind: 'line'
  x1: number
  y1: number
  x2: number
  y2: number
  width: number
}
export interface DrawnText extends PartColour {
  kind: 'text'
  text: string
  /** The left end, the middle or the right end of the text, as `align` says. */
  x: number
  /** The top. */
  y: number
  align: 'left' | 'center' | 'right'
  fontSize: number
  bold?: true
  /** While the program runs, the text tells how many time bases have passed too: 23=T37. */
  timer?: { ref: string; baseMs: number }
}
/** An outline in path notation (M, L, C and Z), `color` is its stroke. */
export interface DrawnPath extends PartColour {
  kind: 'path'
  path: string
  width: number
  fill?: string
}
export interface DrawnBox extends PartColour {
  kind: 'box'
  x: number
  y: number
  width: number
  height: number
  /** Of the outline; 0 draws none. */
  strokeWidth: number
  fill: string
  cornerRadius: number
}
export type DrawnPart = DrawnLine | DrawnText | DrawnPath | DrawnBox

/** The finished drawing of an action, in the ladder's units from the top left of its box. */
export interface RenderArtifacts {
  /** Later parts lie on top. */
  parts: readonly DrawnPart[]
  /** Shows only while the instruction has power, under everything else, in the colour of power. */
  pulse?: { x: number; y: number; width: number; height: number }
  /** Where the branches that feed a box's input pins end, by the pin's name. */
  pins: Readonly<Record<string, { x: number; y: number }>>
}

/** What the layout knows about an action's box. */
export interface BoxLayout {
  width: number
  height: number
  /** How far the middle of the box lies below the rung's line. */
  verticalOffset: number
  /** Siemens boxes with side inputs: lanes between the first two pins that the rung's condition fills already. */
  offsetLanes?: number
  /** Further lanes that the conditions of the pins' own branches fill. */
  pinLanes?: Readonly<Record<string, number>>
}
