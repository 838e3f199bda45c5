/*
 * Runs the storage, backup and recording channels on real files below a temporary folder, with
 * test versions of Electron, the message channels and the keyboard layouts. Each test starts with
 * the same two accounts and four recordings, changes files or settings, sends a request through
 * ask and then compares what is left on disk. Backups go through backUp, importFile and unpack,
 * and archives that the application would not write itself are made by zipOf and declaring.
 * Recordings are named by a timestamp in milliseconds, so the small numbers used here are also
 * moments that can be compared with file times.
 */
import { execFileSync } from 'node:child_process'
import * as fs from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import { buffer } from 'node:stream/consumers'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { ZipFile } from 'yazl'
import { app, dialog, safeStorage } from '../../../testing/electron'
import { isLinux, runOn } from '../../../testing/platform'
import { ask } from '../../../testing/testChannels'
import { type BackupOptions, IMPORT_ERRORS } from '../../shared/appData'
import { DEFAULT_HOTKEYS } from '../../shared/hotkeys'
import { HARMLESS_JSON_BYTES } from '../backup/archiveFormat'
import { readArchive } from '../backup/readArchive'
import { histories, settingsFile } from '../settingsStore'
import { updateDoubleTapListener } from '../shortcutHandler'
import { readComputerId } from './durableValuesHandlers'
import { setupStorageHandlers } from './storageHandlers'

vi.mock('../messaging/channels', () => import('../../../testing/testChannels'))
vi.mock('../shortcutHandler', () => ({ updateDoubleTapListener: vi.fn() }))
// On this layout Control+Alt+S types a letter and Control+Alt+F a space. Other keys give
// undefined, that is, they type nothing. The tests of imported hotkeys rely on these two.
vi.mock('../triggers/keyboardLayouts', () => ({
  findTypedCharacter: (keys: string) => ({ 'Control+Alt+S': 'ś', 'Control+Alt+F': ' ' })[keys],
}))
vi.mock('../caretContext/caretContextReader', () => ({
  CARET_CONTEXT_SETTING_KEY: 'caretContextCapitalization',
  onCaretContextSettingChanged: vi.fn(),
}))

const [ADA, BOB] = ['user-ada', 'user-bob']
const LOCK = { networkLockEnabled: true }
const SETTINGS = 'settings/settings.json'

let home: string
const at = (...names: string[]) => path.join(home, ...names)
/**
 * The writer goes between the name and the extension: '-laptop' gives app-data-laptop.json, a file
 * kept beside the account's usual one.
 */
const dataFileOf = (folder: string, writer = '') => at('documents/Vudedir/accounts', folder, `app-data${writer}.json`)
const recording = (name: string | number) => at('userData/audio', `transcript-${name}.webm`)
const recordings = () => fs.readdirSync(at('userData/audio')).sort()

function put(file: string, content: string | Buffer) {
  fs.mkdirSync(path.dirname(file), { recursive: true })
  fs.writeFileSync(file, content)
}

/**
 * The entry names the recording with its own timestamp, so entry(3) belongs to transcript-3.webm.
 */
const entry = (timestamp: number) => ({ timestamp, text: 'Hello.', audioTimestamp: timestamp })

/** Every file of the application, with its content. */
const everything = () =>
  fs
    .readdirSync(home, { recursive: true, encoding: 'utf8' })
    .filter((name) => !name.startsWith('chosen') && fs.statSync(at(name)).isFile())
    .map((name) => [name, fs.readFileSync(at(name), 'utf8')])

/** Ada has recording 1, Bob has 2, both have 3, and the entry of 4 was deleted. */
beforeEach(() => {
  for (const method of ['log', 'warn', 'error'] as const) vi.spyOn(console, method).mockReturnValue()
  home = fs.mkdtempSync(path.join(os.tmpdir(), 'storage-'))
  // Sends the application's folders below the temporary one: 'userData' becomes home/userData. It
  // has to precede the writes of settings and histories.
  app.getPath.mockImplementation((name) => at(name))
  vi.mocked(updateDoubleTapListener).mockClear()
  settingsFile.replaceAll({ recordHotkey: 'Control+F9', localMode: LOCK })
  setupStorageHandlers()

  histories.writeHistory(ADA, [1, 3].map(entry))
  histories.writeHistory(BOB, [2, 3].map(entry))
  // Recording 4 gets a file although neither history names it, and 3 is named by both. Most
  // expectations about deleting follow from these two.
  for (const name of [1, 2, 3, 4]) put(recording(name), `sound ${name}`)
  for (const accountId of [ADA, BOB]) ask('storage-write', { accountId, data: { smartGlossary: [accountId] } })
})
afterEach(() => {
  vi.restoreAllMocks()
  fs.rmSync(home, { recursive: true })
})

