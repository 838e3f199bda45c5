/*
 * Drives the history page in a browser against a simulated main process and servers, and checks
 * what the user sees, where the focus lands and what gets stored. Tests build entries one second
 * apart and seed them through open, while recordings are put into the main process by timestamp.
 * Deletion tests pause the page's clock to step through the undo period. The last two tests share
 * one set of unusual entries, for labels and for layout.
 */
import { readFileSync } from 'node:fs'
import { readFile } from 'node:fs/promises'
import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { SPEECH } from '../../../../../journeys/desk/speech'
import { LOOKS, pageTest, screenshot } from '../../../../testing/pages'
import type { MainProcess } from '../../../../testing/pages/mainProcess'
import { deleteRow, pauseClock, UNDO_TOAST_MS } from '../../../../testing/pages/undo'
import type { HistoryEntry } from '../../../shared/historyEntry'

/**
 * Months count from zero in Date.UTC, so this is 4 March 2026, 16:30 UTC. Entry 11 is eleven
 * seconds later, at 4:30:11 PM.
 */
const START = Date.UTC(2026, 2, 4, 16, 30)
/**
 * The number sets both timestamp and text, so a higher number is a newer entry and appears higher
 * in the list. Later fields override the defaults, including with undefined.
 */
const entry = (number: number, fields: Partial<HistoryEntry> = {}): HistoryEntry => ({
  timestamp: START + number * 1000,
  text: `Text ${number}.`,
  status: 'completed',
  serviceMode: 'cloud',
  ...fields,
})
const entries = (count: number) => Array.from({ length: count }, (_, index) => entry(index))

/**
 * Matches the whole name, so "Regenerate" does not also find "Regenerate transcript".
 */
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
const rows = (page: Page) => page.getByRole('main').getByRole('listitem')
/**
 * Finds a button within the rows that contain the given text; the text must single out one row
 * where several have the same button.
 */
const action = (page: Page, text: string, name: string) =>
  rows(page).filter({ hasText: text }).getByRole('button', { name })
/**
 * Gathers the texts from every stored history and sorts them, so tests can compare the contents
 * without depending on the stored order.
 */
const stored = (main: MainProcess) =>
  [...main.histories.values()]
    .flat()
    .map(({ text }) => text)
    .sort()
/**
 * Prefers the aria-label, which is what names a row's checkbox, and falls back to the text content
 * for ordinary buttons and the page title.
 */
const focused = (page: Page) =>
  page.evaluate(() => document.activeElement?.ariaLabel ?? document.activeElement?.textContent)

async function downloadFrom(page: Page, click: () => Promise<void>) {
  // The wait starts before the click; the other way round, a quick download could fire its event
  // before anyone listens.
  const [download] = await Promise.all([page.waitForEvent('download'), click()])
  return { name: download.suggestedFilename(), content: await readFile(await download.path()) }
}

/** A minute of 8-bit sound at 8 kHz, as a WAV file. */
function recording(): Buffer {
  // 44 bytes of header and 60 × 8000 samples of one byte each. The fill value 128 is the midpoint
  // of unsigned 8-bit sound, hence silence.
  const file = Buffer.alloc(44 + 480_000, 128)
  file.write('RIFF....WAVEfmt \x10\0\0\0\x01\0\x01\0\x40\x1f\0\0\x40\x1f\0\0\x01\0\x08\0data', 'latin1')
  // The two sizes overwrite what the header text leaves open. The RIFF size excludes its own first
  // 8 bytes, giving 480,036, and the data size excludes the whole header, giving 480,000.
  file.writeUInt32LE(file.length - 8, 4)
  file.writeUInt32LE(file.length - 44, 40)
  return file
}

pageTest('Ctrl+A marks the transcripts, but not the interface', async ({ open }) => {
  const page = await open('/history', { history: entries(2) })
  await expect.poll(() => rows(page).count()).toBe(2)
  await page.keyboard.press('Control+a')
  // Any run of line breaks counts as one separator, so only the selected texts are compared.
  // Dates, sources and button labels would show up here as extra items.
  expect((await page.evaluate(() => String(getSelection()))).split(/\n+/)).toEqual(['Text 1.', 'Text 0.'])
})

