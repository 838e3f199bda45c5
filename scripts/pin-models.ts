/*
 * Pins model digests from the command line, listing the new ones before it reports models that
 * still have none.
 */
import { stop } from './install.mjs'
import { pinModels } from './modelDigests'

const { pinned, problems } = await pinModels()
for (const id of pinned) console.log(`Pinned ${id}.`)
if (problems.length) stop(`These models have no digest, so they cannot be downloaded:\n  ${problems.join('\n  ')}`)
console.log(pinned.length ? 'Commit app/src/main/modelDownload/modelDigests.json.' : 'Every model is pinned already.')