describe('the data file', () => {
  it('is encrypted, holds no key, and stays inside its folder', () => {
    // The top-level apiKey and the __secure__ marker must vanish, but apiKey inside the glossary
    // is a word chosen by the user and has to survive.
    const data = { apiKey: 'sk-1', __secure__: 1, customGlossary: { apiKey: 'API key' } }
    // Characters that do not belong in a folder name become underscores: '../a b' turns into
    // '___a_b', which cannot lead out of the accounts folder.
    expect(ask('storage-write', { accountId: '../a b', data })).toEqual({ success: true })
    expect(fs.readFileSync(dataFileOf('___a_b'), 'utf8')).not.toContain('API key')
    expect(ask('storage-read', { accountId: '../a b' })).toEqual({ customGlossary: { apiKey: 'API key' } })
  })

  it('waits in the background while macOS asks the user about the Documents folder', async () => {
    runOn('darwin')
    const read = ask('storage-read', { accountId: ADA })
    // Elsewhere in these tests the same request returns its value directly. On macOS it must be a
    // promise, so that the main process is not blocked while the system's question is open.
    expect(read).toBeInstanceOf(Promise)
    expect(await read).toEqual({ smartGlossary: [ADA] })
    // The first start asks for these before anything else.
    expect(ask('read-lost-transcription-history', 'anon')).toBeInstanceOf(Promise)
    expect(await ask('audio-delete-unnamed', [])).toEqual({ success: true })
  })

  // Unencrypted JSON is still understood. Text that was cut off and a bare null both read as an
  // empty object, not as an error.
  it.each([
    ['{"language":"de"}', { language: 'de' }],
    ['{"language":"d', {}],
    ['null', {}],
  ])('reads the plain text %s', (text, data) => {
    put(dataFileOf(ADA), text)
    expect(ask('storage-read', { accountId: ADA })).toEqual(data)
  })

  // The first text is JSON with one unusable part and is set aside under a new name. The second
  // cannot be decrypted at all and keeps its name and place, while new data is still written and
  // read back.
  it.each([
    ['{"smartGlossary":["Katrin"],"languageHints":"de"}', /^app-data.json.damaged-/],
    ['from another keychain', /^app-data.json$/],
  ])('is kept when it cannot be used whole: %s', (text, keptAs) => {
    put(dataFileOf(ADA), text)
    ask('storage-read', { accountId: ADA })
    // Written twice, because the second write must not replace the kept copy either.
    for (const language of ['de', 'fr']) ask('storage-write', { accountId: ADA, data: { language } })
    const folder = at('documents/Vudedir/accounts', ADA)
    // Searches by content, since the name under which the text was kept is what the test wants to
    // find out.
    const kept = fs.readdirSync(folder).filter((name) => fs.readFileSync(path.join(folder, name), 'utf8') === text)
    expect(kept).toEqual([expect.stringMatching(keptAs)])
    expect(ask('storage-read', { accountId: ADA })).toEqual({ language: 'fr' })
  })

  it('can be written again after a damaged one was deleted', () => {
    put(dataFileOf(ADA), '{"language":"d')
    ask('storage-read', { accountId: ADA })
    // The read has already noticed the damage, but the file is gone by the time of the write. The
    // writes must succeed regardless and leave a single file with the usual name.
    fs.rmSync(dataFileOf(ADA))
    for (const language of ['de', 'fr']) {
      expect(ask('storage-write', { accountId: ADA, data: { language } })).toEqual({ success: true })
    }
    expect(fs.readdirSync(at('documents/Vudedir/accounts', ADA))).toEqual([path.basename(dataFileOf(ADA))])
  })

  it('from before there were accounts belongs to the signed-out account, and is kept equal to its present one', () => {
    const legacy = at('documents/Vudedir/app-data.json')
    put(legacy, '{"language":"de"}')
    // An account that signs in does not inherit the old file. An empty account id stands for the
    // signed-out account, as 'anon' does further down.
    expect(ask('storage-read', { accountId: 'user-new' })).toEqual({})
    expect(ask('storage-read', { accountId: '' })).toEqual({ language: 'de' })
    for (const language of ['fr', 'it']) ask('storage-write', { accountId: 'anon', data: { language } })
    // Compares the bytes, so both files must hold the result of the last write.
    expect(fs.readFileSync(legacy)).toEqual(fs.readFileSync(dataFileOf('anon')))
    ask('storage-delete', { accountId: 'anon' })
    expect(fs.existsSync(legacy)).toBe(false)

    // An old file that cannot be read is left alone by writing as well as by deleting.
    put(legacy, 'from another computer')
    ask('storage-write', { accountId: 'anon', data: {} })
    ask('storage-delete', { accountId: 'anon' })
    expect(fs.readFileSync(legacy, 'utf8')).toBe('from another computer')
  })

  it('reports a failed write', () => {
    // A file occupies the place of the account's folder, so the folder cannot be created and the
    // write fails.
    put(at('documents/Vudedir/accounts/user-new'), 'a file in place of the folder')
    expect(ask('storage-write', { accountId: 'user-new', data: {} })).toMatchObject({ success: false })
  })
})

