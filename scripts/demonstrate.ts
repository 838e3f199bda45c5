/** `npm start` without a display: dictates a sentence on a virtual one. All that remains is a picture. */
import { execFileSync } from 'node:child_process'
import { join } from 'node:path'
import { errorMessage } from '../app/src/shared/errors'
import { withLimit } from '../app/src/utils/withLimit'
import { clearAbandonedDesks, openDesk } from '../journeys/desk'
import { keepEvidence } from '../journeys/desk/evidence'
import { until } from '../journeys/desk/until'
import { startWriting } from '../journeys/desk/writer'
import { prepareBuild } from '../journeys/setup'
import { installSpeechModel } from '../servers/recogniser/speechModel'
import { startServers } from '../servers/start'
import { repository, stop } from './install.mjs'

const SENTENCE = 'I spoke this sentence and it was written for me.'
const PICTURE = join(repository, 'dictation.png')
/**
 * Covers only the dictation itself. The build and the installation of the speech model come before
 * it and may take longer.
 */
const LIMIT_MS = 5 * 60_000

clearAbandonedDesks()
const { built, remove } = await prepareBuild()
// Registered before anything else can fail, because `stop` ends the process and an exit handler
// still runs then.
process.once('exit', remove)
await installSpeechModel()
console.log('Starting Vudedir …')
const written = await withLimit('The dictation', LIMIT_MS, dictate()).catch((error) =>
  stop(`Vudedir could not show a dictation. ${errorMessage(error)}`),
)
console.log(`
  Spoken:   ${SENTENCE}
  Written:  ${written}

  A picture of the screen: ${PICTURE}
  To dictate yourself, run "npm start" on a computer with a display.
`)
// `dictate` leaves the desk and the servers open, so the process is ended explicitly. This also
// runs the exit handlers, including `remove`.
process.exit()

async function dictate() {
  const desk = await openDesk()
  // Containers refuse Chromium's sandbox to ordinary users. Here it shows only Vudedir's own pages.
  desk.shortcut.switches.push('--no-sandbox')
  const servers = await startServers({ pagesFolder: join(built, 'app/build/pages') })
  try {
    const writer = await startWriting(desk, servers, built)
    // Below the text on Vudedir's page.
    execFileSync('xdotool', ['getactivewindow', 'windowmove', '780', '540'], { env: desk.environment })
    console.log('Dictating …')
    await writer.startDictation()
    await desk.microphone.hearSentence(SENTENCE)
    await writer.pressDictationKey()
    // The text is trimmed, so that white space alone does not pass for a written sentence.
    const written = await until('the text', async () => (await writer.letter.text()).trim())
    // The picture should also show the dictation in Vudedir's own window, which may display it
    // later than the letter does.
    await writer.page.getByText(written).first().waitFor()
    desk.savePicture(PICTURE)
    return written
  } catch (error) {
    // Evidence is collected here, while the desk is still open. The error is then passed on to the
    // caller, which prints it and exits.
    keepEvidence(desk, 'npm start', true)
    throw error
  }
}
