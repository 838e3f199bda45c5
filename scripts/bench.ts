import { prepareBuild } from '../journeys/setup'
import { measureDictation } from './bench/dictation'
import { measureFinalTextSteps } from './bench/finalTextSteps'
import { measureFirstWindow } from './bench/firstWindow'
import { measureHistoryPage } from './bench/historyPage'
import { measureIdle } from './bench/idle'
import { measureSpokenNumbers } from './bench/spokenNumbers'
import { measureGlossaryDelay, measureVocabulary } from './bench/vocabulary'

for (const measure of [measureGlossaryDelay, measureVocabulary, measureSpokenNumbers, measureFinalTextSteps])
  console.log(measure())

const { built, remove } = await prepareBuild()
// One after the other, since each wants the machine for itself.
for (const measure of [measureFirstWindow, measureDictation, measureHistoryPage, measureIdle])
  console.log(await measure(built))
remove()
process.exit()
