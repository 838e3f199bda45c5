/*
 * Checks that a borrowed clipboard comes back as it was, and that text passing through it carries
 * privacy marks. A round trip fills `clipboardContents` directly, takes a snapshot, overwrites the
 * clipboard, restores, and compares the map. An injected read fault and a rejected write cover the
 * failure paths.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { runOn } from '../../../testing/platform'
import { clipboard, clipboardContents, clipboardFaults } from '../../../testing/testClipboard'
import { captureClipboardSnapshot, restoreClipboardSnapshot, writeToClipboardWithRetry } from './clipboardContent'

beforeEach(() => {
  for (const level of ['log', 'warn'] as const) vi.spyOn(console, level).mockReturnValue()
})

// A row without a third element expects its input back unchanged. Empty plain text survives
// because the snapshot skips the emptiness check for that type alone, while empty HTML is dropped.
test.each([
  ['nothing', {}],
  ['an empty text', { 'text/plain': '' }],
  ['an image alone', { 'image/png': 'a picture' }],
  ['every kind at once', { 'text/plain': 'a', 'text/html': '<i>a</i>', 'text/rtf': '{a}', 'image/png': 'a picture' }],
  ['copied files', { 'text/uri-list': 'file:///a\r\nfile:///b' }],
  ['nothing for an unsupported format', { 'application/x-drawing': 'a' }, {}],
  ['no macOS search text', { 'text/plain': 'a', 'electron application/findtext': 'b' }, { 'text/plain': 'a' }],
  ['no empty formats', { 'text/plain': 'a', 'text/html': '' }, { 'text/plain': 'a' }],
])('restores %s to the clipboard', async (_case, before: object, after: object = before) => {
  for (const [type, value] of Object.entries(before)) clipboardContents.set(type, value)
  const snapshot = await captureClipboardSnapshot()
  // Without this overwrite, a restore that did nothing would pass too. In the "nothing" row it is
  // what the restore has to clear.
  await clipboard.writeText('borrowed')
  await restoreClipboardSnapshot(snapshot)
  expect(Object.fromEntries(clipboardContents)).toEqual(after)
})

const raw = (name: string) => `electron application/osclipboard;format="${name}"`

test.each([
  [
    'win32',
    'ExcludeClipboardContentFromMonitorProcessing',
    ['CanIncludeInClipboardHistory', 'CanUploadToCloudClipboard'],
  ],
  ['darwin', 'org.nspasteboard.ConcealedType', ['org.nspasteboard.TransientType']],
] as const)('on %s a password keeps its mark, and passing text gets all marks', async (platform, mark, others) => {
  runOn(platform)
  clipboardContents.set('text/plain', 'secret').set(raw(mark), '')
  const snapshot = await captureClipboardSnapshot()
  expect(await writeToClipboardWithRetry('dictated')).toBe(true)
  // Array comparison makes the order count: the text first, then the marks.
  expect([...clipboardContents.keys()]).toEqual(['text/plain', raw(mark), ...others.map(raw)])
  await restoreClipboardSnapshot(snapshot)
  expect([...clipboardContents]).toEqual([
    ['text/plain', 'secret'],
    [raw(mark), '\0\0\0\0'],
  ])
})

test('inserts the text without marks if they cannot be written', async () => {
  runOn('win32')
  // Rejects only the write that carries the marks. The plain `writeText` fallback follows within
  // the same attempt, so verification still finds the text.
  vi.spyOn(clipboard, 'write').mockRejectedValueOnce(new Error('Unknown format'))
  expect(await writeToClipboardWithRetry('dictated')).toBe(true)
})

test('leaves the inserted text when the snapshot failed', async () => {
  clipboardFaults.read = new Error('In use')
  // The capture catches the read error and yields undefined, which makes the restore return before
  // it writes or clears anything.
  const snapshot = await captureClipboardSnapshot()
  delete clipboardFaults.read
  await clipboard.writeText('borrowed')
  await restoreClipboardSnapshot(snapshot)
  expect(await clipboard.readText()).toBe('borrowed')
})
