import { join } from 'node:path'
import type { Page } from 'playwright-core'
import { goTo, SYNC_SETTINGS, turnOnSyncInPage } from '../../app/testing/syncSection'
import { type Desk, openDesk } from '../../journeys/desk'
import { isDataFileWritten } from '../../journeys/desk/dataFile'
import { startWritingLocally, transcribeLecture, writeTones } from '../../journeys/desk/localMode'
import { SPEECH } from '../../journeys/desk/speech'
import { until } from '../../journeys/desk/until'
import { startWriting, type Writer } from '../../journeys/desk/writer'
import { startServers } from '../../servers/start'
import { againstLimit } from './limit'
import { reloadWithHistory } from './longHistory'
import { median } from './median'
import { timeOfNextPaste } from './nextPaste'

const RUNS = 5
/** Local mode has no limit: the speed of its models depends on the machine. */
const CLOUD_LIMIT = 1.1
const BESIDE_FILE_LIMIT = 1.5
const LOCAL_SPEECH = 'Hello world, we meet today.'

const TITLES = {
  cloud: 'Stop key to pasted text',
  everythingOn: 'Stop key to pasted text with 10,000 history entries, the data file and sync',
  local: 'Stop key to pasted text in Local mode',
}

/**
 * The time from the stop key to the text appearing in another window, relative to the unavoidable part: the audio tail,
 * the response of the speech service or worker, and the paste itself.
 */
export async function measureDictation(built: string, setup: keyof typeof TITLES) {
  const servers = await startServers({ pagesFolder: join(built, 'app/build/pages') })
  const desk = await openDesk()
  const isLocal = setup === 'local'
  const writer = isLocal
    ? await startWritingLocally(desk, servers, built)
    : await startWriting(desk, servers, built, setup === 'everythingOn' ? turnEverythingOn : undefined)
  const speech = isLocal ? writeTones(desk, LOCAL_SPEECH) : SPEECH.amiable.file
  const { total, unavoidable } = await timeDictations(desk, writer, speech)
  await desk.close()
  await servers.stop()

  const ratio = (total / unavoidable).toFixed(2)
  const limit = isLocal ? '' : `, ${againstLimit(total / unavoidable, CLOUD_LIMIT)}`
  return `${TITLES[setup]}: ${ratio} times the unavoidable part (${Math.round(total)} ms, ${Math.round(unavoidable)} ms)${limit}`
}

/** Local mode's time from the stop key to the pasted text while a long file is transcribed, relative to the time without. */
export async function measureDictationBesideFile(built: string) {
  const servers = await startServers({ pagesFolder: join(built, 'app/build/pages') })
  const desk = await openDesk()
  const writer = await startWritingLocally(desk, servers, built)
  const speech = writeTones(desk, LOCAL_SPEECH)
  const alone = await timeDictations(desk, writer, speech)

  const file = await transcribeLecture(desk, writer.page, 3600)
  const beside = await timeDictations(desk, writer, speech)
  if (!(await file.isRunning())) throw new Error('The file was finished too early.')
  await desk.close()
  await servers.stop()

  const ratio = beside.total / alone.total
  return (
    `Stop key to pasted text in Local mode while a file is transcribed: ${ratio.toFixed(2)} times the time without ` +
    `(${Math.round(beside.total)} ms, ${Math.round(alone.total)} ms), ${againstLimit(ratio, BESIDE_FILE_LIMIT)}`
  )
}

/** The medians of some dictations in a row. */
async function timeDictations(desk: Desk, writer: Writer, speech: string) {
  const times = { total: [] as number[], unavoidable: [] as number[] }
  const before = countReports(writer.vudedir.mainLog())
  for (let run = 0; run < RUNS; run++) {
    await writer.startDictation()
    await desk.microphone.hear(speech)
    const arrival = timeOfNextPaste(writer.letter.page)
    await writer.pressDictationKey()
    const arrivedAt = await arrival
    const figures = await until('the report of the dictation', () => readReport(writer.vudedir.mainLog(), before + run))
    const { stopTapAt, captureTailMs, sttFinalizationMs, pasteCommandMs } = figures
    times.total.push(arrivedAt - stopTapAt)
    times.unavoidable.push(captureTailMs + sttFinalizationMs + pasteCommandMs)
  }
  return { total: median(times.total), unavoidable: median(times.unavoidable) }
}

/** The data file is on by default. Home stays open, because it recounts its figures whenever the history changes. */
async function turnEverythingOn(page: Page) {
  await reloadWithHistory(page, 10_000)
  await goTo(page, SYNC_SETTINGS)
  await turnOnSyncInPage(page)
  await goTo(page, '/')
  await until('the data file', () => isDataFileWritten(page))
}

const countReports = (log: string) => log.split('[LIVE_TIMING] PIPELINE_COMPLETED ').length - 1

/** Reads the timings of the given dictation from the application's log. */
function readReport(log: string, index: number) {
  const nth = (event: string) => log.split(`[LIVE_TIMING] ${event} `)[index + 1]?.split('\n')[0]
  const [pasted, completed] = [nth('PASTE_COMMAND_CONFIRMED'), nth('PIPELINE_COMPLETED')]
  return pasted && completed && { ...JSON.parse(completed), ...JSON.parse(pasted) }
}
