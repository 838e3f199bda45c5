/*
 * Plays several computers that share one documents folder, to check which file each one reads,
 * writes, copies and deletes. Each computer encrypts with its own key, and they use real files in
 * a temporary root that is new for each test. `startOn` stands for a launch: a new instance knows
 * nothing of the last write, the files marked as damaged or a renewed id. Tests that depend on
 * this memory therefore keep using one instance.
 */
import * as fs from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { isLinux } from '../../../testing/platform'
import { createDataFiles } from './dataFiles'

// `spy` keeps the real functions and records their calls, so the tests work on real files and can
// still ask which ones were opened.
vi.mock('node:fs', { spy: true })

const ADA = 'user-ada'
const KEYS = { desktop: 90, laptop: 165 }
type Computer = keyof typeof KEYS

let root: string
const folder = () => path.join(root, 'accounts', ADA)
const files = () => fs.readdirSync(folder()).sort()

/** A computer cannot decrypt what another one has encrypted. */
const encryptionOf = (computer: Computer) => {
  // XOR with the same key restores the text. With the other key each bit comes out inverted, as 90
  // ^ 165 is 255: the leading brace, 123, becomes 132.
  const scramble = (bytes: Buffer) => bytes.map((byte) => byte ^ KEYS[computer])
  return {
    isEncryptionAvailable: () => true,
    encryptString: (text: string) => Buffer.from(scramble(Buffer.from(text))),
    decryptString(bytes: Buffer) {
      const text = Buffer.from(scramble(bytes)).toString()
      // XOR itself cannot fail, so a text without the leading brace of a JSON object counts as
      // encrypted with another key, or not at all.
      if (!text.startsWith('{')) throw new Error('Error while decrypting the ciphertext.')
      return text
    },
  }
}

/** The application after a start on this computer. */
const startOn = (computer: Computer, id: string = computer) =>
  createDataFiles(
    () => root,
    encryptionOf(computer),
    id,
    () => `${id}-renewed`,
  )

function put(name: string, content: string | Buffer) {
  fs.mkdirSync(folder(), { recursive: true })
  fs.writeFileSync(path.join(folder(), name), content)
}

beforeEach(() => {
  for (const method of ['warn', 'error'] as const) vi.spyOn(console, method).mockReturnValue()
  root = fs.mkdtempSync(path.join(os.tmpdir(), 'data-files-'))
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
  fs.rmSync(root, { recursive: true })
})

it('keeps the data of each of two computers that take turns, without ever piling up copies', () => {
  for (let day = 1; day <= 10; day++) {
    for (const computer of ['desktop', 'laptop'] as const) {
      const dataFiles = startOn(computer)
      expect(dataFiles.readData(ADA)).toEqual(day === 1 ? {} : { language: computer, changeCount: day - 1 })
      dataFiles.writeData({ language: computer, changeCount: day }, ADA, day - 1)
    }
  }
  // The laptop marks `app-data.json` as damaged, but a copy is made only of a file about to be
  // replaced, and the laptop writes beside that one.
  expect(files()).toEqual(['app-data-laptop.json', 'app-data.json'])
})

it('leaves the file alone that another computer puts in place of its own while it runs', () => {
  const [desktop, laptop] = [startOn('desktop'), startOn('laptop')]
  desktop.writeData({ language: 'de' }, ADA)
  // Neither had seen the other's file yet, and the sync service has kept this one.
  fs.rmSync(folder(), { recursive: true })
  laptop.writeData({ language: 'fr' }, ADA)
  // The first write sees that `app-data.json` is no longer as it left it, cannot decrypt it and
  // moves to `app-data-desktop.json`; the second finds that file and stays there.
  for (const language of ['it', 'es']) desktop.writeData({ language }, ADA)
  expect([desktop.readData(ADA), laptop.readData(ADA)]).toEqual([{ language: 'es' }, { language: 'fr' }])
  expect(files()).toEqual(['app-data-desktop.json', 'app-data.json'])
})

