/*
 * Runs the data file code against an in-memory bridge and a simulated page, and checks what
 * survives failed writes, restarts, power cuts, account switches and wipes. The three maps stand
 * for what is kept outside the window storage, so a test can lose one side and keep the other. The
 * outer beforeEach fills the maps, then builds the bridge, then calls start(), which sets `page`
 * and `app` for the tests to work through. The clock is fake, so a delayed write waits until a
 * test moves the time on.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { createHistoryBridge } from '../../../testing/historyBridge'
import { openTestPage, TestPage } from '../../../testing/testPages'
import type { AppDataSnapshot } from '../../shared/appData'
import type { HistoryEntry } from '../../shared/historyEntry'

/**
 * The id that follows from setStorageNamespace('ada'). It is the key in the maps below and the
 * prefix in the window storage, as in `user-ada::whisper_language`; 'bob' gives `user-bob` in the
 * same way.
 */
const ADA = 'user-ada'
/**
 * The timestamp is also the id by which an entry is updated or deleted, so different numbers mean
 * different dictations.
 */
const entry = (timestamp: number): HistoryEntry => ({
  timestamp,
  text: 'Hello.',
  status: 'completed',
  serviceMode: 'cloud',
})

/** For every field, a value that is not its default. */
const EDITED = {
  prompts: ['Work Email', 'Professional Writer', 'Grammar Correction', 'Pirate'].map((name) => ({
    id: name,
    name,
    content: 'Arr.',
    isActive: false,
    isVisible: true,
  })),
  localActivePromptId: 'Pirate',
  gptPrompt: 'Be brief.',
  localCleanupFilter: false,
  enableGpt: true,
  localEnableGpt: true,
  enableContext: false,
  askMemory: ['I live in Rome'],
  customGlossary: { constructor: 'builder' },
  smartGlossary: ['Katrin'],
  customCommands: { 'new line': '\n' },
  customCommandAliases: { 'new line': ['next line'] },
  transcriptionHistory: [entry(1)],
  historyRegenerateMode: 'translate',
  language: 'fr',
  languageHints: ['de'],
  soundVolume: 0.5,
  preferredMicrophoneDevice: { deviceId: 'usb', label: 'USB', groupId: '', lastUpdated: 1000 },
  preferredGptModel: 'gpt-4o',
  preferredWhisperModel: 'whisper-1',
  fileTranscriptionSourceLanguage: 'de',
  microphoneEdge: 'top',
  microphoneEdgeOffset: 0.1,
  autoLaunchEnabled: false,
  dictationStyleMode: 'formal',
  agentMode: true,
  enablePersistentStorage: false,
  usageStats: { abc: { totalWords: 7 } },
}

let files: Map<string, AppDataSnapshot>
/**
 * The main process's own history store, apart from the data file. A missing account means a lost
 * history; an empty list would mean a history without entries.
 */
let histories: Map<string, HistoryEntry[]>
let durableValues: Map<string, string>
/**
 * The vi.fn members are the ones that tests hold back, make fail or inspect. start() hands the
 * same bridge to the next page, so a replaced behaviour lasts through a restart within one test.
 */
