import { join } from 'node:path'
import { openDesk } from '../../journeys/desk'
import { SPEECH } from '../../journeys/desk/speech'
import { nextRecording, startWriting } from '../../journeys/desk/writer'
import { startServers } from '../../servers/start'
import { againstLimit } from './limit'
import { reloadWithHistory } from './longHistory'
import { median } from './median'
import { timeOfNextPaste } from './nextPaste'

const ROUNDS = 3
const RUNS = 3
/** A year at 100 dictations a day. */
const YEAR = 36_500
const LIMIT = 1.2

/**
 * The time from the dictation key to the start of the recording, pressed as soon as the previous text has appeared. Words spoken
 * before that are lost.
 */
export async function measureNextDictation(built: string) {
  const servers = await startServers({ pagesFolder: join(built, 'app/build/pages') })
  const desk = await openDesk()
  // Recognising the speech would only add to the load of the machine.
  servers.steering.tell({ path: '/speech', socket: { hears: 'He was made amiable himself.' } })
  const writer = await startWriting(desk, servers, built)
  const times = new Map([100, YEAR].map((count) => [count, [] as number[]]))
  for (let round = 0; round < ROUNDS; round++) {
    for (const [count, measured] of times) {
      await reloadWithHistory(writer.page, count)
      for (let run = 0; run < RUNS; run++) measured.push(await timeOfNextStart())
    }
  }

  async function timeOfNextStart() {
    await writer.startDictation()
    await desk.microphone.hear(SPEECH.amiable.file)
    const paste = timeOfNextPaste(writer.letter.page)
    await writer.pressDictationKey()
    await paste
    const recording = nextRecording(writer.page)
    const pressedAt = Date.now()
    await writer.pressDictationKey()
    await recording
    const took = Date.now() - pressedAt
    await desk.press('ctrl+alt+space')
    return took
  }

  await desk.close()
  await servers.stop()

  const [few = 0, many = 0] = [...times.values()].map(median)
  return `Key to recording right after a paste, with ${YEAR} history entries: ${(many / few).toFixed(2)} times as long as with 100 (${Math.round(many)} ms, ${Math.round(few)} ms), ${againstLimit(many / few, LIMIT)}`
}
