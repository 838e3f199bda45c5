import { createHash } from 'node:crypto'
import { createReadStream, statSync } from 'node:fs'
import { open, rm, writeFile } from 'node:fs/promises'

export type PartialFile = Awaited<ReturnType<typeof readPartial>>

/** Never throws: a file that cannot be read counts as empty. */
export function fileSize(file: string): number {
  try {
    return statSync(file).size
  } catch {
    return 0
  }
}

export const discardPartial = (file: string): Promise<void> => rm(file, { force: true }).catch(() => {})

/** The first bytes of a download, with a running digest over exactly those bytes, so that the file is read only once. */
export async function readPartial(file: string, sizeBytes: number, signal?: AbortSignal) {
  let hash = createHash('sha256')
  let received = 0

  function count(chunk: Uint8Array): void {
    hash.update(chunk)
    received += chunk.length
  }

  async function empty(): Promise<void> {
    hash = createHash('sha256')
    received = 0
    await writeFile(file, '')
  }

  const size = fileSize(file)
  if (size === 0 || size > sizeBytes) await empty()
  else for await (const chunk of createReadStream(file, { signal })) count(chunk)

  return {
    get received() {
      return received
    },
    digest: () => hash.copy().digest('hex'),
    empty,
    async openForAppending() {
      // Not in append mode, in which Windows refuses to truncate.
      const handle = await open(file, 'r+')
      try {
        // A write that failed halfway has left bytes that were never counted.
        await handle.truncate(received)
      } catch (error) {
        await handle.close()
        throw error
      }
      return {
        /** A chunk counts only once all of it is written: a nearly full disk takes just a part and reports no error. */
        async append(chunk: Uint8Array): Promise<void> {
          for (let done = 0; done < chunk.length; ) {
            done += (await handle.write(chunk, done, chunk.length - done, received + done)).bytesWritten
          }
          count(chunk)
        },
        close: () => handle.close(),
      }
    },
  }
}
