// Behind npm's commands: `node scripts/run.mjs start` brings the machine so far that scripts/start.ts can run, and runs it.
// @ts-check
import { install, repository, stop } from './install.mjs'
import { checkSurroundings } from './surroundings.mjs'

const task = process.argv[2]
if (task === 'start') await checkSurroundings()
install(task === 'start' || task === 'package' ? task : 'test')
// @ts-expect-error It has no types, and nothing to offer but that TypeScript can be imported from here on.
await import('tsx')
await import(`./${task}.ts`).catch((error) => {
  if (error.code !== 'ENOSPC' && error.code !== 'EDQUOT') throw error
  stop(`The disk that holds ${error.path ?? `${repository} or your settings`} is full: make room, then start again.`)
})
