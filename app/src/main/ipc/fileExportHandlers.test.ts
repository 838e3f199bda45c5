/*
 * Checks the export and media channels with real files in a temporary folder, while the save
 * dialog, the settings and the main window are replaced. A test queues the user's choice, calls a
 * channel, then compares the answer, the dialog's proposed path and the files. Settings and
 * handlers are renewed before each test, so no remembered folder or saved path carries over.
 */
import { randomBytes } from 'node:crypto'
import { mkdirSync, mkdtempSync, readFileSync, rmSync, truncateSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { app, dialog, shell } from '../../../testing/electron'
import { ask } from '../../../testing/testChannels'
import { setupFileExportHandlers } from './fileExportHandlers'

/**
 * vi.mock is moved above the imports, so its factory can only use a variable that is hoisted as
 * well.
 */
const { stored } = vi.hoisted(() => ({ stored: new Map() }))
vi.mock('../messaging/channels', () => import('../../../testing/testChannels'))
// A Map is enough, because the handlers only need get and set. A folder that was never stored
// reads as undefined, which leads to the downloads folder.
vi.mock('../storage/jsonStore', () => ({ createJsonStore: () => stored }))
vi.mock('../windowManager', () => ({ getMainWindow: () => ({}) }))

let folder: string
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'vudedir-files-'))
  stored.clear()
  app.getPath.mockImplementation((name) => join(folder, name))
  // Each call creates a new set of saved paths, so a file saved in one test cannot be revealed in
  // the next.
  setupFileExportHandlers()
})
afterEach(() => rmSync(folder, { recursive: true }))

const save = (name: string, data: unknown = new TextEncoder().encode('Hello').buffer) =>
  ask('file-export:save', { name, data: data as ArrayBuffer })
/**
 * An empty path stands for a cancelled dialog.
 */
const choose = (filePath: string) => dialog.showSaveDialog.mockResolvedValueOnce({ canceled: !filePath, filePath })
/**
 * The dialog gets the window first and its options second, because getMainWindow returns an object
 * here.
 */
const proposed = () => (dialog.showSaveDialog.mock.lastCall as unknown[])[1]

it('saves where the user chooses, and starts there next time as long as the folder exists', async () => {
  const notes = join(folder, 'notes')
  const filePath = join(notes, 'Chosen.md')
  mkdirSync(notes)
  choose(filePath)
  // The folder part of the name is dropped and the extension is compared in lower case, so
  // "../up/Meeting.MD" is proposed as "Meeting.MD" with the filter for md.
  expect(await save('../up/Meeting.MD')).toEqual({ success: true, filePath })
  expect(readFileSync(filePath, 'utf8')).toBe('Hello')
  expect(proposed()).toEqual({
    defaultPath: join(folder, 'downloads', 'Meeting.MD'),
    filters: [{ name: 'Markdown', extensions: ['md'] }],
  })

  // Only the exact path that was saved can be revealed, not even the folder that contains it.
  expect([notes, filePath].map((path) => ask('file-export:show-in-folder', path))).toEqual([false, true])
  expect(shell.showItemInFolder.mock.calls).toEqual([[filePath]])

  choose('')
  expect(await save('b.txt')).toEqual({ canceled: true })
  expect(proposed()).toMatchObject({ defaultPath: join(notes, 'b.txt') })

  // With the remembered folder gone, the dialog starts in downloads again. The chosen path still
  // lies in the deleted folder, so the write itself fails with ENOENT.
  rmSync(notes, { recursive: true })
  choose(filePath)
  expect(await save('c.zip')).toEqual({ success: false, error: expect.stringContaining('ENOENT') })
  expect(proposed()).toMatchObject({ defaultPath: join(folder, 'downloads', 'c.zip') })
})

it('reports a saved file as saved even when its folder cannot be remembered', async () => {
  vi.spyOn(stored, 'set').mockImplementationOnce(() => {
    throw new Error('EACCES')
  })
  const filePath = join(folder, 'a.txt')
  choose(filePath)
  expect(await save('a.txt')).toEqual({ success: true, filePath })
  expect(ask('file-export:show-in-folder', filePath)).toBe(true)
})

// An undefined value becomes the default "Hello" bytes, so the first two cases fail on the name
// alone; ".txt" is a name without an extension. The last case is one byte above 200 MiB.
it.each([
  ['run.exe', undefined, 'UNSUPPORTED_FORMAT'],
  ['.txt', undefined, 'UNSUPPORTED_FORMAT'],
  ['a.txt', new ArrayBuffer(0), 'INVALID_DATA'],
  ['a.txt', 'text', 'INVALID_DATA'],
  ['a.txt', new ArrayBuffer(200 * 2 ** 20 + 1), 'INVALID_DATA'],
])('refuses to save %s (case %#)', async (name, data, error) => {
  expect(await save(name, data)).toEqual({ success: false, error })
  expect(dialog.showSaveDialog).not.toHaveBeenCalled()
})

it('reads back media files of up to 1 GiB, and nothing else', async () => {
  const [media, secret, directory] = [join(folder, 'talk.MP3'), join(folder, 'secret.txt'), join(folder, 'album.mp3')]
  writeFileSync(media, 'sound')
  writeFileSync(secret, 'secret')
  mkdirSync(directory)
  expect(await ask('file-source:stat', media)).toMatchObject({ exists: true, size: 5 })
  expect(String(await ask('file-source:read', media, 0))).toBe('sound')

  // In order: a wrong extension, a folder with a media name, a missing file, and a relative path.
  // All look the same to the page.
  for (const path of [
    secret,
    directory,
    join(folder, 'gone.mp3'),
    'app/src/renderer/public/assets/sounds/stop_beep.mp3',
  ]) {
    expect([await ask('file-source:stat', path), await ask('file-source:read', path, 0)]).toEqual([
      { exists: false },
      null,
    ])
  }
  // Extends the file to one byte over the limit without writing a gigabyte of data.
  truncateSync(media, 2 ** 30 + 1)
  expect(await ask('file-source:read', media, 0)).toBeNull()
})

it('reads a media file in pieces, so that other messages to the page come in between', async () => {
  const media = join(folder, 'talk.mp3')
  const sound = randomBytes(2.5 * 2 ** 20)
  writeFileSync(media, sound)
  const pieces: Uint8Array[] = []
  // Starts at 0, 1 and 2 MiB; the next start, 3 MiB, lies beyond the 2.5 MiB file. The last piece
  // is therefore half a MiB.
  for (let start = 0; start <= sound.length; start += 2 ** 20) {
    pieces.push((await ask('file-source:read', media, start)) ?? expect.unreachable())
  }
  expect(pieces.map(({ length }) => length)).toEqual([2 ** 20, 2 ** 20, 2 ** 19])
  expect(Buffer.concat(pieces).equals(sound)).toBe(true)
  // Reading at the very end gives an empty piece, not null, so the end differs from a refused
  // file.
  expect(await ask('file-source:read', media, sound.length)).toHaveLength(0)
})
