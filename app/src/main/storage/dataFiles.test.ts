import * as fs from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { isLinux } from '../../../testing/platform'
import { createDataFiles } from './dataFiles'

const ADA = 'user-ada'
const KEYS = { desktop: 90, laptop: 165 }
type Computer = keyof typeof KEYS

let root: string
const folder = () => path.join(root, 'accounts', ADA)
const files = () => fs.readdirSync(folder()).sort()

/** A computer cannot decrypt what another one has encrypted. */
const encryptionOf = (computer: Computer) => {
  const scramble = (bytes: Buffer) => bytes.map((byte) => byte ^ KEYS[computer])
  return {
    isEncryptionAvailable: () => true,
    encryptString: (text: string) => Buffer.from(scramble(Buffer.from(text))),
    decryptString(bytes: Buffer) {
      const text = Buffer.from(scramble(bytes)).toString()
      if (!text.startsWith('{')) throw new Error('Error while decrypting the ciphertext.')
      return text
    },
  }
}

/** The application after a start on this computer. */
const startOn = (computer: Computer, id: string = computer) => createDataFiles(() => root, encryptionOf(computer), id)

/** What earlier versions wrote, whichever computer they ran on. */
function writeEarlierFile(computer: Computer, data: object) {
  fs.mkdirSync(folder(), { recursive: true })
  const content = JSON.stringify({ writtenBy: computer, ...data })
  fs.writeFileSync(path.join(folder(), 'app-data.json'), encryptionOf(computer).encryptString(content))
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
      dataFiles.writeData({ language: computer, changeCount: day }, ADA)
    }
  }
  expect(files()).toEqual(['app-data-desktop.json', 'app-data-laptop.json'])
})

it('takes over the file of an earlier version, and leaves that of another computer alone', () => {
  writeEarlierFile('desktop', { language: 'de', changeCount: 7 })
  expect(startOn('laptop').readData(ADA)).toEqual({})
  startOn('laptop').writeData({ language: 'fr' }, ADA)

  const dataFiles = startOn('desktop')
  expect(dataFiles.readData(ADA)).toEqual({ language: 'de', changeCount: 7 })
  dataFiles.writeData({ language: 'en' }, ADA)
  expect(files()).toEqual(['app-data-desktop.json', 'app-data-laptop.json'])
})

it('leaves no second file with old texts after the earliest versions, which named no computer', () => {
  writeEarlierFile('desktop', { language: 'de', writtenBy: undefined })
  expect(startOn('desktop').readData(ADA)).toEqual({ language: 'de' })
  expect(files()).toEqual(['app-data-desktop.json'])
})

it('finds the newest readable file of a computer that has lost its id, without its count', () => {
  startOn('desktop', 'first').writeData({ language: 'de', changeCount: 900 }, ADA)
  startOn('desktop', 'second').writeData({ language: 'fr', changeCount: 2 }, ADA)
  fs.utimesSync(path.join(folder(), 'app-data-first.json'), 1000, 1000)
  startOn('laptop').writeData({ language: 'en' }, ADA)
  expect(startOn('desktop', 'third').readData(ADA)).toEqual({ language: 'fr' })
})

it('keeps the newest three copies of damaged files, also after the clock was set back', () => {
  fs.mkdirSync(folder(), { recursive: true })
  for (let day = 10; day < 30; day++)
    fs.writeFileSync(path.join(folder(), `app-data.json.damaged-2026-12-${day}`), 'by an earlier version')
  vi.useFakeTimers({ toFake: ['Date'] })
  for (const [index, year] of [2027, 2028, 2029, 2030, 2020].entries()) {
    vi.setSystemTime(new Date(`${year}-01-01`))
    fs.writeFileSync(path.join(folder(), 'app-data-desktop.json'), `damaged ${index}`)
    const dataFiles = startOn('desktop')
    dataFiles.readData(ADA)
    dataFiles.writeData({}, ADA)
  }
  const copies = files().filter((name) => name.includes('.damaged-'))
  expect(copies.map((name) => name.slice(0, -17).replace(/-\d\dT.*/, ''))).toHaveLength(6)
  expect(copies.join()).toMatch(/desktop.json.damaged-2020.*2029.*2030.*damaged-2026-12-27.*28.*29/)
})

it('replaces a damaged file only once there is a copy', () => {
  fs.mkdirSync(folder(), { recursive: true })
  const file = path.join(folder(), 'app-data-desktop.json')
  fs.writeFileSync(file, 'damaged')
  vi.useFakeTimers({ toFake: ['Date'], now: Date.UTC(2027, 0) })
  const copy = `${file}.damaged-2027-01-01T00-00-00.000Z`
  const dataFiles = startOn('desktop')
  dataFiles.readData(ADA)
  fs.mkdirSync(copy)
  for (const _attempt of [1, 2]) expect(() => dataFiles.writeData({}, ADA)).toThrow()
  fs.rmdirSync(copy)
  dataFiles.writeData({}, ADA)
  expect(fs.readFileSync(copy, 'utf8')).toBe('damaged')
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
  dataFiles.writeData({ language: 'en' }, ADA)
  expect(files()).toEqual(['app-data-desktop.json', expect.stringContaining('.damaged-')])
})

it('removes what a killed process left of a write', () => {
  fs.mkdirSync(folder(), { recursive: true })
  fs.writeFileSync(path.join(folder(), 'app-data-desktop.json.999999999.tmp'), 'half')
  startOn('desktop').writeData({}, ADA)
  expect(files()).toEqual(['app-data-desktop.json'])
})

it('deletes an account’s data on this computer only', () => {
  for (const computer of ['desktop', 'laptop'] as const) startOn(computer).writeData({ language: computer }, ADA)
  startOn('desktop', 'former id').writeData({ language: 'de' }, ADA)
  startOn('desktop').deleteData(ADA)
  expect(files()).toEqual(['app-data-laptop.json'])
  startOn('laptop').deleteData(ADA)
  expect(fs.existsSync(folder())).toBe(false)
})

it('finds lost histories, and says until when an unreadable file may hold more', () => {
  startOn('desktop').writeData({ transcriptionHistory: [{ timestamp: 1 }] }, ADA)
  startOn('laptop').writeData({ transcriptionHistory: [{ timestamp: 2 }] }, ADA)
  const read = () => startOn('desktop').readHistories(() => true)
  expect(read()).toEqual({ entries: [{ timestamp: 1 }], unreadableUntil: 0 })
  writeEarlierFile('laptop', {})
  fs.utimesSync(path.join(folder(), 'app-data.json'), 1000, 1000)
  expect(read()).toEqual({ entries: [{ timestamp: 1 }], unreadableUntil: 1_000_000 })
})
