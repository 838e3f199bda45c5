/*
 * Makes the settings file unreadable, then readable, within one test. Settings fall back to
 * defaults, while histories report the failure, so that an unreadable file is not mistaken for an
 * empty history.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import { expect, it, onTestFinished, vi } from 'vitest'
import { app } from '../../testing/electron'
import { histories, settingsStore } from './settingsStore'

it('returns defaults while the file cannot be read, but fails to read a history', () => {
  vi.spyOn(console, 'error').mockReturnValue()
  const folder = mkdtempSync(path.join(os.tmpdir(), 'settings-'))
  onTestFinished(() => rmSync(folder, { recursive: true }))
  app.getPath.mockReturnValue(folder)
  const file = path.join(folder, 'settings.json')
  // Reading a folder as a file fails on every system, even for an administrator.
  mkdirSync(file)

  // The default is true and the file written later says false, so the last line proves that the
  // file is read again after a failure.
  expect(settingsStore.get('enableDoubleTapDictation')).toBe(true)
  expect(() => histories.readHistory('account')).toThrow()
  expect(histories.writeHistory('account', [])).toBe(false)

  rmSync(file, { recursive: true })
  writeFileSync(file, '{"enableDoubleTapDictation": false}')
  expect(settingsStore.get('enableDoubleTapDictation')).toBe(false)
})
