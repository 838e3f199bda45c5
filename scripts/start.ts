/*
 * Runs the application from source together with its local servers. It first makes sure that no
 * instance holds the port, then pins digests, builds, installs the speech model and starts the
 * servers, whose details feed the application's environment. From then on it waits for the
 * application to end, and stops the servers after it.
 */
import { mkdirSync } from 'node:fs'
import { join } from 'node:path'
import { UnusableDatabase } from '../servers/backend/database'
import { installSpeechModel } from '../servers/recogniser/speechModel'
import { startServers } from '../servers/start'
import { showRunningApplication, startApplication } from './application'
import { build } from './build'
import { readEnvironment, settingsOfCommand } from './buildSettings'
import { stop } from './install.mjs'
import { checkCredentialStore, startMissingKeyring } from './keyring'
import { environmentFor } from './localServices'
import { pinModels } from './modelDigests'
import { readHotkeys, settingsFolder } from './settings'
import { isPortTaken, PORT_IS_TAKEN } from './surroundings.mjs'

const settings = settingsFolder()
const mainLog = join(settings, 'logs/main.log')
const usesDeployment = Boolean(readEnvironment().VUDEDIR_SUPABASE_URL)

// A taken port may mean that the application is already running. Then its window is shown and this
// process ends before it builds anything.
if (await isPortTaken()) {
  if (!(await showRunningApplication())) stop(PORT_IS_TAKEN)
  console.log('Vudedir is already running, and its window is open again.')
  process.exit()
}
await checkCredentialStore()
mkdirSync(settings, { recursive: true })
// Before the build, which bundles the digests.
const { problems } = await pinModels()
if (problems.length) console.log('Some on-device models cannot be downloaded yet: `npm run pin-models` says why.')
await build({ settings: settingsOfCommand() })
await installSpeechModel()
const servers = await startServers({
  port: 3000,
  dataFolder: join(settings, 'local-backend'),
  filesFolder: join(settings, 'local-backend-files'),
  onCode: (email, code) => console.log(`\n  Sign-in code for ${email}: ${code}\n`),
  onFeedback: ({ category, message }) => console.log(`\n  Feedback (${category}): ${message}\n`),
}).catch((error) => {
  // The port was free before the build, but may have been taken since.
  if (error.code === 'EADDRINUSE') stop(PORT_IS_TAKEN)
  if (error instanceof UnusableDatabase) stop(error.message)
  throw error
})
/**
 * Undefined on other platforms, which leaves the hotkey lines out of the message below.
 */
const hotkeys = process.platform === 'linux' ? readHotkeys(settings) : undefined
const hotkeyLines = hotkeys
  ? `\n  To dictate, press ${hotkeys.dictate}.\n  To ask about selected text, press ${hotkeys.ask}.`
  : ''
const signInLine = usesDeployment
  ? 'Sign in with your own e-mail address: your backend sends the code there.'
  : 'Sign in with any e-mail address: the code appears here.'
/**
 * The local servers run in both cases, but the application gets their environment only when no
 * deployment is configured. Variables from the keyring are spread last, so they win over equal
 * names.
 */
const services = usesDeployment ? { NODE_ENV: 'development' } : environmentFor(servers)
const application = startApplication({ ...services, ...(await startMissingKeyring(settings)) }, mainLog)
// No longer ends this process at once.
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) {
  // The handlers removed here include those of run.mjs, which exit immediately. Now a signal asks
  // the application to quit, its end resolves the promise awaited below, and the servers still get
  // stopped.
  process.removeAllListeners(signal).on(signal, application.quit)
}

console.log(`
  Vudedir is starting. Press Ctrl+C to stop it.

  ${signInLine}${hotkeyLines}
  Its log: ${mainLog}
`)
const problem = await application.ended
// Comes before the problem is reported, so that the servers are also shut down after a failed run.
await servers.stop()
if (problem) stop(problem)
process.exit()
