import measureStart from '../journeys/measures/start'
import { prepareBuild } from '../journeys/setup'

const { built, remove } = await prepareBuild()
// One after the other, since each wants the machine for itself.
for (const measure of [measureStart]) console.log(await measure(built))
remove()
process.exit()
