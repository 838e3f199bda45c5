/*
 * Creates images from buffers, data URLs or files and answers questions about them from their
 * encoded bytes. Nothing is converted: the bytes that went in are the ones that come out. An image
 * without bytes counts as empty, which is also how an unreadable file shows.
 */
import { readFileSync } from 'node:fs'
import { refuseUnknown } from '../missing'

const PNG_START = Buffer.from([0x89, 0x50, 0x4e, 0x47])

/** An image kept as its encoded bytes: the shell never needs its pixels. */
class Image implements Partial<Electron.NativeImage> {
  private template = false

  constructor(private data: Buffer) {}

  /** Only the first one is kept. */
  addRepresentation({ buffer }: Electron.AddRepresentationOptions): void {
    if (buffer && this.isEmpty()) this.data = buffer
  }

  isEmpty(): boolean {
    return this.data.length === 0
  }

  /** Only PNG stores its size at a fixed offset; other formats report 0 by 0. */
  getSize(): Electron.Size {
    const isPng = this.data.subarray(0, 4).equals(PNG_START)
    // A PNG begins with 8 signature bytes, then the length and type of its first chunk at 4 bytes
    // each, so the width starts at byte 16 and the height at byte 20.
    return isPng ? { width: this.data.readUInt32BE(16), height: this.data.readUInt32BE(20) } : { width: 0, height: 0 }
  }

  toPNG(): Buffer {
    return this.data
  }

  toDataURL(): string {
    return `data:image/png;base64,${this.data.toString('base64')}`
  }

  setTemplateImage(option: boolean): void {
    this.template = option
  }

  isTemplateImage(): boolean {
    return this.template
  }
}
refuseUnknown(Image.prototype, 'electron.NativeImage')

function imageFrom(data: Buffer): Electron.NativeImage {
  return new Image(data) as unknown as Electron.NativeImage
}

export const nativeImage = refuseUnknown(
  {
    createEmpty: () => imageFrom(Buffer.alloc(0)),
    createFromBuffer: (data: Buffer) => imageFrom(data),
    // Decodes what follows the comma, so `data:image/png;base64,AAEC` gives the bytes 0, 1 and 2.
    // Without a comma the image is empty.
    createFromDataURL: (url: string) => imageFrom(Buffer.from(url.split(',')[1] ?? '', 'base64')),
    createFromPath: (path: string) => {
      try {
        return imageFrom(readFileSync(path))
      } catch {
        return imageFrom(Buffer.alloc(0))
      }
    },
  } satisfies Partial<typeof Electron.nativeImage>,
  'electron.nativeImage',
)
