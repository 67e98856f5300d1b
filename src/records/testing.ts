/** The head of a picture of this size, which is all that the cloud reads of it. */
export function pngOf(width = 300, height = 200): Buffer<ArrayBuffer> {
  const size = Buffer.alloc(8)
  size.writeUInt32BE(width)
  size.writeUInt32BE(height, 4)
  return Buffer.concat([
    Buffer.from('\x89PNG\r\n\x1a\n\0\0\0\x0dIHDR', 'latin1'),
    size,
    Buffer.from(' and then the picture'),
  ])
}

/** The same as it lies in a work before it is uploaded. */
export const pngInWork = (width?: number, height?: number) =>
  `data:image/png;base64,${pngOf(width, height).toString('base64')}`