pageTest('ten entries show at a time, and "Select all" exports those beyond them too', async ({ open }) => {
  // Has no text, only a prompt, so the export must fall back to the prompt to produce "Text 0." in
  // the last block.
  const unanswered = entry(0, { text: '', contextAction: { prompt: 'Text 0.' } })
  const page = await open('/history', { history: [unanswered, ...entries(12).slice(1)] })
  await expect.poll(() => rows(page).count()).toBe(10)
  await button(page, 'Select all').click()
  await page.getByText('12 selected').waitFor()

  const { name, content } = await downloadFrom(page, () => button(page, 'Export selected').click())
  expect(name).toBe('transcription_history.txt')
  const blocks = content.toString().split('\n\n')
  expect(blocks).toHaveLength(12)
  // The time is matched with \s because the space before PM may be a special one, depending on the
  // locale data.
  expect(blocks[0]).toMatch(/^3\/4\/2026, 4:30:11\sPM\nText 11\.\n---$/)
  expect(blocks[11]).toMatch(/Text 0\.\n---$/)
  // The export button disappears with the selection, so the focus must have moved to a button that
  // stays.
  expect(await focused(page)).toBe('Select all')

  await button(page, 'Load more history').press('Enter')
  // Twelve entries with ten shown leave two, so the button goes as well. The focus lands on the
  // eleventh row, which is entry 1 because the newest, entry 11, comes first.
  expect(await rows(page).count()).toBe(12)
  expect(await button(page, 'Load more history').count()).toBe(0)
  expect(await focused(page)).toMatch(/^Select entry from .*4:30:01/)
})

pageTest('a deletion can be undone until its time-out or until the page is left', async ({ open, main }) => {
  const page = await open('/history', { history: entries(3) })
  await rows(page).first().waitFor()
  // From here the time-out of a deletion passes only when the test moves the clock.
  await pauseClock(page)
  await deleteRow(action(page, 'Text 0.', 'Delete entry'))
  // The pressed button leaves with its row, so the focus goes to the page title.
  expect(await focused(page)).toBe('Transcription History')
  expect(await rows(page).count()).toBe(2)
  // The first key press moves the focus to the toasts.
  for (const key of ['Alt+KeyT', 'Tab', 'Tab', 'Enter']) await page.keyboard.press(key)
  await expect.poll(() => rows(page).count()).toBe(3)
  // Longer than a deletion is ever held.
  await page.clock.fastForward(61_000)
  // An undone deletion must write nothing at all, even after its time is up.
  expect(main.received('change-transcription-history')).toEqual([])

  await deleteRow(action(page, 'Text 0.', 'Delete entry'))
  // Stops 100 ms short of the time-out, when the row is hidden but all three entries are still
  // stored. The next step goes 100 ms past it.
  await page.clock.runFor(UNDO_TOAST_MS - 100)
  expect(stored(main)).toHaveLength(3)
  await page.clock.runFor(200)
  await expect.poll(() => stored(main)).toEqual(['Text 1.', 'Text 2.'])

  // The clock does not move here, so it is leaving the page that commits this deletion.
  await deleteRow(action(page, 'Text 1.', 'Delete entry'))
  await button(page, 'Back to Home').press('Enter')
  await expect.poll(() => stored(main)).toEqual(['Text 2.'])
  // One write for the time-out and one for leaving the page; the undone deletion adds none.
  expect(main.received('change-transcription-history')).toHaveLength(2)
})

pageTest('signing out commits a pending deletion', async ({ open, main, account }) => {
  const page = await open('/history', { history: entries(2) })
  await button(page, 'Logout').waitFor()
  await rows(page).first().waitFor()
  await pauseClock(page)
  await deleteRow(action(page, 'Text 0.', 'Delete entry'))
  await button(page, 'Logout').press('Enter')
  // The remaining entry must be in the history of the account that has just signed out. Matching
  // against an array also checks its length, so exactly one entry may be left.
  await expect.poll(() => main.histories.get(`user-${account.id}`)).toMatchObject([{ text: 'Text 1.' }])
})

pageTest('the selection is deleted in one write and the rest cleared, by keyboard alone', async ({ open, main }) => {
  const page = await open('/history', { mode: 'bring-your-key', history: entries(30) })
  await button(page, 'Select all').press('Enter')
  // Unticks the newest entry, Text 29, which leaves 29 of 30 selected, including those beyond the
  // ten visible rows.
  await rows(page).first().getByRole('checkbox').press('Space')
  await button(page, 'Delete selected').press('Enter')
  await page.getByText('29 transcriptions are removed').waitFor()
  // Escape closes the dialog without deleting, and the focus must return to the button that opened
  // it.
  await page.keyboard.press('Escape')
  await expect.poll(() => focused(page)).toBe('Delete selected')

  // The first Enter opens the dialog again, Tab moves to the confirming button, and the last Enter
  // presses it.
  for (const key of ['Enter', 'Tab', 'Enter']) await page.keyboard.press(key)
  await expect.poll(() => stored(main)).toEqual(['Text 29.'])
  // All 29 deletions must arrive as one change, not one per entry.
  expect(main.received('change-transcription-history')).toHaveLength(1)
  await expect.poll(() => focused(page)).toBe('Transcription History')

  await button(page, 'Clear history').press('Enter')
  await page.getByText('the figures on Home start again from zero').waitFor()
  // The first press opened the dialog; this one presses the dialog's own button of the same name.
  await button(page, 'Clear history').press('Enter')
  await page.getByText('No history yet.').waitFor()
  expect(stored(main)).toEqual([])
})

