import { existsSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import type { ProtocolConnection } from './connection'

/** Receives a finished download. The file is deleted afterwards. */
export type OnDownload = (file: string, suggestedName: string) => Promise<void>

/** Otherwise Chromium would save a page's downloads without asking. */
export async function takeOverDownloads(protocol: ProtocolConnection, folder: string, onDownload: OnDownload) {
  const names = new Map<string, string>()
  protocol.on('Browser.downloadWillBegin', ({ guid, suggestedFilename }) => names.set(guid, suggestedFilename))
  protocol.on('Browser.downloadProgress', ({ guid, state }) => {
    const name = names.get(guid)
    if (!name || state === 'inProgress') return
    names.delete(guid)
    const file = join(folder, guid)
    // There is no file when a test that drives the page has taken the download.
    if (state === 'completed' && existsSync(file))
      void onDownload(file, name).finally(() => rmSync(file, { force: true }))
  })
  rmSync(folder, { recursive: true, force: true })
  await protocol.send('Browser.setDownloadBehavior', {
    behavior: 'allowAndName',
    downloadPath: folder,
    eventsEnabled: true,
  })
}