describe('deleting an account’s data', () => {
  it('keeps what belongs to other accounts and to the computer', () => {
    // Neither stored history names recording 5. It survives only because the request lists it in
    // keptRecordings.
    put(recording(5), 'named in the window storage only')
    settingsFile.set('autoLaunchEnabled', false)
    expect(ask('storage-delete', { accountId: ADA, keptRecordings: [5] })).toEqual({ success: true })
    expect(ask('storage-clear-settings-store', { accountId: ADA })).toEqual({ success: true })

    expect(fs.readdirSync(at('documents/Vudedir/accounts'))).toEqual([BOB])
    // Recording 1 was Ada's alone and 4 was nobody's, so both go. Recording 3 stays because Bob's
    // history names it too.
    expect(recordings()).toEqual([2, 3, 5].map((name) => `transcript-${name}.webm`))
    // The computer's own settings and Bob's history remain, while the hotkey and Ada's history are
    // gone.
    expect(settingsFile.readAll()).toEqual({
      autoLaunchEnabled: false,
      localMode: LOCK,
      transcriptionHistoryByAccount: { [BOB]: expect.any(String) },
    })
    expect(updateDoubleTapListener).toHaveBeenCalled()
  })

  it('removes only the account’s own recordings while another history cannot be decrypted', () => {
    settingsFile.set('transcriptionHistoryByAccount.user-eve', 'from another keychain')
    expect(ask('storage-delete', { accountId: ADA })).toEqual({ success: true })
    // Eve's history might name recording 4, so it stays this time. Recording 1 is known to be
    // Ada's and is still deleted.
    expect(recordings()).toEqual([2, 3, 4].map((name) => `transcript-${name}.webm`))
  })

  it('removes only the account’s own recordings while the data file of a lost history cannot be read', () => {
    // Bob's history is removed from the settings and his data file is damaged, so nothing readable
    // says any more that he uses 2 and 3.
    settingsFile.delete(`transcriptionHistoryByAccount.${BOB}`)
    put(dataFileOf(BOB), 'damaged')
    expect(ask('storage-delete', { accountId: ADA })).toEqual({ success: true })
    // Recording 3 goes because Ada's history names it and no other readable one does. For 2 and 4
    // an owner cannot be ruled out.
    expect(recordings()).toEqual([2, 4].map((name) => `transcript-${name}.webm`))
  })

  it('reports that no history can be decrypted, and still removes the data file', () => {
    safeStorage.isEncryptionAvailable.mockReturnValue(false)
    expect(ask('storage-delete', { accountId: ADA })).toMatchObject({ success: false })
    // Without a readable history it is unknown which recordings are Ada's, so all four stay. The
    // data file does not depend on that and is removed.
    expect([recordings().length, fs.existsSync(dataFileOf(ADA))]).toEqual([4, false])
  })

  it('still deletes the recordings when the data file cannot be removed', () => {
    // Node rejects a path with a null character, so whatever touches the documents folder fails
    // while the userData folder keeps working.
    app.getPath.mockImplementation((name) => at(name === 'documents' ? 'no\0folder' : name))
    expect(ask('storage-delete', { accountId: ADA })).toMatchObject({ success: false })
    expect(fs.existsSync(recording(1))).toBe(false)
  })
})

describe('recordings that no entry names', () => {
  // The request lists the recordings that may be deleted. Number 5 is left out of it and plays the
  // part of a newer recording.
  const deleteUnnamed = () => ask('audio-delete-unnamed', [1, 2, 3, 4, 6])

  it('are deleted, except newer ones and those that a lost history names', () => {
    for (const name of [5, 6]) put(recording(name), 'sound')
    // A history inside a data file, with no counterpart in the settings, is what these tests call
    // a lost one. It protects recording 6, which the request lists.
    const transcriptionHistory = [entry(6)]
    ask('storage-write', { accountId: 'user-eve', data: { transcriptionHistory } })
    expect(deleteUnnamed()).toEqual({ success: true })
    expect(recordings()).toEqual([1, 2, 3, 5, 6].map((name) => `transcript-${name}.webm`))
  })

  it.each<[string, (unreadable: string) => string]>([
    ['settings with the histories', () => at('userData/settings.json.damaged-2026-12-27')],
    ['lost history’s data file', () => dataFileOf('user-eve')],
    ['file that this computer wrote beside another’s', () => dataFileOf('user-eve', `-${readComputerId()}`)],
  ])('are kept if they are older than an unreadable %s', (_what, fileOf) => {
    const unreadable = fileOf('')
    put(unreadable, 'from another keychain')
    // File times are given in seconds and recording names in milliseconds. 0.0035 seconds is 3.5,
    // so recording 4 is newer than the unreadable file and may go.
    fs.utimesSync(unreadable, 0.0035, 0.0035)
    deleteUnnamed()
    expect(recordings()).toEqual([1, 2, 3].map((name) => `transcript-${name}.webm`))
    // At 4.5 the unreadable file is newer than recording 4 and might name it. Recording 4 is put
    // back first and now has to stay.
    fs.utimesSync(unreadable, 0.0045, 0.0045)
    put(recording(4), 'sound')
    deleteUnnamed()
    expect(recordings()).toHaveLength(4)
  })

  it('are kept while the folder of the data files cannot be listed', () => {
    settingsFile.delete('transcriptionHistoryByAccount')
    // Leaves one readable but empty history, so the stored histories alone would protect nothing.
    // Only the folder that cannot be listed holds the deletion back.
    histories.writeHistory('anon', [])
    app.getPath.mockImplementation((name) => at(name === 'documents' ? 'no\0folder' : name))
    deleteUnnamed()
    expect(recordings()).toHaveLength(4)
  })

  it('are deleted whatever another computer keeps in the same folder', () => {
    // Neither file carries this computer's id in its name. Although they cannot be read, they do
    // not stop recording 4 from being deleted.
    put(dataFileOf('user-eve', '-laptop'), 'from another computer')
    put(dataFileOf(ADA, '-laptop'), 'from another computer')
    deleteUnnamed()
    expect(recordings()).toHaveLength(3)
  })

  it('are kept for a history from before there were accounts, which nobody has claimed yet', () => {
    // The entry has no audioTimestamp, so its own timestamp has to protect recording 4. Number 6
    // is protected by the old data file.
    settingsFile.set('transcriptionHistory', [{ timestamp: 4, text: 'Without the name of its recording.' }])
    const transcriptionHistory = [entry(6)]
    put(at('documents/Vudedir/app-data.json'), JSON.stringify({ transcriptionHistory }))
    put(recording(6), 'sound')
    deleteUnnamed()
    expect(recordings()).toHaveLength(5)
  })

  it('stay while a history cannot be read', () => {
    settingsFile.set('transcriptionHistoryByAccount.user-eve', 'from another keychain')
    deleteUnnamed()
    expect(recordings()).toHaveLength(4)
  })
})

