/**
 * npm run soak [DICTATIONS]: many short dictations in a row, in Cloud and Local mode, with sync on and with everything that goes
 * wrong in a long day, which ends with a quit in the middle of a dictation. None may be lost, and memory may not grow.
 */
import { join } from 'node:path'
import { goTo, isSynced, SYNC_SETTINGS, turnOnSyncInPage } from '../app/testing/syncSection'
import { openDesk } from '../journeys/desk'
import { keepEvidence } from '../journeys/desk/evidence'
import { provideTinyModels } from '../journeys/desk/localMode'
import { SPEECH } from '../journeys/desk/speech'
import { readHistory, startWriting, type Writer } from '../journeys/desk/writer'
import { prepareBuild } from '../journeys/setup'
import { startServers } from '../servers/start'
import { stop } from './install.mjs'
import { checkRecordings, waitForOutcomes, waitForSync } from './soak/checks'
import { connectToProcess, measurePage } from './soak/heap'
import { installPasteRefusal } from './soak/pasteRefusal'
import { createRound, DICTATIONS_PER_ROUND, type Outcome } from './soak/turns'

const ROUNDS = Math.ceil(Number(process.argv[3] ?? 200) / DICTATIONS_PER_ROUND)
/** In bytes for each dictation, at least twice what is usual. The browser also keeps records for the inspector. */
const MOST_GROWTH = { process: 5_000, window: 20_000 }

if (!(ROUNDS > 0)) stop(`Give the number of dictations. It is rounded up to a multiple of ${DICTATIONS_PER_ROUND}.`)

const { built, remove } = await prepareBuild()
const servers = await startServers({ pagesFolder: join(built, 'app/build/pages') })
const desk = await openDesk()
Object.assign(desk.environment, { NODE_OPTIONS: '--inspect-port=0' })
const refusePaste = installPasteRefusal(desk)
provideTinyModels(desk, servers)
const outcomes: Outcome[] = []
const problems = await startWriting(desk, servers, built, async (page) => {
  await goTo(page, SYNC_SETTINGS)
  await turnOnSyncInPage(page)
  await goTo(page, '/')
})
  .then(dictateAllDay)
  .catch((error) => [`After ${outcomes.length} dictations: ${error}`, ...(error.cause ? [String(error.cause)] : [])])
keepEvidence(desk, 'soak', problems.length > 0)
await desk.close()
await servers.stop()
remove()
if (problems.length) stop(problems.join('\n'))
const pasted = outcomes.filter((outcome) => outcome === 'pasted').length
console.log(`Of ${outcomes.length} dictations, ${pasted} were pasted and the others were kept with their audio.`)
process.exit()

async function dictateAllDay(writer: Writer) {
  const mainProcess = await connectToProcess(writer.vudedir.processId, join(desk.home, 'output.txt'))
  const measure = async () => {
    // Away from the home page, which lists more and more dictations. React can keep the last page that was left.
    await goTo(writer.page, '/settings')
    await writer.page.getByRole('tab').first().waitFor()
    await goTo(writer.page, SYNC_SETTINGS)
    await isSynced(writer.page)
    const memory = { process: await mainProcess.measure(), window: await measurePage(writer.page) }
    await goTo(writer.page, '/')
    return memory
  }
  const turns = createRound({ desk, servers, writer, refusePaste })
  const memory = []

  for (let round = 1; round <= ROUNDS; round++) {
    for (const turn of turns) {
      outcomes.push(...(await turn()))
      await waitForOutcomes(writer, outcomes)
    }
    await checkRecordings(writer)
    await waitForSync(writer, servers)
    const { process, window } = await measure()
    memory.push({ process, window, dictations: outcomes.length })
    console.log(`${outcomes.length} dictations: main process ${megabytes(process)}, main window ${megabytes(window)}`)
  }

  mainProcess.disconnect()
  await quitWhileSpeaking(writer)
  // The first round has used everything once.
  const [first, last] = [memory[0], memory.at(-1)]
  if (!first || !last || first === last) {
    console.log('One round is too short to judge the memory.')
    return []
  }
  return (['process', 'window'] as const).flatMap((name) => {
    const growth = (last[name] - first[name]) / (last.dictations - first.dictations)
    console.log(`The memory of the main ${name} grew by ${(growth / 1e3).toFixed(1)} kB for each dictation.`)
    return growth < MOST_GROWTH[name] ? [] : [`The main ${name} uses more and more memory.`]
  })
}

/** The day ends in the middle of a dictation. After the next start, its audio is in the history like everything else. */
async function quitWhileSpeaking(writer: Writer) {
  await writer.startDictation()
  await desk.microphone.hear(SPEECH.clubs.file)
  await writer.vudedir.quitAndStart()
  const page = await writer.vudedir.mainPage()
  const afterStart = { ...writer, page, history: () => readHistory(page) }
  outcomes.push('not transcribed')
  await waitForOutcomes(afterStart, outcomes)
  await checkRecordings(afterStart)
}

function megabytes(bytes: number) {
  return `${(bytes / 1e6).toFixed(1)} MB`
}