const createBridge = () => ({
  readPersistentData: vi.fn(async (accountId: string) => structuredClone(files.get(accountId) ?? {})),
  writePersistentData: vi.fn(async (data: AppDataSnapshot, accountId: string, _lastCount?: number) => {
    // The JSON round trip drops undefined fields, as a real file would, and cuts the tie to the
    // caller's object.
    files.set(accountId, JSON.parse(JSON.stringify(data)))
    return { success: true }
  }),
  ...createHistoryBridge(histories),
  // Offers the file's content only while the history store does not know the account. After
  // `histories.delete(ADA)` the file is the source; with an empty list stored the answer would be
  // `{}`.
  readLostTranscriptionHistory: async (accountId: string) =>
    histories.has(accountId) ? {} : structuredClone(files.get(accountId) ?? {}),
  readDurableValues: () => Object.fromEntries(durableValues),
  writeDurableValues(changes: Record<string, string | null>) {
    for (const [key, value] of Object.entries(changes)) {
      // Null removes the key, while an empty string is stored as a value.
      if (value === null) durableValues.delete(key)
      else durableValues.set(key, value)
    }
    return true
  },
  deletePersistentData: vi.fn(async (accountId: string, _kept: number[]) => files.delete(accountId)),
  clearSettingsStore: async (accountId: string) => histories.delete(accountId),
  syncKey: { clear: async () => {} },
  setAutoLaunchEnabled: async () => false,
  broadcastHotkeyChange() {},
  reregisterShortcuts() {},
})
let bridge: ReturnType<typeof createBridge>
let page: TestPage
/**
 * start() replaces this and `page`, so use them afresh after a restart: a function taken from
 * `app` earlier still belongs to the old modules and their state.
 */
let app: Awaited<ReturnType<typeof loadModules>>

/**
 * The imports are dynamic so that they run again after vi.resetModules(). Static ones would keep
 * the module state of the first start, and a restart would test nothing.
 */
const loadModules = async () => ({
  ...(await import('../settings')),
  ...(await import('../settings/persistentSnapshot')),
  ...(await import('./dataFile')),
  ...(await import('./dataManager')),
  ...(await import('./wipe')),
})

/**
 * Runs what is due now and lets pending promises go on, without moving the clock. A write seen
 * after this did not wait for the delay.
 */
const settle = () => vi.advanceTimersByTimeAsync(0)
/**
 * Longer than the 800 ms that a changed field waits before it is written.
 */
const afterTheDelay = () => vi.advanceTimersByTimeAsync(1000)

/** Simulates a start of the main window. The window storage is kept; the previous page's pending calls never finish. */
async function start() {
  // A delayed write of the previous page would otherwise still fire, into the maps that the new
  // page uses.
  vi.clearAllTimers()
  vi.resetModules()
  // Listeners that the old modules left on their page no longer hear anything, so they cannot
  // react to what the new page does. On the very first start there is no old page.
  if (page) page.dispatchEvent = () => true
  page = new TestPage({ desktopAPI: bridge })
  // Stubbed before the import, so that code that runs while the modules load already finds the new
  // page.
  vi.stubGlobal('window', page)
  app = await loadModules()
  // Comes before the data file is opened, so that a wipe which the window storage has forgotten is
  // done again before anything could be restored.
  app.repeatLostWipes()
  // Set before setupDataFile() listens for account changes; that function then opens the file of
  // the account that is already active.
  app.setStorageNamespace('ada')
  app.setupTranscriptionHistory()
  app.setupDataFile()
}

/** Holds back the next answer; returns a function that releases it. */
function holdNext(request: typeof bridge.writePersistentData | typeof bridge.readPersistentData) {
  const original = request.getMockImplementation() as (...args: unknown[]) => Promise<never>
  let release = () => {}
  request.mockImplementationOnce((...args: unknown[]) => {
    // The original runs at once and only its answer waits. A held write has therefore already
    // changed `files`, and a held read has already copied the content from before any later
    // change.
    const answer = original(...args)
    return new Promise<never>((resolve) => {
      release = () => resolve(answer)
    })
  })
  // A wrapper, because `release` gets its real function only when the held call arrives. Releasing
  // earlier does nothing, so the tests call settle() first.
  return () => release()
}

/**
 * Lasts until the next beforeEach builds a new bridge, so the file keeps its old content through
 * restarts too.
 */
const failWrites = () => bridge.writePersistentData.mockResolvedValue({ success: false })

beforeEach(async () => {
  for (const method of ['log', 'warn', 'error'] as const) vi.spyOn(console, method).mockReturnValue()
  vi.useFakeTimers({ now: 1000, toFake: ['setTimeout', 'clearTimeout', 'Date'] })
  files = new Map()
  histories = new Map()
  durableValues = new Map()
  bridge = createBridge()
  // With this mode the usage is kept locally and belongs to a snapshot; in Cloud mode isKeptHere()
  // leaves it out.
  openTestPage().localStorage.setItem('vudedir-device-provider-mode', 'bring-your-key')
  await start()
  // Lets the restore that setupDataFile() began come to its end before the test changes anything.
  await settle()
}, 60_000)
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
})

