import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { createJsonStore, type JsonStore } from '../storage/jsonStore'
import { createAudioDucking } from './audioDucking'

/** A fake volume control whose calls complete asynchronously. */
function createOutput(volume: number) {
  const output = {
    volume,
    isStuck: false,
    getVolume: async () => {
      await pause()
      return output.volume
    },
    setVolume: async (percent: number) => {
      if (output.isStuck) throw new Error('No device')
      await pause()
      output.volume = percent
    },
  }
  return output
}
const pause = () => new Promise((resolve) => setTimeout(resolve, 100))

let note: JsonStore

beforeEach(() => {
  const folder = mkdtempSync(path.join(tmpdir(), 'volume-'))
  onTestFinished(() => rmSync(folder, { recursive: true }))
  note = createJsonStore(() => path.join(folder, 'volume.json'))
  vi.useFakeTimers()
  for (const level of ['log', 'info', 'warn', 'error'] as const) vi.spyOn(console, level).mockReturnValue()
})
afterEach(() => {
  vi.useRealTimers()
})

it.each([
  ['lowers a high volume', 60, 10],
  ['never raises a low volume', 5, 5],
])('%s, ignores a second request, and restores the volume', async (_case, volume, lowered) => {
  const output = createOutput(volume)
  const { setDucked, restore } = createAudioDucking(async () => output, note)
  void setDucked(true)
  void setDucked(true)
  await vi.runAllTimersAsync()
  expect(output.volume).toBe(lowered)
  void setDucked(false)
  void restore()
  await vi.runAllTimersAsync()
  expect([output.volume, restore()]).toEqual([volume, undefined])
})

it('does not lose the volume when a device fails, nor when a recording ends at once', async () => {
  const output = createOutput(60)
  const { setDucked } = createAudioDucking(async () => output, note)
  void setDucked(true)
  void setDucked(false)
  await vi.runAllTimersAsync()
  expect(output.volume).toBe(60)

  void setDucked(true)
  await vi.runAllTimersAsync()
  output.isStuck = true
  await expect(setDucked(false)).rejects.toThrow('No device')
  output.isStuck = false
  void setDucked(false)
  await vi.runAllTimersAsync()
  expect(output.volume).toBe(60)
})

it('reports a missing volume control', async () => {
  const { setDucked } = createAudioDucking(() => Promise.reject(new Error('Unsupported system')), note)
  await expect(setDucked(true)).rejects.toThrow('AUDIO_DUCKING_UNAVAILABLE')
})

it.each([
  ['restores the volume at the next start after a crash', 10, 60],
  ['but not if the user has changed it since', 30, 30],
])('%s', async (_case, found, expected) => {
  const output = createOutput(60)
  void createAudioDucking(async () => output, note).setDucked(true)
  await vi.runAllTimersAsync()
  output.volume = found
  const nextStart = () => createAudioDucking(async () => output, note).load()
  void nextStart()
  await vi.runAllTimersAsync()
  expect(output.volume).toBe(expected)

  output.volume = 10
  void nextStart()
  await vi.runAllTimersAsync()
  expect(output.volume).toBe(10)
})