it('writes beside a file that iCloud has not downloaded yet, and stays there when that one is deleted', () => {
  put('.app-data.json.icloud', 'placeholder')
  // The placeholder is listed as `app-data.json`, so the name counts as taken although opening it
  // fails.
  startOn('desktop').writeData({}, ADA)
  expect(files()).toEqual(['.app-data.json.icloud', 'app-data-desktop.json'])
  fs.rmSync(path.join(folder(), '.app-data.json.icloud'))
  startOn('desktop').writeData({}, ADA)
  expect(files()).toEqual(['app-data-desktop.json'])
})

it('writes without opening another computer’s file once it has its own, as OneDrive may have to download that first', () => {
  startOn('laptop').writeData({}, ADA)
  startOn('desktop').writeData({}, ADA)
  vi.mocked(fs.readFileSync).mockClear()
  startOn('desktop').writeData({}, ADA)
  const opened = vi.mocked(fs.readFileSync).mock.calls.map(([file]) => path.basename(String(file)))
  expect(opened).toEqual(['app-data-desktop.json'])
})

it('finds its file again after a sync service has renamed it in favour of another computer’s', () => {
  startOn('desktop').writeData({ language: 'de', changeCount: 5 }, ADA)
  fs.renameSync(path.join(folder(), 'app-data.json'), path.join(folder(), 'app-data-DESKTOP-1.json'))
  startOn('laptop').writeData({}, ADA)
  expect(startOn('desktop').readData(ADA)).toEqual({ language: 'de', changeCount: 5 })
})

it('keeps apart a computer and its copy, which has the same id and key', () => {
  startOn('desktop', 'both').writeData({ language: 'de', changeCount: 5 }, ADA, 4)
  const [original, copy] = [startOn('desktop', 'both'), startOn('desktop', 'both')]
  original.writeData({ language: 'fr', changeCount: 7 }, ADA, 5)
  // The file now has count 7, above the 5 that the copy knows, so the copy takes a new id and a
  // file of its own. The original's next write finds the file as it left it and does not compare
  // counts.
  copy.writeData({ language: 'it', changeCount: 8 }, ADA, 5)
  original.writeData({ language: 'es', changeCount: 9 }, ADA, 7)
  expect(files()).toEqual(['app-data-both-renewed.json', 'app-data.json'])
  expect(startOn('desktop', 'both').readData(ADA)).toEqual({ language: 'es', changeCount: 9 })
  expect(startOn('desktop', 'both-renewed').readData(ADA)).toEqual({ language: 'it', changeCount: 8 })
})

it('finds the newest readable file of a computer that has lost its id, without its count', () => {
  startOn('desktop', 'first').writeData({ language: 'de', changeCount: 900 }, ADA)
  startOn('desktop', 'second').writeData({ language: 'fr', changeCount: 2 }, ADA)
  // The modification time decides, not the count of 900. The laptop's file is newer still, but
  // cannot be decrypted here.
  fs.utimesSync(path.join(folder(), 'app-data.json'), 1000, 1000)
  startOn('laptop').writeData({ language: 'en' }, ADA)
  expect(startOn('desktop', 'third').readData(ADA)).toEqual({ language: 'fr' })
})

it('keeps the newest three copies of damaged files, also after the clock was set back', () => {
  for (let day = 10; day < 30; day++) put(`app-data.json.damaged-2026-12-${day}`, 'by an earlier version')
  vi.useFakeTimers({ toFake: ['Date'] })
  for (const [index, year] of [2027, 2028, 2029, 2030, 2020].entries()) {
    // Copies sort by the date in their names, so the one from 2020 comes first. Older copies are
    // cut down to two before it is made; otherwise it would be removed at once.
    vi.setSystemTime(new Date(`${year}-01-01`))
    put('app-data.json', JSON.stringify({ prompts: index }))
    const dataFiles = startOn('desktop')
    dataFiles.readData(ADA)
    dataFiles.writeData({}, ADA)
  }
  const years = files().flatMap((name) => /damaged-(\d{4})/.exec(name)?.[1] ?? [])
  expect(years).toEqual(['2020', '2029', '2030'])
})

