/** A picture of the app shell, drawn in screen units. */
export interface ShellPicture {
  /** Where the app looks for it. */
  file: string
  width: number
  height: number
  /** SVG elements. */
  body: string
}