pageTest('after an export, a click where "Delete selected" was does not hit "Clear history"', async ({ open }) => {
  const page = await open('/history', { history: entries(2) })
  // toJSON turns the rectangle into a plain object, which can be passed from the page to the test.
  const edges = (name: string) => button(page, name).evaluate((element) => element.getBoundingClientRect().toJSON())
  await button(page, 'Select all').click()
  // Must be measured before the export, which empties the selection and so removes the button.
  const deleteSelected = await edges('Delete selected')
  await downloadFrom(page, () => button(page, 'Export selected').click())
  expect(deleteSelected.right).toBeLessThan((await edges('Clear history')).left)
})

pageTest('one recording plays at a time, and is downloaded under its local date', async ({ open, main }) => {
  // Both entries point to the same recording, so the playing state has to follow the entry and not
  // the audio.
  const history = [entry(0, { audioTimestamp: 7 }), entry(1, { audioTimestamp: 7 })]
  main.recordings.set(7, recording())
  const page = await open('/history', { history, timeZone: 'Asia/Singapore' })
  for (const text of ['Text 0.', 'Text 1.']) {
    await action(page, text, 'Play audio').click()
    await action(page, text, 'Stop audio').waitFor()
    expect(await focused(page)).toBe('Stop audio')
  }
  // The click requires exactly one match, so it would fail if the first entry were still marked as
  // playing.
  await button(page, 'Stop audio').click()
  expect(await button(page, 'Play audio').count()).toBe(2)

  const { name, content } = await downloadFrom(page, () => action(page, 'Text 0.', 'Download audio').click())
  // 16:30 UTC on 4 March is 00:30 on 5 March in Singapore, so a name built from UTC would carry
  // the wrong day.
  expect(name).toBe('vudedir-audio-2026-03-05-00-30-00.webm')
  expect(content.equals(recording())).toBe(true)
})

pageTest('a deleted recording is reported, and its transcription no longer offered', async ({ open, main }) => {
  main.recordings.set(7, recording())
  const cancelled = entry(3, { text: '', audioTimestamp: 6, status: 'cancelled' })
  // Only recording 7 exists. Entries 0 and 3 have lost theirs, and entry 2 never had one, so it
  // must not be counted among the two messages below.
  const history = [entry(0, { audioTimestamp: 5 }), entry(1, { audioTimestamp: 7 }), entry(2), cancelled]
  const page = await open('/history', { history })
  await rows(page).filter({ hasText: 'Text 0.' }).getByText('The recording is no longer available.').waitFor()
  expect(await page.getByText('no longer available').count()).toBe(2)
  // The cancelled entry would normally suggest transcribing it, which is impossible without the
  // recording.
  expect(await page.getByText('to transcribe it').count()).toBe(0)
  for (const name of ['Play audio', 'Download audio', 'Regenerate transcript'])
    expect([await action(page, 'Text 0.', name).isEnabled(), await action(page, 'Text 1.', name).isEnabled()]).toEqual([
      false,
      true,
    ])
})

pageTest('a recording that is gone or damaged gives a message and leaves the page usable', async ({ open, main }) => {
  main.recordings.set(7, recording())
  const page = await open('/history', { history: [entry(0, { audioTimestamp: 7 })] })
  // The page must find the recording before it is removed. Otherwise the buttons would be disabled
  // and the failure on click could not be reached.
  await button(page, 'Play audio').waitFor()
  main.recordings.delete(7)
  await button(page, 'Play audio').click()
  await page.getByText('Failed to load audio for playback.').waitFor()
  await button(page, 'Download audio').click()
  await page.getByText('Failed to load audio for download.').waitFor()
  await button(page, 'Regenerate transcript').press('Enter')
  await button(page, 'Regenerate').press('Enter')
  await page.getByText('Unable to load audio for regeneration.').waitFor()
  await expect.poll(() => focused(page)).toBe('Regenerate transcript')

  // These bytes load but are not playable sound, which gives a different message from a missing
  // recording.
  main.recordings.set(7, new Uint8Array(100))
  await button(page, 'Play audio').click()
  await page.getByText('Unable to play audio.').waitFor()
})

