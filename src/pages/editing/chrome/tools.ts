import type { IconName } from './icons.ts'

/** Something that an editor can do for the user, as its bar, its menu and its keyboard offer it. */
export interface Tool {
  id: string
  text: string
  icon: IconName
  run: () => void
  /** Stands in the bar, or only where that has room for more than the most needed; all others in the menu. */
  inBar?: boolean | 'with-room'
  /** Carries the app's colour: what the user most likely wants next. */
  main?: boolean
  /** A switch that is on. */
  pressed?: boolean
  /** There is nothing to do for it now. */
  idle?: boolean
  /** Not now: it says why when it is tapped. */
  faded?: boolean
  /** Only shows something: the menu is there again afterwards. */
  keepsMenu?: boolean
  /** Takes something away. */
  danger?: boolean
  /** On a keyboard: "A", "Alt+Z". */
  shortcut?: string
}

/** The tool whose shortcut this key press is; none while a text is typed. */
export function toolForKey(tools: readonly Tool[], event: KeyboardEvent): Tool | undefined {
  const typing = event.target instanceof HTMLElement && event.target.closest('input, textarea, [contenteditable]')
  if (typing || event.ctrlKey || event.metaKey) return undefined
  // With Alt, a Mac's keyboard gives other letters: the key itself counts.
  const key = event.code.replace(/^Key/, '').replace('Equal', '=').replace('Minus', '-').replace('Delete', 'Del')
  return tools.find(({ shortcut }) => shortcut === (event.altKey ? `Alt+${key}` : key))
}
