import { prepareBuild } from '../journeys/setup'
import { measureFirstWindow } from './bench/firstWindow'

const { built, remove } = await prepareBuild()
// One after the other, since each wants the machine for itself.
for (const measure of [measureFirstWindow]) console.log(await measure(built))
remove()
process.exit()