/**
 * 84 characters with the closing space, so nine repeats make 756, well over the 400 at which a
 * file's text folds.
 */
const LONG = 'The quarterly report shows that the team has met nearly all of its goals this year. '
/**
 * Builds new entries on each call, so the pending one carries the current time. The set covers a
 * long file name and text, a conversation, an unbroken run of 300 letters, three entries without
 * text, and a text with a blank line.
 */
const unusual = (): HistoryEntry[] => [
  entry(1, {
    kind: 'file',
    text: LONG.repeat(9),
    file: { name: `${'Board meeting '.repeat(9)}.mp3`, provider: 'byok', durationSeconds: 1830 },
    serviceMode: undefined,
  }),
  entry(2, {
    kind: 'context_action',
    audioTimestamp: 2,
    contextConversation: {
      sessionId: null,
      turns: [
        { question: 'Make this shorter', selection: LONG.repeat(5), answer: 'Goals nearly met.' },
        { question: 'And friendlier', answer: 'Great news: we met nearly all our goals!' },
      ],
    },
  }),
  entry(3, { text: `${'x'.repeat(300)} ${LONG.repeat(200)}`, serviceMode: 'local' }),
  entry(4, { text: '', status: 'cancelled', audioTimestamp: 4 }),
  entry(5, { text: '', status: 'failed', audioTimestamp: 5, serviceMode: undefined, syncOrigin: 'ios' }),
  entry(6, { text: '', status: 'pending', updatedAt: Date.now(), audioTimestamp: 6 }),
  entry(7, { text: 'Hi Sam,\n\nthanks for the notes. I will send the draft on Friday.', audioTimestamp: 7 }),
]

pageTest('unfinished, long, file and Ask entries are labelled', async ({ open, main, servers }) => {
  for (const timestamp of [2, 4, 5, 6]) main.recordings.set(timestamp, recording())
  main.recordings.set(7, readFileSync(SPEECH.selfish.file))
  // The server stalls after one byte, so the transcription stays in progress until the test
  // cancels it.
  servers.steering.tell({ path: '/cloud/transcribe', stallsAfterBytes: 1, answer: { body: { text: 'Never.' } } })
  const page = await open('/history', { history: unusual(), size: { width: 1024, height: 1300 } })
  await rows(page).first().waitFor()
  await main.send('regenerate-latest-transcript')
  await page.getByText('Processing…').waitFor()
  await screenshot(page, 'history-entries')
  // Newest first, from entry 7 down to entry 1. Entry 6 was stored as pending but is expected to
  // read as failed.
  const [running, interrupted, failed, cancelled, long, ask, file] = await rows(page).allTextContents()
  expect(running).toMatch(/Hi Sam.*Processing…/s)
  expect(interrupted).toContain('Transcription failed')
  // The dash is the placeholder for an entry without text; the cancelled entry below has none
  // between its source and its note.
  expect(failed).toMatch(/Synced from another device—Transcription failed/)
  expect(cancelled).toMatch(/CloudCancelled before transcription/)
  expect(long).toMatch(/On this device.*Show full text$/)
  expect(ask).toMatch(/Ask · 2 questionsMake this shorterGreat news.*Question audio saved/)
  expect(file).toMatch(/Personal API keyFile · Board meeting.*· 31 min/)
  expect(await action(page, 'File ·', 'Regenerate transcript').isDisabled()).toBe(true)
  await button(page, 'Show conversation').click()
  // This is the first turn's answer, which the folded summary leaves out, so finding it proves
  // that the conversation is open.
  await page.getByText('Goals nearly met.').waitFor()

  await button(page, 'Cancel processing').click()
  await page.getByText('Processing cancelled').waitFor()
  await page.getByText('Processing…').waitFor({ state: 'hidden' })
})

pageTest.for(LOOKS)('nothing is wider than the window: $theme, $language', async (look, { open, main }) => {
  main.recordings.set(8, recording())
  const unpaid = entry(8, { text: '', status: 'failed', error: 'noOpenAiCredit', audioTimestamp: 8 })
  const page = await open('/history', { ...look, history: [...unusual(), unpaid] })
  // A ticked row brings up the selection buttons, so the screenshot includes them too.
  await rows(page).first().getByRole('checkbox').click()
  await screenshot(page, 'history')
  // Measures the list itself, because the card around it clips what sticks out and would hide a
  // row that is too wide.
  expect(await page.locator('main ul').evaluate((list) => list.scrollWidth - list.clientWidth)).toBe(0)
})
