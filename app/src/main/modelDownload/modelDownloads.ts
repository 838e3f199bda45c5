/** What both model stores share: tracking running downloads, and turning a catalog entry into a verified file. */
import { mkdir } from 'node:fs/promises'
import path from 'node:path'
import { app, net } from 'electron'
import type { DownloadProgress, ModelDownloadProgress, ModelState } from '../../shared/localModels'
import { isDiskFull } from './disk'
import type { DownloadLog, Fetch } from './downloadAttempt'
import { downloadError } from './downloadError'
import { resolveModelSourceUrls } from './modelSources'
import { discardPartial, fileSize } from './partialFile'
import { downloadVerifiedFile, hostOf } from './verifiedDownload'

export interface ModelFile {
  id: string
  urls: readonly string[]
  sizeBytes: number
  sha256: string
  /** Where the bytes are kept until they are verified. */
  partialPath: string
}

interface Steps {
  /** Runs before any request, when the partial file's folder exists. */
  check?: () => void | Promise<void>
  /** Puts the verified partial file to use. A cancel no longer stops it. */
  install: (verified: { host: string; report: (phase: DownloadProgress['phase']) => void }) => Promise<void>
  onProgress: (progress: ModelDownloadProgress) => void
}

export const getModelsFolder = (): string => path.join(app.getPath('userData'), 'models')

// Electron's client goes through the session, so the Local network lock and the system's proxy settings apply.
const fetchImpl: Fetch = (url, init) => net.fetch(url, init)

export function createModelDownloads(logTag: string) {
  const running = new Map<string, { controller: AbortController; progress: DownloadProgress }>()
  const log: DownloadLog = (level, message, details) => console[level](`${logTag} ${message}`, details)

  async function download(file: ModelFile, { check, install, onProgress }: Steps): Promise<void> {
    const { id, sizeBytes, sha256, partialPath } = file
    const controller = new AbortController()
    const { signal } = controller
    const progress: DownloadProgress = { phase: 'downloading', receivedBytes: 0, totalBytes: sizeBytes }
    const report = (change: Partial<DownloadProgress>) =>
      onProgress({ id, state: 'downloading', ...Object.assign(progress, change) })
    running.set(id, { controller, progress })
    try {
      if (!sha256) {
        throw downloadError(
          'unpinned',
          'this build has no SHA-256 digest for the model, so it could not be verified. Run "npm run pin-models" and build again.',
        )
      }
      await mkdir(path.dirname(partialPath), { recursive: true })
      await check?.()
      signal.throwIfAborted()
      report({ receivedBytes: Math.min(fileSize(partialPath), sizeBytes) })
      const cacheFile = path.join(getModelsFolder(), 'download-sources.json')
      const urls = await resolveModelSourceUrls(id, file.urls, { fetchImpl, cacheFile, log, signal })
      const { url } = await downloadVerifiedFile({
        urls,
        sizeBytes,
        sha256,
        destination: partialPath,
        fetchImpl,
        signal,
        log,
        onProgress: report,
      })
      await install({ host: hostOf(url), report: (phase) => report({ phase }) })
    } catch (error) {
      if (signal.aborted) await discardPartial(partialPath)
      throw isDiskFull(error) ? downloadError('disk', 'not enough disk space for the model') : error
    } finally {
      running.delete(id)
    }
  }

  return {
    download,
    isRunning: (id: string) => running.has(id),
    cancel: (id: string) => running.get(id)?.controller.abort(),
    stateOf({ id, sizeBytes, partialPath }: ModelFile, isInstalled: boolean): ModelState {
      const progress = running.get(id)?.progress
      if (progress) return { state: 'downloading', ...progress }
      if (isInstalled) return { state: 'installed' }
      return { state: 'not-installed', partialBytes: Math.min(fileSize(partialPath), sizeBytes), totalBytes: sizeBytes }
    },
  }
}