describe('the snapshot', () => {
  it('returns every field that was restored, with the successors of earlier models, after one write request', () => {
    app.restoreAllData(EDITED, ADA)
    // Compares the order as well: a snapshot follows FIELDS, so a new field needs an entry in
    // EDITED at the same position.
    expect(Object.keys(app.aggregateAllData())).toEqual(Object.keys(EDITED))
    const models = { preferredGptModel: 'gpt-6-luna', preferredWhisperModel: 'gpt-transcribe' }
    expect(app.aggregateAllData()).toMatchObject({ ...EDITED, ...models })
    expect(page.raised.filter(([name]) => name === 'local-data-saved')).toHaveLength(1)
  })

  it('watches exactly the storage keys that its fields are saved under', () => {
    app.restoreAllData(EDITED, ADA)
    const keys = Array.from({ length: page.localStorage.length }, (_, index) => page.localStorage.key(index) ?? '')
    // `user-ada::sound_volume` gives `sound_volume`. A key of the device has no `::`, gives
    // undefined and is dropped by flatMap.
    const saved = keys.flatMap((key) => key.split('::')[1] ?? [])
    expect(new Set(saved)).toEqual(new Set([...app.SNAPSHOT_STORAGE_KEYS, 'data_changes']))
  })

  it('holds the chosen categories, and no usage in Cloud mode', () => {
    // The result follows the order of FIELDS, not that of the argument: history comes first
    // although usage was asked for first.
    expect(Object.keys(app.aggregateAllData(['usage', 'history']))).toEqual([
      'transcriptionHistory',
      'historyRegenerateMode',
      'usageStats',
    ])
    page.localStorage.setItem('vudedir-device-provider-mode', 'cloud')
    expect(app.aggregateAllData(['usage'])).toEqual({})
  })

  it('is collected without triggering a write, although the getters add defaults', async () => {
    app.aggregateAllData()
    await afterTheDelay()
    expect(bridge.writePersistentData).not.toHaveBeenCalled()
  })

  it('is not restored into another account', () => {
    app.setStorageNamespace('bob')
    expect(() => app.restoreAllData(EDITED, ADA)).toThrow()
    expect(app.getSmartGlossary()).toEqual([])
  })

  it('is rolled back when the storage fills up during a restore', () => {
    app.saveSmartGlossary(['mine'])
    app.addTranscriptionToHistory(entry(5))
    const before = app.aggregateAllData()
    const { setItem } = page.localStorage
    page.localStorage.setItem = (key, value) => {
      // The sound volume comes after the prompts, lists, history and language, so those are
      // already replaced when this throws. Its own undo step is added only after a successful
      // restore, so the rollback does not run into this error again.
      if (key.endsWith('sound_volume')) throw new Error('quota')
      setItem(key, value)
    }
    expect(() => app.restoreAllData(EDITED, ADA)).toThrow('quota')
    expect(app.aggregateAllData()).toEqual(before)
  })
})