it('replaces a damaged file only once there is a copy', () => {
  const damaged = '{"prompts":"damaged"}'
  put('app-data.json', damaged)
  vi.useFakeTimers({ toFake: ['Date'], now: Date.UTC(2027, 0) })
  const copy = path.join(folder(), 'app-data.json.damaged-2027-01-01T00-00-00.000Z')
  const dataFiles = startOn('desktop')
  dataFiles.readData(ADA)
  // A folder under the copy's name makes copying fail. The damage mark has to outlast the failure,
  // or the second attempt would overwrite the only original.
  fs.mkdirSync(copy)
  for (const _attempt of [1, 2]) expect(() => dataFiles.writeData({}, ADA)).toThrow()
  fs.rmdirSync(copy)
  dataFiles.writeData({}, ADA)
  expect(fs.readFileSync(copy, 'utf8')).toBe(damaged)
})

it.runIf(isLinux)('keeps a copy of a file that could not be looked for at the start, as in an offline folder', () => {
  startOn('desktop').writeData({ language: 'de' }, ADA)
  fs.renameSync(folder(), `${folder()}-offline`)
  // Neither it nor anything in it can be opened.
  fs.symlinkSync(folder(), folder())
  const dataFiles = startOn('desktop')
  expect(() => dataFiles.readData(ADA)).toThrow()
  expect(() => dataFiles.writeData({ language: 'en' }, ADA)).toThrow()
  fs.unlinkSync(folder())
  fs.renameSync(`${folder()}-offline`, folder())
  // The same instance still has the file marked from the failed read, so it makes a copy first,
  // although it can read the file by now.
  dataFiles.writeData({ language: 'en' }, ADA)
  expect(files()).toEqual(['app-data.json', expect.stringContaining('.damaged-')])
})

it('removes what a killed process left of a write', () => {
  put('app-data.json.999999999.tmp', 'half')
  startOn('desktop').writeData({}, ADA)
  expect(files()).toEqual(['app-data.json'])
})

it('deletes an account’s data on this computer only', () => {
  for (const computer of ['desktop', 'laptop'] as const) startOn(computer).writeData({ language: computer }, ADA)
  startOn('desktop', 'former id').writeData({ language: 'de' }, ADA)
  startOn('laptop').deleteData(ADA)
  expect(files()).toEqual(['app-data-former id.json', 'app-data.json'])
  startOn('laptop').writeData({ language: 'fr' }, ADA)
  // The desktop's key also opens the file written under the former id, so that one goes too.
  startOn('desktop').deleteData(ADA)
  expect(files()).toEqual(['app-data-laptop.json'])
  startOn('laptop').deleteData(ADA)
  expect(fs.existsSync(folder())).toBe(false)
})

it('reports a file that a deletion leaves because it cannot be opened', () => {
  startOn('desktop').writeData({}, ADA)
  put('app-data-desktop.json', '{}')
  fs.rmSync(path.join(folder(), 'app-data.json'))
  put('.app-data.json.icloud', 'placeholder')
  // The error comes after the deletion: `app-data-desktop.json` is gone, and only the placeholder
  // is left.
  expect(() => startOn('desktop').deleteData(ADA)).toThrow()
  expect(files()).toEqual(['.app-data.json.icloud'])
})

it('finds lost histories, and says until when an unreadable file may hold more', () => {
  startOn('laptop').writeData({ transcriptionHistory: [{ timestamp: 2 }] }, ADA)
  fs.utimesSync(path.join(folder(), 'app-data.json'), 1000, 1000)
  const read = () => startOn('desktop').readHistories(() => true)
  // 1000 seconds are 1,000,000 ms. The unreadable file has the common name, so it could be this
  // computer's.
  expect(read()).toEqual({ entries: [], unreadableUntil: 1_000_000 })
  // Once there is a readable file of its own, the unreadable one must belong to another computer
  // and no longer counts.
  startOn('desktop').writeData({ transcriptionHistory: [{ timestamp: 1 }] }, ADA)
  expect(read()).toEqual({ entries: [{ timestamp: 1 }], unreadableUntil: 0 })
})
