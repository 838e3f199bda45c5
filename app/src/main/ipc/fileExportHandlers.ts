/** Saves exported transcripts, and reads back the media files that were queued before a restart. */
import { createReadStream, existsSync } from 'node:fs'
import { stat, writeFile } from 'node:fs/promises'
import path from 'node:path'
import { buffer } from 'node:stream/consumers'
import { app, dialog, shell } from 'electron'
import { type FileSourceStat, hasSourceExtension, MAX_SOURCE_BYTES } from '../../shared/fileTranscription'
import { answer } from '../messaging/channels'
import { failure } from '../messaging/outcomes'
import { settingsStore } from '../settingsStore'
import { bytesOf } from '../utils/bytesOf'
import { systemText } from '../utils/systemTexts'
import { getMainWindow } from '../windowManager'

const MAX_EXPORT_BYTES = 200 * 1024 * 1024
/** A dictation's messages to the page wait for one piece, not for the whole file. */
const PIECE_BYTES = 1024 * 1024

const FILTERS = new Map([
  ['txt', () => systemText('plainText')],
  ['md', () => 'Markdown'],
  ['docx', () => systemText('wordDocument')],
  ['zip', () => systemText('zipArchive')],
])

export function setupFileExportHandlers(): void {
  // The page may reveal only what was saved through this channel.
  const savedPaths = new Set<string>()

  answer(
    'file-export:save',
    async (_event, file) => {
      const name = path.basename(String(file?.name ?? ''))
      const extension = path.extname(name).slice(1).toLowerCase()
      const format = FILTERS.get(extension)
      if (!format) return failure('UNSUPPORTED_FORMAT')
      const bytes = bytesOf(file.data)
      if (!bytes?.length || bytes.length > MAX_EXPORT_BYTES) return failure('INVALID_DATA')

      try {
        const filePath = await askWhereToSave(name, { name: format(), extensions: [extension] })
        if (!filePath) return { canceled: true }
        await writeFile(filePath, bytes)
        rememberFolder(path.dirname(filePath))
        savedPaths.add(filePath)
        return { success: true, filePath }
      } catch (error) {
        return reportSaveFailure(error)
      }
    },
    reportSaveFailure,
  )

  answer('file-export:show-in-folder', (_event, filePath) => {
    if (!savedPaths.has(filePath)) return false
    shell.showItemInFolder(filePath)
    return true
  })

  answer('file-source:stat', (_event, filePath) => statSource(filePath))

  answer('file-source:read', async (_event, filePath, start) => {
    const source = await statSource(filePath)
    if (!source.exists || source.size > MAX_SOURCE_BYTES) return null
    const end = start + PIECE_BYTES - 1
    return buffer(createReadStream(filePath, { start, end, highWaterMark: PIECE_BYTES }))
  })
}

function reportSaveFailure(error: unknown) {
  console.error('IPC file-export:save failed:', error)
  return failure(error)
}

/** The transcript is already saved, so a settings file that cannot be written must not fail the export. */
function rememberFolder(folder: string): void {
  try {
    settingsStore.set('fileExportLastFolder', folder)
  } catch (error) {
    console.warn('The export folder could not be stored:', error)
  }
}

async function askWhereToSave(name: string, filter: Electron.FileFilter): Promise<string | undefined> {
  const lastFolder = settingsStore.get('fileExportLastFolder')
  const folder = existsSync(lastFolder) ? lastFolder : app.getPath('downloads')
  const options = { defaultPath: path.join(folder, name), filters: [filter] }
  const window = getMainWindow()
  const { canceled, filePath } = await (window
    ? dialog.showSaveDialog(window, options)
    : dialog.showSaveDialog(options))
  return canceled ? undefined : filePath
}

/** Only media files exist as far as the page can tell, so the channels cannot be used to read anything else. */
async function statSource(filePath: unknown): Promise<FileSourceStat> {
  const isMedia = typeof filePath === 'string' && path.isAbsolute(filePath) && hasSourceExtension(filePath)
  const stats = isMedia ? await stat(filePath).catch(() => undefined) : undefined
  return stats?.isFile()
    ? { exists: true, size: stats.size, lastModified: Math.round(stats.mtimeMs) }
    : { exists: false }
}