describe('the writer', () => {
  it('has one write in flight and one waiting, which takes the newest data', async () => {
    const release = holdNext(bridge.writePersistentData)
    const first = app.persistSnapshotNow()
    await settle()
    for (const language of ['de', 'fr']) {
      app.saveLanguage(language)
      // Requests made during a write share its promise, which resolves only after the waiting
      // write too. That is why 'fr' is in the file once `first` is done: three requests, two
      // writes.
      expect(app.persistSnapshotNow()).toBe(first)
    }
    await settle()
    expect(bridge.writePersistentData).toHaveBeenCalledTimes(1)
    release()
    await first
    expect([files.get(ADA)?.language, app.isDataFileBehind(ADA)]).toEqual(['fr', false])
    await afterTheDelay()
    // The language changes had also asked for a delayed write. The waiting write already covered
    // them, so no third one follows.
    expect(bridge.writePersistentData).toHaveBeenCalledTimes(2)
  })

  it('stays out of date when a change waits while an earlier write succeeds', async () => {
    const release = holdNext(bridge.writePersistentData)
    void app.persistSnapshotNow()
    await settle()
    app.saveLanguage('de')
    release()
    await settle()
    // The write that succeeded had collected its data before 'de'. Its success must not clear the
    // mark for the newer change, which is still waiting out its delay.
    expect(app.isDataFileBehind(ADA)).toBe(true)
    // The clock stands still here, so this starts the waiting write instead of sitting out the 800
    // ms.
    await app.waitForSnapshotWrite()
    expect([files.get(ADA)?.language, app.isDataFileBehind(ADA)]).toEqual(['de', false])
  })

  it('leaves a dictation to the next start, but writes a deletion at once', async () => {
    for (const timestamp of [1, 2]) app.addTranscriptionToHistory({ ...entry(timestamp), status: 'pending' })
    app.updateTranscriptionHistoryEntry(1, { status: 'completed' })
    await vi.advanceTimersByTimeAsync(60_000)
    // The history has no key in SNAPSHOT_STORAGE_KEYS, so new and updated entries start no delayed
    // write. The file is merely known to be behind, and the next start catches up.
    expect([files.has(ADA), app.isDataFileBehind(ADA)]).toEqual([false, true])
    await start()
    await settle()
    expect(files.get(ADA)?.transcriptionHistory).toHaveLength(2)
    app.deleteTranscriptionHistoryItem(2)
    await settle()
    expect(files.get(ADA)?.transcriptionHistory).toHaveLength(1)
  })

  it('follows a change in another window', async () => {
    // A second page on the same storage plays the other window. It sets the key directly, so no
    // saver runs in the main window.
    new TestPage().localStorage.setItem(`${ADA}::whisper_language`, 'de')
    await afterTheDelay()
    expect(files.get(ADA)?.language).toBe('de')
  })

  it('repeats a write that an account switch interrupted, without mixing accounts', async () => {
    app.saveLanguage('de')
    void app.persistSnapshotNow()
    app.setStorageNamespace('bob')
    await afterTheDelay()
    expect(files.get('user-bob')?.language).not.toBe('de')
    app.setStorageNamespace('ada')
    // Coming back to the account is enough for the repeat; no delay has to pass.
    await settle()
    expect(files.get(ADA)?.language).toBe('de')
  })
})

