/** `npm start` without a display: dictates a sentence on a virtual one. All that remains is a picture. */
import { execFileSync } from 'node:child_process'
import { join } from 'node:path'
import { errorMessage } from '../app/src/shared/errors'
import { withLimit } from '../app/src/utils/withLimit'
import { clearDesks, openDesk } from '../journeys/desk'
import { keepEvidence } from '../journeys/desk/evidence'
import { until } from '../journeys/desk/until'
import { startWriting } from '../journeys/desk/writer'
import { prepareBuild } from '../journeys/setup'
import { installSpeechModel } from '../servers/recogniser/speechModel'
import { type Servers, startServers } from '../servers/start'
import { repository, stop } from './install.mjs'

const SENTENCE = 'I spoke this sentence and it was written for me.'
const PICTURE = join(repository, 'dictation.png')
const LIMIT_MS = 5 * 60_000

let servers: Servers | undefined
let ending: Promise<void> | undefined
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) process.on(signal, () => end())

await clearDesks()
const { built, remove } = await prepareBuild()
process.once('exit', remove)
await installSpeechModel()
console.log('Starting Vudedir …')
await withLimit('The dictation', LIMIT_MS, dictate()).then(
  (written) =>
    end(`
  Spoken:   ${SENTENCE}
  Written:  ${written}

  A picture of the screen: ${PICTURE}
  To dictate yourself, run "npm start" on a computer with a display.
`),
  (error) => end('', `Vudedir could not show a dictation. ${errorMessage(error)}`),
)

async function dictate() {
  const desk = await openDesk()
  // Containers refuse Chromium's sandbox to ordinary users. Here it shows only Vudedir's own pages.
  desk.shortcut.switches.push('--no-sandbox')
  servers = await startServers({
    pagesFolder: join(built, 'app/build/pages'),
    filesFolder: join(desk.home, 'uploads'),
  })
  try {
    const writer = await startWriting(desk, servers, built)
    // Below the text on Vudedir's page.
    execFileSync('xdotool', ['getactivewindow', 'windowmove', '780', '540'], { env: desk.environment })
    console.log('Dictating …')
    await writer.startDictation()
    await desk.microphone.hearSentence(SENTENCE)
    await writer.pressDictationKey()
    const written = await until('the text', async () => (await writer.letter.text()).trim())
    await writer.page.getByText(written).first().waitFor()
    desk.savePicture(PICTURE)
    return written
  } catch (error) {
    if (!ending) keepEvidence(desk, 'npm start', true)
    throw error
  }
}

/** Only the first call counts: Ctrl+C also ends the programs, which then looks like a failure. */
function end(report = '', problem = '') {
  ending ??= (async () => {
    await clearDesks((owner) => owner === process.pid)
    await servers?.stop()
    if (problem) stop(problem)
    if (report) console.log(report)
    process.exit()
  })()
  return ending
}
