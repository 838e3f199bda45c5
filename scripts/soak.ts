/** Runs many short dictations with injected faults. None may be lost, and memory must not grow. */
import { join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { openDesk } from '../journeys/desk'
import { keepEvidence } from '../journeys/desk/evidence'
import { SPEECH } from '../journeys/desk/speech'
import { until } from '../journeys/desk/until'
import { startWriting, type Writer } from '../journeys/desk/writer'
import { prepareBuild } from '../journeys/setup'
import { startServers } from '../servers/start'
import { stop } from './install.mjs'
import { connectToProcess, measurePage } from './soak/heap'
import { installPasteRefusal } from './soak/pasteRefusal'

const DICTATIONS = Number(process.argv[3] ?? 200)
/** By then everything has been used once. */
const SETTLED_AFTER = Math.floor(DICTATIONS / 4)
const MOST_GROWTH = 0.1
const isRefused = (number: number) => number % 10 === 9

const { built, remove } = await prepareBuild()
const servers = await startServers({ pagesFolder: join(built, 'app/build/pages') })
const desk = await openDesk()
Object.assign(desk.environment, { NODE_OPTIONS: '--inspect-port=0' })
const refusePaste = installPasteRefusal(desk)
const problems = await dictateAllDay(await startWriting(desk, servers, built)).catch((error) => [String(error)])
keepEvidence(desk, 'soak', problems.length > 0)
await desk.close()
await servers.stop()
remove()
if (problems.length) stop(problems.join('\n'))
console.log(`${DICTATIONS} dictations arrived.`)
process.exit()

async function dictateAllDay(writer: Writer) {
  const problems: string[] = []
  const mainProcess = await connectToProcess(writer.vudedir.processId, join(desk.home, 'output.txt'))
  const measure = async () => ({ process: await mainProcess.measure(), window: await measurePage(writer.page) })
  let settled = await measure()

  for (let number = 1; number <= DICTATIONS; number++) {
    const turn = number % 10
    if (turn === 2) servers.steering.tell({ path: '/speech', delay: 5000, times: 1 })
    if (turn === 5) servers.steering.tell({ path: '/speech', socket: { closesAfter: 1000 }, times: 1 })
    const hasRefused = isRefused(number) && refusePaste()
    const before = await writer.letter.text()
    if (turn !== 8) await writer.startDictation()
    await desk.microphone.hear(SPEECH.clubs.file)
    await writer.pressDictationKey()
    if (turn === 7) {
      // The next one starts while this one is still capturing the last word.
      await wait(100)
      await writer.startDictation()
    }
    const hasArrived = async () => (await writer.letter.text()) !== before
    const arrival = until(`dictation ${number}`, hasRefused || hasArrived)
    await arrival.catch((error) => problems.push(error.message))
    if (number === SETTLED_AFTER) settled = await measure()
    if (number % 20 === 0) console.log(`${number} dictations`)
  }

  const history = await until('the last entry of the history', async () => {
    const entries = await writer.history()
    return entries.some(({ status }) => status === 'pending') ? undefined : entries
  })
  const kept = history.filter(({ text, status, hasAudio }) => text && status === 'completed' && hasAudio)
  if (kept.length !== DICTATIONS) problems.push(`Only ${kept.length} of ${DICTATIONS} dictations were kept.`)
  const pasted = history.filter((_, index) => !isRefused(index + 1)).map(({ text }) => text)
  if ((await writer.letter.text()).trim() !== pasted.join(' ')) problems.push('The letter differs from the history.')

  const grown = await measure()
  for (const name of ['process', 'window'] as const) {
    const growth = grown[name] / settled[name] - 1
    console.log(`The memory of the main ${name} grew by ${(growth * 100).toFixed(1)} percent.`)
    if (growth > MOST_GROWTH) problems.push(`The main ${name} uses too much memory.`)
  }
  return problems
}
