import { join } from 'node:path'
import { openDesk } from '../../journeys/desk'
import { startWritingLocally, writeTones } from '../../journeys/desk/localMode'
import { SPEECH } from '../../journeys/desk/speech'
import { until } from '../../journeys/desk/until'
import { startWriting } from '../../journeys/desk/writer'
import { startServers } from '../../servers/start'
import { median } from './median'

const RUNS = 5

/**
 * The time from the stop key to the text appearing in another window, relative to the unavoidable part: the audio tail,
 * the response of the speech service or worker, and the paste itself.
 */
export async function measureDictation(built: string, mode: 'cloud' | 'local' = 'cloud') {
  const servers = await startServers({ pagesFolder: join(built, 'app/build/pages') })
  const desk = await openDesk()
  const isLocal = mode === 'local'
  const writer = await (isLocal ? startWritingLocally : startWriting)(desk, servers, built)
  const speech = isLocal ? writeTones(desk, 'Hello world, we meet today.') : SPEECH.amiable.file
  const times = { total: [] as number[], unavoidable: [] as number[] }
  for (let run = 0; run < RUNS; run++) {
    await writer.startDictation()
    await desk.microphone.hear(speech)
    const arrival = writer.letter.page.evaluate(
      () => new Promise<number>((resolve) => addEventListener('input', () => resolve(Date.now()), { once: true })),
    )
    await writer.pressDictationKey()
    const arrivedAt = await arrival
    const figures = await until('the report of the dictation', () => readReport(writer.vudedir.mainLog(), run))
    const { stopTapAt, captureTailMs, sttFinalizationMs, pasteCommandMs } = figures
    times.total.push(arrivedAt - stopTapAt)
    times.unavoidable.push(captureTailMs + sttFinalizationMs + pasteCommandMs)
  }
  await desk.close()
  await servers.stop()

  const [total, unavoidable] = [median(times.total), median(times.unavoidable)]
  const ratio = (total / unavoidable).toFixed(2)
  return `Stop key to pasted text${isLocal ? ' in Local mode' : ''}: ${ratio} times the unavoidable part (${Math.round(total)} ms, ${Math.round(unavoidable)} ms)`
}

/** Reads the timings of the given dictation from the application's log. */
function readReport(log: string, index: number) {
  const nth = (event: string) => log.split(`[LIVE_TIMING] ${event} `)[index + 1]?.split('\n')[0]
  const [pasted, completed] = [nth('PASTE_COMMAND_CONFIRMED'), nth('PIPELINE_COMPLETED')]
  return pasted && completed && { ...JSON.parse(completed), ...JSON.parse(pasted) }
}