it('lists the recordings that other accounts name, also in a lost history', () => {
  ask('storage-write', { accountId: 'user-eve', data: { transcriptionHistory: [entry(6)] } })
  // Ada's recording 1 is missing because only she names it, and 4 because nobody does. Recording 3
  // is listed although she uses it as well.
  expect(ask('audio-list-others', ADA)).toEqual([2, 3, 6])
})

describe('the recordings of deleted entries', () => {
  it.each<[string, () => unknown]>([
    ['', () => {}],
    [
      ', also while another history cannot be read',
      () => settingsFile.set('transcriptionHistoryByAccount.user-eve', 'from another keychain'),
    ],
  ])('are deleted unless another entry names them%s', (_when, damage) => {
    damage()
    put(recording(7), 'sound')
    // Entry 8 uses recording 7, so deleting entry 7 must not take that file away.
    histories.changeHistory(ADA, [{ ...entry(8), audioTimestamp: 7 }])
    histories.changeHistory(
      ADA,
      [1, 3, 7].map((timestamp) => ({ timestamp, isDeleted: true })),
    )
    expect(ask('delete-recordings-of-entries', ADA, [1, 3, 7])).toEqual({ success: true })
    // Only 1 goes. Bob still names 3, entry 8 still names 7, and 4 was not part of the request.
    expect(recordings()).toEqual([2, 3, 4, 7].map((name) => `transcript-${name}.webm`))
  })

  it('stay if the deletion could not be stored', () => {
    // The entry was not marked as deleted in the history first. As it still exists there, its
    // recording is kept.
    ask('delete-recordings-of-entries', ADA, [1])
    expect(recordings()).toHaveLength(4)
  })

  it('never take a file outside their folder with them', () => {
    // Put into the file name, the value would give audio/transcript-x/../../film.webm, which
    // resolves to this very file.
    put(at('userData/film.webm'), 'film')
    ask('delete-recordings-of-entries', ADA, ['x/../../film' as never])
    expect(fs.existsSync(at('userData/film.webm'))).toBe(true)
  })
})

/**
 * The data always contains an API key, so that a backup can be checked for leaving it out. A
 * history is added only when one is passed, as timestamps.
 */
async function backUp(options: BackupOptions, filePath = at('chosen.zip'), history?: number[]) {
  dialog.showSaveDialog.mockResolvedValue({ canceled: false, filePath })
  const data = { language: 'de', apiKey: 'sk-1', ...(history && { transcriptionHistory: history.map(entry) }) }
  return ask('storage-export-archive', { accountId: ADA, data, options })
}

const unpack = (file = at('chosen.zip')) =>
  readArchive(file, async (entries) =>
    Object.fromEntries(await Promise.all(entries.map(async ({ name, read }) => [name, String(await read())]))),
  )

/**
 * Without content the file that is already there gets imported, which is how a test reads back
 * what backUp has just written.
 */
async function importFile(content?: string | Buffer, name = 'chosen.zip', accountId = ADA) {
  if (content !== undefined) put(at(name), content)
  dialog.showOpenDialog.mockResolvedValue({ canceled: false, filePaths: [at(name)] })
  return ask('storage-import-from-file', { accountId })
}

