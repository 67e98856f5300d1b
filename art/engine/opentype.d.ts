/** The little that we use of the font reader, which ships no types. */
declare module 'opentype.js' {
  interface Path {
    toPathData(decimals: number): string
    getBoundingBox(): { x1: number; y1: number; x2: number; y2: number }
  }
  interface Font {
    getPath(text: string, x: number, y: number, size: number): Path
    getAdvanceWidth(text: string, size: number): number
  }
  const opentype: { parse(data: ArrayBuffer, options?: { lowMemory?: boolean }): Font }
  export default opentype
}
