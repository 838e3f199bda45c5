// npm run bench [NAME …]: runs all benchmarks, or the named ones.
import { prepareBuild } from '../journeys/setup'
import { installSpeechModel } from '../servers/recogniser/speechModel'
import { measureDictation, measureDictationBesideFile } from './bench/dictation'
import { measureFinalTextSteps } from './bench/finalTextSteps'
import { measureFirstSync } from './bench/firstSync'
import { measureFirstWindow } from './bench/firstWindow'
import { measureHistoryPage } from './bench/historyPage'
import { measureIdle } from './bench/idle'
import { measureLongDictation } from './bench/longDictation'
import { measureNextDictation } from './bench/nextDictation'
import { measureSpokenNumbers } from './bench/spokenNumbers'
import { measureGlossaryDelay, measureVocabulary } from './bench/vocabulary'
import { stop } from './install.mjs'

/**
 * Shared by the benchmarks that need the application. It stays undefined if none of them runs, and
 * then there is nothing to remove at the end.
 */
let build: Awaited<ReturnType<typeof prepareBuild>> | undefined

/** Wraps a benchmark of the running application, which is built on first use. */
const withApplication = (measure: (built: string) => Promise<string>) => async () => {
  await installSpeechModel()
  // The benchmarks run one after another, so the first one builds and the later ones find the
  // finished build.
  build ??= await prepareBuild()
  return measure(build.built)
}

/**
 * The keys are the names accepted on the command line. Their order here is the order of the runs,
 * whatever the order of the arguments.
 */
const benches: Record<string, () => string | Promise<string>> = {
  glossaryDelay: measureGlossaryDelay,
  vocabulary: measureVocabulary,
  spokenNumbers: measureSpokenNumbers,
  finalTextSteps: measureFinalTextSteps,
  firstSync: measureFirstSync,
  firstWindow: withApplication(measureFirstWindow),
  dictation: withApplication((built) => measureDictation(built, 'cloud')),
  everythingOn: withApplication((built) => measureDictation(built, 'everythingOn')),
  localDictation: withApplication((built) => measureDictation(built, 'local')),
  localBesideFile: withApplication(measureDictationBesideFile),
  longDictation: withApplication(measureLongDictation),
  nextDictation: withApplication(measureNextDictation),
  historyPage: withApplication(measureHistoryPage),
  idle: withApplication(measureIdle),
}

/**
 * The first two items are the runtime and the script. The third is skipped too, so names start at
 * the fourth.
 */
const wanted = process.argv.slice(3)
/**
 * Checked before anything runs, so a mistyped name does not surface after minutes of measuring.
 */
const unknown = wanted.find((name) => !(name in benches))
if (unknown) stop(`Unknown benchmark "${unknown}". Available: ${Object.keys(benches).join(', ')}.`)

// One at a time, so that they do not compete for the machine.
for (const [name, measure] of Object.entries(benches)) {
  if (wanted.length === 0 || wanted.includes(name)) console.log(await measure())
}
build?.remove()
// Without an argument, this keeps the exit code that againstLimit may have set to 1. It also ends
// the process if something still holds it open.
process.exit()