describe('a backup', () => {
  it('of chosen categories holds the settings and the manifest only', async () => {
    const answer = await backUp({ categories: ['ai_brain'], includeAudio: false })
    expect(dialog.showSaveDialog.mock.lastCall?.[0].defaultPath).toBe(at('documents/Vudedir-backup-user-ada.zip'))
    const entries = await unpack()
    // With a category chosen and audio switched off, the archive has no data file, no settings
    // store and no recordings.
    expect(Object.keys(entries)).toEqual([SETTINGS, 'manifest.json'])
    expect(entries[SETTINGS]).toBe('{\n  "language": "de"\n}')
    expect(answer).toMatchObject({ success: true, manifest: JSON.parse(entries['manifest.json']) })
  })

  it('of the settings includes the hotkeys, which an import brings back', async () => {
    // Two that have changed places.
    settingsFile.set('regenerateHotkey', DEFAULT_HOTKEYS.cancelHotkey)
    // Each of the two now has the other's default keys. Checking them one at a time against the
    // defaults would report a clash, so the import has to judge them together.
    settingsFile.set('cancelHotkey', DEFAULT_HOTKEYS.regenerateHotkey)
    const before = settingsFile.readAll()
    await backUp({ categories: ['settings'], includeAudio: false })
    ask('storage-clear-settings-store', { accountId: ADA })
    expect(settingsFile.get('recordHotkey')).toBeUndefined()
    await importFile()
    // The histories are left out of the comparison, because an import does not bring them back
    // into the settings.
    const { transcriptionHistoryByAccount: _histories, ...settings } = before
    expect(settingsFile.readAll()).toMatchObject(settings)
  })

  it.each<[string, object, boolean]>([
    ['as the backup says', { autoLaunchEnabled: false }, false],
    ['as it was if the backup does not say', {}, true],
  ])('leaves start at login %s', async (_how, store, after) => {
    runOn('darwin')
    app.isPackaged = true
    // Plays the part of the system's own login setting, which the mocks below read and change. The
    // stored setting and this one must agree in the end.
    let openAtLogin = true
    app.getLoginItemSettings.mockImplementation(() => ({ openAtLogin }) as Electron.LoginItemSettings)
    app.setLoginItemSettings.mockImplementation((item) => {
      openAtLogin = Boolean(item.openAtLogin)
    })
    settingsFile.set('autoLaunchEnabled', true)
    await importFile(await zipOf({ [SETTINGS]: '{}', 'store/settings-store.json': JSON.stringify(store) }))
    expect([openAtLogin, settingsFile.get('autoLaunchEnabled')]).toEqual([after, after])
  })

  it('never holds its recordings in memory', async () => {
    // Twelve recordings, named 10 to 21, of 10 MB each.
    const names = Array.from({ length: 12 }, (_, index) => index + 10)
    for (const name of names) {
      put(recording(name), '')
      // Extends the empty file to its size without writing the content, which keeps the test fast.
      fs.truncateSync(recording(name), 1e7)
    }
    const before = process.memoryUsage().arrayBuffers
    let most = 0
    const measuring = setInterval(() => {
      most = Math.max(most, process.memoryUsage().arrayBuffers - before)
    }, 1)
    expect(await backUp({ categories: [], includeAudio: true }, undefined, names)).toMatchObject({
      manifest: { includes: { audioCount: 12 } },
    })
    clearInterval(measuring)
    // The recordings add up to 120 MB. Staying below 60 MB shows that they are not all in memory
    // at the same time.
    expect(most).toBeLessThan(6e7)
  })

  it('of everything holds neither data of another account nor recordings of deleted entries', async () => {
    // An empty list of categories stands for everything. The count is 2 because Ada's history
    // names recordings 1 and 3.
    expect(await backUp({ categories: [], includeAudio: true })).toMatchObject({
      manifest: {
        accountId: ADA,
        includes: { persistent: true, storeKeys: ['recordHotkey', 'localMode'], audioCount: 2 },
      },
    })
    const entries = await unpack()
    expect(Object.keys(entries).sort()).toEqual([
      ...[1, 3].map((name) => `audio/transcript-${name}.webm`),
      'manifest.json',
      'persistent/app-data.json',
      SETTINGS,
      'store/settings-store.json',
    ])
    expect(JSON.stringify(entries)).not.toMatch(/user-bob|sk-1|transcriptionHistory/)
  })

  it('leaves out a recording that cannot be read', async () => {
    // A folder under the name of a recording cannot be read as a file, and number 6 does not
    // exist. Of the three that are asked for, only 1 is counted, and the backup still succeeds.
    fs.mkdirSync(recording(5))
    const options = { categories: ['history' as const], includeAudio: true }
    const includes = { audioCount: 1 }
    expect(await backUp(options, undefined, [1, 5, 6])).toMatchObject({ success: true, manifest: { includes } })
  })

  it.runIf(isLinux)('is accepted by unzip', async () => {
    await backUp({ categories: [], includeAudio: true })
    expect(String(execFileSync('unzip', ['-t', at('chosen.zip')]))).toContain('No errors detected')
  })

  it('reports an unwritable destination, and a cancelled dialog', async () => {
    expect(await ask('storage-export-archive', { data: {} })).toEqual({ canceled: true })
    // The folder 'missing' does not exist, so the archive cannot be created there.
    expect(await backUp({ categories: [], includeAudio: true }, at('missing/a.zip'))).toMatchObject({ success: false })
  })

  it('from another account goes into the active one, and keeps histories and the network lock', async () => {
    await backUp({ categories: [], includeAudio: true }, undefined, [1, 4])
    // Removed so that the import has something to restore. Recording 1 is changed instead, to show
    // that Bob's import leaves a recording alone that Ada's history names.
    fs.rmSync(recording(4))
    put(recording(1), 'still Ada’s')
    ask('storage-write', { accountId: ADA, data: { smartGlossary: ['newer'] } })
    const histories = settingsFile.get('transcriptionHistoryByAccount')
    settingsFile.replaceAll({ cancelHotkey: 'Control+F1', transcriptionHistoryByAccount: histories })

    expect(await importFile(undefined, 'chosen.zip', BOB)).toMatchObject({
      format: 'archive',
      data: { language: 'de' },
      archiveSummary: {
        accountId: ADA,
        persistentRestored: true,
        storeKeysRestored: 2,
        audioFilesRestored: 1,
        audioFilesUnnamed: 0,
      },
    })
    // Bob's data file now holds what Ada's held at the time of the backup, while Ada's keeps the
    // newer words.
    expect(ask('storage-read', { accountId: BOB })).toEqual({ smartGlossary: [ADA] })
    expect(ask('storage-read', { accountId: ADA })).toEqual({ smartGlossary: ['newer'] })
    expect([1, 4].map((name) => fs.readFileSync(recording(name), 'utf8'))).toEqual(['still Ada’s', 'sound 4'])
    // The cancel hotkey was not in the backup and is gone. The network lock was in it, but is not
    // brought over.
    expect(settingsFile.readAll()).toEqual({ recordHotkey: 'Control+F9', transcriptionHistoryByAccount: histories })
    expect(updateDoubleTapListener).toHaveBeenCalled()
  })

  it('restores only recordings that an entry names, be it one of the backup or one of the account', async () => {
    const audio = Object.fromEntries([1, 4, 5].map((name) => [`audio/transcript-${name}.webm`, 'restored']))
    const restored = () =>
      recordings().filter((name) => String(fs.readFileSync(at('userData/audio', name))) === 'restored')
    await importFile(await zipOf({ [SETTINGS]: '{}', ...audio }))
    // This backup has no history, so the account's own decides. Ada names recording 1, and its
    // file is replaced, while nobody names 4 and 5.
    expect(restored()).toEqual(['transcript-1.webm'])
    const answer = await importFile(
      await zipOf({ [SETTINGS]: JSON.stringify({ transcriptionHistory: [{ timestamp: 5 }] }), ...audio }),
    )
    // This backup brings a history whose one entry names recording 5 by its timestamp alone.
    // Recordings 1 and 4 count as unnamed, and 1 still has its content from the first import.
    expect(answer).toMatchObject({ archiveSummary: { audioFilesRestored: 1, audioFilesUnnamed: 2 } })
    expect(restored()).toEqual(['transcript-1.webm', 'transcript-5.webm'])
  })

  it('can hold a long history of the same few words', async () => {
    // The text has 3300 characters, and 3000 such entries make almost 10 MB that shrink to very
    // little. A genuine history must not be refused for that.
    const entry = { text: 'Thank you. '.repeat(300), status: 'completed', serviceMode: 'cloud', error: null }
    const transcriptionHistory = Array.from({ length: 3000 }, (_, index) => ({ timestamp: 1.8e12 + index, ...entry }))
    const text = JSON.stringify({ transcriptionHistory }, null, 2)
    // Guards the test itself: below this size the text would not show anything about how strongly
    // it may be compressed.
    expect(text.length).toBeGreaterThan(HARMLESS_JSON_BYTES)
    expect(await importFile(await zipOf({ [SETTINGS]: text }))).toMatchObject({ success: true })
  })

  it('as a JSON file is written and read without keys', async () => {
    dialog.showSaveDialog.mockResolvedValue({ canceled: false, filePath: at('chosen.json') })
    await ask('storage-export-to-file', { data: { language: 'de', api_key: 'sk-1' } })
    expect(JSON.parse(fs.readFileSync(at('chosen.json'), 'utf8'))).toEqual({ language: 'de' })
    // The text begins with a byte order mark, which JSON.parse alone would reject.
    expect(await importFile('\ufeff{"language":"fr","apiKey":"sk-1"}', 'chosen.json')).toEqual({
      success: true,
      filePath: at('chosen.json'),
      format: 'json',
      data: { language: 'fr' },
    })
  })
})