describe('restoring from the data file', () => {
  beforeEach(async () => {
    app.saveSmartGlossary(['old'])
    app.saveTranscriptionHistory([entry(1), entry(2)])
    await afterTheDelay()
  })

  it('changes nothing and writes nothing while the file is up to date', async () => {
    // Forgets the events of the setup, so that the check below sees only what the restore itself
    // raises.
    page.raised.length = 0
    await app.restoreFromPersistentStorage()
    expect(page.raised).toEqual([])
  })

  it('brings back neither an old value nor a deleted entry after failed writes, also after a restart', async () => {
    failWrites()
    app.saveSmartGlossary(['new'])
    app.deleteTranscriptionHistoryItem(1)
    await app.restoreFromPersistentStorage()
    // The knowledge that the file is behind has to outlast the page: the file still holds 'old'
    // and entry 1, and writing goes on failing.
    await start()
    await app.restoreFromPersistentStorage()
    expect([app.getSmartGlossary(), app.getTranscriptionHistory()]).toEqual([['new'], [entry(2)]])
  })

  it('skips a file that became out of date while it was being read', async () => {
    const release = holdNext(bridge.readPersistentData)
    const restoring = app.restoreFromPersistentStorage()
    await settle()
    app.saveSmartGlossary(['new'])
    release()
    await restoring
    expect(app.getSmartGlossary()).toEqual(['new'])
  })

  it('skips what it read before a change, also when that change has been written since', async () => {
    const release = holdNext(bridge.readPersistentData)
    const restoring = app.restoreFromPersistentStorage()
    await settle()
    app.saveSmartGlossary(['new'])
    // After this write the file is up to date again, so a check of that alone would accept the
    // held answer, which still says 'old'. Changes during the read have to count as well.
    await app.persistSnapshotNow()
    release()
    await restoring
    expect(app.getSmartGlossary()).toEqual(['new'])
  })

  it('skips a file that became out of date while writing was off', async () => {
    failWrites()
    app.saveEnablePersistentStorage(false)
    // A change has to mark the file as behind even while writing is off. Otherwise 'old' would be
    // taken for current as soon as it is on again.
    app.saveSmartGlossary(['new'])
    app.saveEnablePersistentStorage(true)
    await app.restoreFromPersistentStorage()
    expect(app.getSmartGlossary()).toEqual(['new'])
  })

  it('takes nothing from a computer that was set up from a copy of this one, after as many changes on both', async () => {
    const startWithCopiedStorage = rememberStorage()
    const copiedValues = new Map(durableValues)
    app.saveSmartGlossary(['old', 'from there'])
    await afterTheDelay()
    const fileFromThere = files.get(ADA) ?? {}

    // The bridge looks this variable up at each call, so a new map takes effect at once. Window
    // storage and durable values now go back to the same moment; after a power cut only the window
    // storage does.
    durableValues = copiedValues
    await startWithCopiedStorage()
    await app.restoreFromPersistentStorage()
    expect(app.getSmartGlossary()).toEqual(['old'])

    // One change on each side since the copy, so the number of changes alone cannot tell the two
    // files apart.
    app.saveSmartGlossary(['old', 'from here'])
    await afterTheDelay()
    files.set(ADA, fileFromThere)
    await app.restoreFromPersistentStorage()
    expect(app.getSmartGlossary()).toEqual(['old', 'from here'])
  })

  it('writes nothing into an account that signed in during the read', async () => {
    const release = holdNext(bridge.readPersistentData)
    const restoring = app.restoreFromPersistentStorage()
    await settle()
    app.setStorageNamespace('bob')
    release()
    await restoring
    expect([app.getSmartGlossary(), app.getTranscriptionHistory()]).toEqual([[], []])
  })

  it('leaves the synced lists and history to sync', async () => {
    for (const key of ['e2ee_sync_enabled', 'e2ee_sync_history_enabled'])
      page.localStorage.setItem(`${ADA}::${key}`, 'true')
    // The file is edited without a higher change count, so it does not pass for newer. The
    // glossary therefore stays, the language is taken, and the history keeps its two entries
    // because this restore leaves it out in any case.
    files.set(ADA, { ...files.get(ADA), smartGlossary: [], transcriptionHistory: [entry(9)], language: 'de' })
    await app.restoreFromPersistentStorage()
    expect([app.getSmartGlossary(), app.getTranscriptionHistory().length, app.getLanguage()]).toEqual([
      ['old'],
      2,
      'de',
    ])
  })

  it('comes before the first write when the window storage was lost, and revives no deleted entry', async () => {
    page.localStorage.clear()
    // The history store has already lost entry 1, while the data file still lists both. The store
    // has to win, or the deletion would be undone.
    histories.set(ADA, [entry(2)])
    await start()
    // Reading the prompts stores defaults, which is a change before the opening restore is over.
    // The write requested next has to wait for that restore, or it would replace the good file
    // with empty lists.
    app.getPrompts()
    await app.persistSnapshotNow()
    expect(app.getSmartGlossary()).toEqual(['old'])
    expect(files.get(ADA)).toMatchObject({ smartGlossary: ['old'], transcriptionHistory: [entry(2)] })
  })

  it('keeps the good fields when another one is damaged', async () => {
    // Two fields have the wrong type and are dropped one by one. `constructor` is a name that
    // plain objects inherit, so a lookup by name must not take it for a field.
    files.set(ADA, { ...files.get(ADA), languageHints: 'de', customCommands: ['Hi'], constructor: 1 })
    page.localStorage.clear()
    await start()
    app.getPrompts()
    await app.persistSnapshotNow()
    expect([app.getSmartGlossary(), files.get(ADA)?.smartGlossary, app.getCustomCommands()]).toEqual([
      ['old'],
      ['old'],
      {},
    ])
  })

  it.each([
    ['', 4, []],
    [', also of one that an earlier run could not store', 5, [entry(4)]],
  ])('of a lost history comes before the next dictation is stored%s', async (_also, next, copy) => {
    // Reaches the history store but not the data file, so it is gone once the store is deleted.
    // The expected timestamps are therefore 1, 2, 4 in the first case and 1, 2, 4, 5 in the
    // second.
    app.addTranscriptionToHistory(entry(3))
    await settle()
    histories.delete(ADA)
    page.localStorage.setItem(`${ADA}::transcription_history`, JSON.stringify(copy))
    await start()
    // Added without waiting after the start, so the lost history has to be brought back before
    // this entry is stored.
    app.addTranscriptionToHistory(entry(next))
    await settle()
    const expected = [entry(1), entry(2), ...copy, entry(next)]
    expect(app.getTranscriptionHistory()).toEqual(expected)
    expect([histories.get(ADA), files.get(ADA)?.transcriptionHistory]).toEqual([expected, expected])
  })
})

