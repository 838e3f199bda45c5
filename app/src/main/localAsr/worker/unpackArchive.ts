import path from 'node:path'
import SevenZip, { type FSStream } from '7z-wasm'
import { UnpackSync } from 'tar'

/**
 * Unpacks a .tar.bz2 file without the system's tar, which on some versions of Windows lacks bzip2 and on others cannot open
 * every path. 7-Zip's output goes straight to `tar`, so the unpacked archive is never in memory, nor twice on the disk.
 * Members that would leave the folder are refused.
 */
export async function unpackArchive(archive: string, folder: string): Promise<undefined> {
  const members = new UnpackSync({
    cwd: folder,
    // By default, a damaged archive, a full disk or a refused member is only a warning.
    onwarn(code, message, data) {
      if (code !== 'TAR_ENTRY_INFO') throw data instanceof Error ? data : new Error(message)
    },
  })

  const errors: string[] = []
  const sevenZip = await SevenZip({ print() {}, printErr: (line) => errors.push(line) })
  const FS = sevenZip.FS as typeof sevenZip.FS & { streams: FSStream[] }
  FS.mkdir('/archive')
  FS.mount(sevenZip.NODEFS, { root: path.dirname(archive) }, '/archive')
  const device = FS.makedev(64, 0)
  FS.registerDevice(device, {
    open() {},
    close() {},
    write(_stream: FSStream, buffer: Int8Array, offset: number, length: number) {
      members.write(Buffer.from(buffer.slice(offset, offset + length)))
      return length
    },
  })
  FS.mkdev('/dev/members', device)
  // The next file to be opened gets the free number 1, which is the standard output.
  const [, standardOutput] = FS.streams
  if (standardOutput) FS.close(standardOutput)
  FS.open('/dev/members', 'w')

  const exitCode: unknown = sevenZip.callMain(['x', `/archive/${path.basename(archive)}`, '-so', '-bd'])
  if (exitCode !== 0) throw new Error(errors.join(' ').trim() || `7-Zip failed with ${exitCode}`)
  members.end()
}