/** The library refuses to write hostile names, so they are put in afterwards. */
async function zipOf(entries: Record<string, string>, { compress = true } = {}): Promise<Buffer> {
  const zip = new ZipFile()
  // The replacements have the same length as the originals, so the lengths and offsets recorded in
  // the archive still fit after the names are put back.
  const disguise = (name: string) => name.replaceAll('..', '~~').replaceAll('\\', '|')
  for (const [name, text] of Object.entries(entries)) zip.addBuffer(Buffer.from(text), disguise(name), { compress })
  zip.end()
  // In latin1 each byte is one character and returns as the same byte, so the archive can be
  // edited as text without harm to the compressed parts.
  let bytes = (await buffer(zip.outputStream)).toString('latin1')
  for (const name of Object.keys(entries)) bytes = bytes.replaceAll(disguise(name), name)
  return Buffer.from(bytes, 'latin1')
}

/** Changes the unpacked size that the archive's directory declares for an entry. */
function declaring(size: number, name: string, zip: Buffer): Buffer {
  // A ZIP archive names each entry twice, and the last occurrence is the one in the directory at
  // the end. The fixed part of that record takes the 46 bytes before the name and holds the
  // unpacked size at offset 24. The buffer is changed in place.
  zip.writeUInt32LE(size, zip.lastIndexOf(name) - 46 + 24)
  return zip
}