/** Chromium writes the window storage late: after a power cut it is as it was when this was called. */
function rememberStorage() {
  // Copies only the window storage. The maps keep what was written later, and that gap is what the
  // restarted app has to resolve.
  const { localStorage } = page
  const stored = Array.from({ length: localStorage.length }, (_, index) => localStorage.key(index) ?? '').map(
    (key) => [key, localStorage.getItem(key) ?? ''] as const,
  )
  return async function startAfterPowerCut() {
    localStorage.clear()
    for (const [key, value] of stored) localStorage.setItem(key, value)
    await start()
    await settle()
  }
}

describe('after a power cut', () => {
  beforeEach(async () => {
    app.saveSmartGlossary(['old'])
    app.saveLanguage('de')
    await afterTheDelay()
  })

  it.each([false, true])('the last seconds come back from the data file (with sync: %s)', async (hasSync) => {
    page.localStorage.setItem(`${ADA}::e2ee_sync_enabled`, String(hasSync))
    const startAfterPowerCut = rememberStorage()
    app.saveSmartGlossary(['old', 'new'])
    await afterTheDelay()
    await startAfterPowerCut()
    // The file knows of a change that the window storage has lost, so it counts as newer. Only
    // then are the synced lists taken from it while sync is on.
    expect([app.getSmartGlossary(), app.getLanguage()]).toEqual([['old', 'new'], 'de'])
    app.saveSmartGlossary(['old', 'new', 'newer'])
    await afterTheDelay()
    await start()
    expect([app.getSmartGlossary(), files.get(ADA)?.smartGlossary]).toEqual(Array(2).fill(['old', 'new', 'newer']))
  })

  it('the file of another computer changes nothing', async () => {
    const startAfterPowerCut = rememberStorage()
    app.saveLanguage('fr')
    await afterTheDelay()
    // Without a change count the file cannot be matched to this computer's changes. It is not
    // restored, and the start does not overwrite its 'fr' either.
    files.set(ADA, { ...files.get(ADA), changeCount: undefined })
    await startAfterPowerCut()
    expect([app.getLanguage(), files.get(ADA)?.language]).toEqual(['de', 'fr'])
  })

  it('a failed write is not taken for a newer file, and is repeated', async () => {
    const startAfterPowerCut = rememberStorage()
    // Just this one write fails, so 'fr' never reaches the file. After the power cut 'de' is the
    // newest value left anywhere.
    bridge.writePersistentData.mockResolvedValueOnce({ success: false })
    app.saveLanguage('fr')
    await afterTheDelay()
    expect(app.isDataFileBehind(ADA)).toBe(true)
    await startAfterPowerCut()
    expect(app.getLanguage()).toBe('de')
  })

  it.each([
    ['deleted', true],
    ['kept by a failing disk', false],
  ])('wiped data stays away, also when its file was %s', async (_how, isDeleted) => {
    const startAfterPowerCut = rememberStorage()
    app.addTranscriptionToHistory(entry(1))
    if (!isDeleted) bridge.deletePersistentData.mockResolvedValueOnce(false)
    const countInFile = Number(files.get(ADA)?.changeCount)
    // Clears the recorded calls but not the behaviour, so the first call below is the first write
    // after the wipe.
    bridge.writePersistentData.mockClear()
    await app.wipeLocalData()
    await startAfterPowerCut()
    expect([app.getSmartGlossary(), app.getLanguage(), app.getTranscriptionHistory()]).toEqual([[], 'auto', []])
    app.saveSmartGlossary(['new'])
    // Restarts before the delayed write. The wipe was already repeated at the previous start and
    // must not run again, or it would take the new list with it.
    await start()
    expect(app.getSmartGlossary()).toEqual(['new'])
    await afterTheDelay()
    // Otherwise the file would count as that of another computer, and stay.
    expect(bridge.writePersistentData.mock.calls[0]?.[2]).toBeGreaterThanOrEqual(countInFile)
  })

  it('the data of a deleted account stays away, and leaves no trace once Chromium has written that', async () => {
    const startAfterPowerCut = rememberStorage()
    app.setStorageNamespace(null)
    await app.resetLocalAccountData(ADA)
    await startAfterPowerCut()
    expect(app.getSmartGlossary()).toEqual([])
    // Stands for Chromium having written the removal at last. With nothing left to wipe,
    // repeatLostWipes() can drop its durable mark.
    page.localStorage.clear()
    app.repeatLostWipes()
    expect([...durableValues.keys()].join()).not.toContain(`${ADA}::wiped`)
  })
})

