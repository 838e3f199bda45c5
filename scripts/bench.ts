import { prepareBuild } from '../journeys/setup'
import { measureDictation } from './bench/dictation'
import { measureFirstWindow } from './bench/firstWindow'

const { built, remove } = await prepareBuild()
// One after the other, since each wants the machine for itself.
for (const measure of [measureFirstWindow, measureDictation]) console.log(await measure(built))
remove()
process.exit()
