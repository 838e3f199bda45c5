/** What must hold while the day goes on. Each check throws when it does not. */
import assert from 'node:assert/strict'
import { historyToEntries } from '../../app/src/services/sync/desktopCanonical'
import { until } from '../../journeys/desk/until'
import type { Writer } from '../../journeys/desk/writer'
import type { Servers } from '../../servers/start'
import type { Outcome } from './turns'

const readEntries = ({ page }: Writer) =>
  page.evaluate(() => window.desktopAPI.getTranscriptionHistory(localStorage.getItem('vudedir-active-namespace') ?? ''))

/** Every dictation so far has its entry in the history, and the letter holds exactly those that were to be pasted. */
export const waitForOutcomes = (writer: Writer, outcomes: Outcome[]) =>
  until('the history and the letter', async () => {
    const dictations = (await readEntries(writer)).filter(({ kind }) => !kind)
    assert.deepEqual(
      dictations.map(({ text, status }) => ({ hasText: text !== '', isPending: status === 'pending' })),
      outcomes.map((outcome) => ({ hasText: outcome !== 'not transcribed', isPending: false })),
    )
    const pasted = dictations.filter((_, index) => outcomes[index] === 'pasted').map(({ text }) => text)
    assert.equal((await writer.letter.text()).trim(), pasted.join(' '))
    return true
  })

/** The 60 newest recordings are kept, and older ones that are still to be transcribed. */
export async function checkRecordings(writer: Writer) {
  const spoken = (await writer.history()).filter(({ kind }) => kind !== 'file')
  const hasAudio = spoken.map((entry) => entry.hasAudio)
  assert.deepEqual(
    hasAudio,
    spoken.map(({ status }, index) => status === 'failed' || index >= spoken.length - 60),
    'The history has the recordings of other dictations than it should.',
  )
}

/** The backend has one record for each entry that may leave the device. */
export const waitForSync = (writer: Writer, { backend }: Servers) =>
  until('sync', async () => {
    const { rows } = await backend.database.query(`select from sync_records where category = 'history' and not deleted`)
    assert.equal(rows.length, historyToEntries(await readEntries(writer)).size)
    return rows.length > 0
  })