describe('a wipe', () => {
  it('is not followed by a write that was waiting', async () => {
    app.saveSmartGlossary(['Katrin'])
    // The wipe concerns ada alone, so the audio of bob's entry, 7, has to be passed on as one to
    // keep.
    page.localStorage.setItem('user-bob::transcription_history', JSON.stringify([{ ...entry(7), audioTimestamp: 7 }]))
    expect(await app.wipeLocalData()).toBe(true)
    await afterTheDelay()
    expect([files.has(ADA), app.getSmartGlossary()]).toEqual([false, []])
    expect(bridge.deletePersistentData).toHaveBeenCalledWith(ADA, [7])
  })

  it('works while the window storage is full', async () => {
    app.saveSmartGlossary(['Katrin'])
    const { setItem } = page.localStorage
    page.localStorage.setItem = (key, value) => {
      // The storage stays full until the glossary is gone, so the wipe must not depend on storing
      // anything before it has removed that.
      if (page.localStorage.getItem(`${ADA}::smart_glossary`)) throw new Error('quota')
      setItem(key, value)
    }
    expect([await app.wipeLocalData(), app.getSmartGlossary()]).toEqual([true, []])
  })

  it('of a deleted account leaves nothing, whatever is still running for it', async () => {
    app.addTranscriptionToHistory(entry(1))
    const release = holdNext(bridge.writePersistentData)
    void app.persistSnapshotNow()
    await settle()
    app.setStorageNamespace(null)
    await app.resetLocalAccountData(ADA)

    // Now the stragglers arrive: the answer to a write from before the reset, and a dictation that
    // names the deleted account. Neither may bring back a key, a file or a history.
    release()
    app.addTranscriptionToHistory(entry(2), ADA)
    await afterTheDelay()
    const keys = Array.from({ length: page.localStorage.length }, (_, index) => page.localStorage.key(index))
    expect([...keys, ...files.keys(), ...histories.keys()].join()).not.toContain(ADA)
  })
})