describe('a hostile file', () => {
  const full = {
    [SETTINGS]: '{}',
    'persistent/app-data.json': '{"language":"fr"}',
    'store/settings-store.json': '{"recordHotkey":"Control+F1"}',
    'audio/transcript-1.webm': 'another sound',
    'manifest.json': '{}',
  }
  // Returns a function, so that the archive is built when its test runs and not while the table is
  // put together.
  const withEntry = (name: string, text: string) => () => zipOf({ ...full, [name]: text })

  // Each row gives the expected reason and an otherwise acceptable archive with one defect. The
  // declared size is tested in both directions: 300 MB declared for two bytes of settings is
  // refused, and so are two bytes declared for 5 MB.
  it.each<[string, keyof typeof IMPORT_ERRORS, () => Promise<Buffer>]>([
    ['no archive', 'unreadable', async () => Buffer.from('hello')],
    ['cut off', 'unreadable', async () => (await zipOf(full)).subarray(0, -40)],
    ['without its beginning', 'unreadable', async () => (await zipOf(full)).subarray(40)],
    ['2 GB declared', 'unpacksTooLarge', async () => declaring(2 ** 31, 'audio/transcript-1.webm', await zipOf(full))],
    [
      'more than declared',
      'invalidSettings',
      async () => declaring(2, SETTINGS, await withEntry(SETTINGS, `{}${' '.repeat(5e6)}`)()),
    ],
    ['a little that unpacks to a lot of JSON', 'unpacksTooLarge', withEntry(SETTINGS, `{}${' '.repeat(1e7)}`)],
    ['300 MB of JSON declared', 'unpacksTooLarge', async () => declaring(3e8, SETTINGS, await zipOf(full))],
    ['no settings', 'noSettings', () => zipOf({ 'manifest.json': '{}' })],
    ...[
      '{',
      'null',
      '[]',
      '{"transcriptionHistory":{}}',
      '{"transcriptionHistory":[1]}',
      '{"customGlossary":[]}',
      '{"customCommands":{"a":{}}}',
      '{"smartGlossary":null}',
      '{"prompts":[{"name":{}}]}',
    ].map((text): [string, 'invalidSettings', () => Promise<Buffer>] => [
      text,
      'invalidSettings',
      withEntry(SETTINGS, text),
    ]),
    ['a broken manifest', 'invalidManifest', withEntry('manifest.json', '{')],
    ['a number as data file', 'invalidDataFile', withEntry('persistent/app-data.json', '7')],
    ['a list as store', 'invalidStore', withEntry('store/settings-store.json', '[]')],
  ])('is refused and changes nothing: %s', async (_case, reason, make) => {
    // Taken before the archive is written. The comparison still holds afterwards, because
    // `everything` skips files whose names begin with 'chosen'.
    const before = everything()
    expect(await importFile(await make())).toEqual({
      success: false,
      error: expect.stringContaining(IMPORT_ERRORS[reason]),
    })
    expect(everything()).toEqual(before)
  })

  it('is refused unopened when it is too large', async () => {
    put(at('chosen.zip'), '')
    // One byte above 500 MB. The content is no archive either, so getting tooLarge instead of
    // unreadable shows that the size is looked at first.
    fs.truncateSync(at('chosen.zip'), 500 * 1024 * 1024 + 1)
    expect(await importFile()).toEqual({ success: false, error: IMPORT_ERRORS.tooLarge })
  })

  // The last two are valid JSON with the wrong shape, and they get the same error as text that
  // does not parse.
  it.each(['{', '7', '{"prompts":"none"}', '{"transcriptionHistory":[{"text":"Hi"}]}'])(
    'is refused as the JSON file %s',
    async (text) => {
      expect(await importFile(text, 'chosen.json')).toEqual({ success: false, error: IMPORT_ERRORS.invalidJson })
    },
  )

  it('changes nothing when its data file cannot be written', async () => {
    // The archive itself is valid. The import fails at the account's folder, and by then it must
    // not have touched settings or recordings.
    put(at('documents/Vudedir/accounts/user-new'), 'a file in place of the folder')
    const before = everything()
    expect(await importFile(await zipOf(full), 'chosen.zip', 'user-new')).toMatchObject({ success: false })
    expect(everything()).toEqual(before)
  })

  it('cannot write outside the recordings folder, nor replace histories and what belongs to this computer', async () => {
    settingsFile.set('autoLaunchEnabled', false)
    const before = everything()
    const zip = await zipOf({
      'settings.json': JSON.stringify({ transcriptionHistory: [5, 6, 7, 8, 9].map(entry) }),
      'store/settings-store.json':
        '{"recordHotkey":"Control+F9","transcriptionHistoryByAccount":{},"localMode":{},"fileExportLastFolder":"\\\\\\\\host"}',
      'audio/../../transcript-5.webm': 'sound',
      'audio/..\\..\\transcript-6.webm': 'sound',
      'audio/transcript-7.webm:hidden.webm': 'sound',
      'audio/settings.webm': 'sound',
      'audio/transcript-8.wav': 'sound',
      '../transcript-9.webm': 'sound',
    })
    // Entries 5 and 6 lose their folders and land as ordinary recordings in the audio folder. The
    // other four are not restored.
    expect(await importFile(zip)).toMatchObject({ archiveSummary: { audioFilesRestored: 2 } })
    for (const name of [5, 6]) fs.rmSync(recording(name))
    expect(everything().map(([name]) => name)).toEqual(before.map(([name]) => name))
    // The hotkey has the value it had before, and the remaining keys of the imported store are
    // ignored, so the settings must equal the earlier file.
    expect(settingsFile.readAll()).toEqual(
      JSON.parse(Object.fromEntries(before)[path.join('userData', 'settings.json')]),
    )
  })

  // Each row gives an imported store and the part of it that may remain. 'Ctrl+F1' and
  // 'Control+F1' are the same keys, and recordHotkey keeps them although cancelHotkey is listed
  // first. Of localTextActions only the known field survives.
  it.each<[string, object, object]>([
    [
      'values of another type or outside the choices',
      { recordHotkey: { a: 1 }, uiLanguage: 'xx', enableDoubleTapDictation: 'no', middleClickDictationMode: 'triple' },
      {},
    ],
    ['a hotkey that copies, also under its earlier name', { cancelHotkey: 'Control+C', pauseHotkey: 'Control+V' }, {}],
    [
      'the second of two hotkeys with the same keys',
      { cancelHotkey: 'Ctrl+F1', recordHotkey: 'Control+F1' },
      { recordHotkey: 'Control+F1' },
    ],
    [
      'a hotkey that types a character, except a space that cancels',
      { recordHotkey: 'Control+Alt+S', cancelHotkey: 'Control+Alt+F' },
      { cancelHotkey: 'Control+Alt+F' },
    ],
    ['the keys of another hotkey’s default', { recordHotkey: DEFAULT_HOTKEYS.cancelHotkey, cancelHotkey: 'G' }, {}],
    [
      'unknown settings',
      { sudo: true, localTextActions: { modelId: 'tiny', path: '/' } },
      { localTextActions: { modelId: 'tiny' } },
    ],
  ])('cannot set what Settings would refuse: %s', async (_what, store, accepted) => {
    // Starts from empty settings, so whatever is found afterwards came from the import.
    settingsFile.replaceAll({})
    await importFile(await zipOf({ [SETTINGS]: '{}', 'store/settings-store.json': JSON.stringify(store) }))
    expect(settingsFile.readAll()).toEqual(accepted)
  })

  it('keeps each hotkey that Settings accepts', async () => {
    const store = { recordHotkey: 'Shift+A', cancelHotkey: 'Control+Z', promptHotkey: 'Option+D' }
    settingsFile.replaceAll({})
    await importFile(await zipOf({ [SETTINGS]: '{}', 'store/settings-store.json': JSON.stringify(store) }))
    // The hotkeys must come back in the spelling they had, 'Option+D' included.
    expect(settingsFile.readAll()).toEqual(store)
  })

  it('skips a damaged recording, which replaces nothing and leaves no partial file', async () => {
    const settings = JSON.stringify({ transcriptionHistory: [1, 5, 6].map(entry) })
    const entries = { [SETTINGS]: settings, 'audio/transcript-1.webm': 'damaged', 'audio/transcript-5.webm': 'whole' }
    // Stored without compression, so that the text 'damaged' can be found in the bytes. Changing
    // one letter below makes the entry disagree with its checksum.
    const zip = await zipOf(entries, { compress: false })
    zip.write('X', zip.indexOf('damaged'))
    expect(await importFile(zip)).toMatchObject({ archiveSummary: { audioFilesRestored: 1 } })

    const bomb = await zipOf({ [SETTINGS]: settings, 'audio/transcript-6.webm': 'a'.repeat(5e6) })
    // The entry claims 9 bytes but unpacks to 5 MB. The import as a whole succeeds and only this
    // recording is skipped.
    expect(await importFile(declaring(9, 'audio/transcript-6.webm', bomb))).toMatchObject({ success: true })
    expect(fs.readFileSync(recording(1), 'utf8')).toBe('sound 1')
    // Recording 5 was intact and is there, while 6 has left nothing behind, not even under a
    // temporary name.
    expect(recordings()).toEqual([1, 2, 3, 4, 5].map((name) => `transcript-${name}.webm`))
  })

  it.runIf(isLinux)('is closed again after an entry was abandoned', async () => {
    // About 2.4 MB of random digits, which stay large when compressed. Much of the entry is
    // therefore still unread when it proves longer than the two bytes declared.
    const noise = crypto.getRandomValues(Buffer.alloc(60_000)).toString('hex').repeat(20)
    await importFile(declaring(2, SETTINGS, await zipOf({ [SETTINGS]: noise })))
    const openFiles = () => execFileSync('ls', ['-l', `/proc/${process.pid}/fd`], { encoding: 'utf8' })
    // Polls because the file may be closed a moment after the import has answered.
    await expect.poll(openFiles).not.toContain(at('chosen.zip'))
  })
})
