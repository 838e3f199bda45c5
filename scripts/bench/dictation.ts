import { join } from 'node:path'
import { openDesk } from '../../journeys/desk'
import { SPEECH } from '../../journeys/desk/speech'
import { until } from '../../journeys/desk/until'
import { startWriting } from '../../journeys/desk/writer'
import { startServers } from '../../servers/start'
import { median } from './median'

const RUNS = 5

/**
 * From the stop key to the text in another window, against what nobody can spare the user: the last sound, the speech service's
 * answer and the paste itself.
 */
export async function measureDictation(built: string) {
  const servers = await startServers({ pagesFolder: join(built, 'app/build/pages') })
  const desk = await openDesk()
  const writer = await startWriting(desk, servers, built)
  const times = { total: [] as number[], unavoidable: [] as number[] }
  for (let run = 0; run < RUNS; run++) {
    await writer.startDictation()
    await desk.microphone.hear(SPEECH.amiable.file)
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
  return `Stop key to pasted text: ${ratio} times the unavoidable part (${Math.round(total)} ms, ${Math.round(unavoidable)} ms)`
}

/** What the application's own log tells of the dictation with this number. */
function readReport(log: string, index: number) {
  const nth = (event: string) => log.split(`[LIVE_TIMING] ${event} `)[index + 1]?.split('\n')[0]
  const [pasted, completed] = [nth('PASTE_COMMAND_CONFIRMED'), nth('PIPELINE_COMPLETED')]
  return pasted && completed && { ...JSON.parse(completed), ...JSON.parse(pasted) }
}
