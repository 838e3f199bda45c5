interface IconImage {
  /** Width and height in pixels, up to 256. */
  size: number
  png: Buffer
}

const HEADER_LENGTH = 6
const ENTRY_LENGTH = 16

/** The content of an `.ico` file, from which Windows picks the size that it needs: a table of the images, then the images. */
export function createIconFile(images: IconImage[]): Buffer {
  const table = Buffer.alloc(HEADER_LENGTH + ENTRY_LENGTH * images.length)
  table.writeUInt16LE(1, 2)
  table.writeUInt16LE(images.length, 4)
  let offset = table.length
  for (const [i, { size, png }] of images.entries()) {
    const entry = HEADER_LENGTH + ENTRY_LENGTH * i
    table.writeUInt8(size % 256, entry)
    table.writeUInt8(size % 256, entry + 1)
    table.writeUInt16LE(1, entry + 4)
    table.writeUInt16LE(32, entry + 6)
    table.writeUInt32LE(png.length, entry + 8)
    table.writeUInt32LE(offset, entry + 12)
    offset += png.length
  }
  return Buffer.concat([table, ...images.map(({ png }) => png)])
}
