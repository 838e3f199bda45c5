/** Writes a ZIP archive without compression. The date is fixed, so the same entries always give the same bytes. */
import { concat, lengthOf } from '../../utils/concat'

export interface ZipEntry {
  name: string
  data: Uint8Array
}

const LOCAL_HEADER = 0x04034b50
const CENTRAL_HEADER = 0x02014b50
const END_OF_DIRECTORY = 0x06054b50
const VERSION = 20
const UTF8_NAMES = 0x0800
const STORED = 0
const MIDNIGHT = 0
const JANUARY_1_1980 = 0x0021

const CRC_TABLE = Uint32Array.from({ length: 256 }, (_, byte) => {
  let crc = byte
  for (let bit = 0; bit < 8; bit++) crc = crc & 1 ? (crc >>> 1) ^ 0xedb88320 : crc >>> 1
  return crc
})

function crc32(bytes: Uint8Array): number {
  let crc = 0xffffffff
  for (const byte of bytes) crc = (CRC_TABLE[(crc ^ byte) & 0xff] as number) ^ (crc >>> 8)
  return (crc ^ 0xffffffff) >>> 0
}

const uint16 = (...numbers: number[]) => numbers.flatMap((number) => [number & 0xff, (number >>> 8) & 0xff])
const uint32 = (...numbers: number[]) => numbers.flatMap((number) => uint16(number, number >>> 16))

export function buildStoredZip(entries: ZipEntry[]): Uint8Array<ArrayBuffer> {
  const records: ArrayLike<number>[] = []
  const directory: ArrayLike<number>[] = []
  let offset = 0
  for (const entry of entries) {
    const { data } = entry
    const name = new TextEncoder().encode(entry.name)
    // Both headers share these fields. The last one is the length of the extra field.
    const fields = [
      ...uint16(VERSION, UTF8_NAMES, STORED, MIDNIGHT, JANUARY_1_1980),
      ...uint32(crc32(data), data.length, data.length),
      ...uint16(name.length, 0),
    ]
    const record = [uint32(LOCAL_HEADER), fields, name, data]
    records.push(...record)
    // The zeros: comment length, disk number, internal and external attributes.
    directory.push(uint32(CENTRAL_HEADER), uint16(VERSION), fields, uint16(0, 0, 0), uint32(0, offset), name)
    offset += lengthOf(record)
  }
  const count = entries.length
  const end = [uint32(END_OF_DIRECTORY), uint16(0, 0, count, count), uint32(lengthOf(directory), offset), uint16(0)]
  return concat(Uint8Array, [...records, ...directory, ...end])
}
