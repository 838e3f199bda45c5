/** Reads a ZIP file from an untrusted source. */
import { stat } from 'node:fs/promises'
import type { Readable } from 'node:stream'
import { promisify } from 'node:util'
import { crc32 } from 'node:zlib'
import yauzl from 'yauzl'
import { IMPORT_ERRORS } from '../../shared/appData'
import { errorMessage } from '../../shared/errors'
import { MAX_ARCHIVE_BYTES, MAX_UNPACKED_BYTES } from './archiveFormat'

export interface ArchiveEntry {
  /** As the archive gives it: never use it as a path. */
  name: string
  /** The declared size. `read` fails as soon as the entry inflates beyond it. */
  size: number
  packedSize: number
  read(): Promise<Buffer>
}

/** Calls `use` with the file entries, once the archive has been found to be within the limits. */
export async function readArchive<Result>(
  file: string,
  use: (entries: ArchiveEntry[]) => Promise<Result>,
): Promise<Result> {
  const { size } = await stat(file).catch(unreadable)
  if (size > MAX_ARCHIVE_BYTES) throw new Error(IMPORT_ERRORS.tooLarge)

  // With decoded names the library would refuse the whole archive because of one odd name.
  const options = { lazyEntries: true, autoClose: false, decodeStrings: false, validateEntrySizes: true }
  const zip = await promisify<string, yauzl.Options, yauzl.ZipFile>(yauzl.open)(file, options).catch(unreadable)
  try {
    const entries = await listFiles(zip).catch(unreadable)
    if (entries.reduce((sum, entry) => sum + entry.size, 0) > MAX_UNPACKED_BYTES) {
      throw new Error(IMPORT_ERRORS.unpacksTooLarge)
    }
    return await use(entries)
  } finally {
    zip.close()
  }
}

function unreadable(cause: unknown): never {
  throw new Error(`${IMPORT_ERRORS.unreadable} ${errorMessage(cause)}`, { cause })
}

function listFiles(zip: yauzl.ZipFile): Promise<ArchiveEntry[]> {
  return new Promise((resolve, reject) => {
    const entries: ArchiveEntry[] = []
    zip.on('entry', (entry: yauzl.Entry) => {
      const name = String(entry.fileName).replaceAll('\\', '/')
      const { uncompressedSize: size, compressedSize: packedSize } = entry
      if (!name.endsWith('/')) entries.push({ name, size, packedSize, read: () => readEntry(zip, entry) })
      zip.readEntry()
    })
    zip.on('end', () => resolve(entries))
    zip.on('error', reject)
    zip.readEntry()
  })
}

async function readEntry(zip: yauzl.ZipFile, entry: yauzl.Entry): Promise<Buffer> {
  const stream = await promisify<yauzl.Entry, Readable>(zip.openReadStream).call(zip, entry)
  const bytes = await new Promise<Buffer>((resolve, reject) => {
    const chunks: Buffer[] = []
    stream.on('data', (chunk) => chunks.push(chunk))
    stream.on('end', () => resolve(Buffer.concat(chunks)))
    stream.on('error', reject)
  })
  // The library leaves this check to its caller.
  if (crc32(bytes) !== entry.crc32) throw new Error('The entry does not match its checksum.')
  return bytes
}
