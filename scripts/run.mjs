// The entry point of the npm scripts: `node scripts/run.mjs start` installs what is missing, then runs
// scripts/start.ts.
// @ts-check
import { install, repository, stop } from './install.mjs'
import { checkSurroundings } from './surroundings.mjs'

// npm passes a signal only to the shell that runs its script, and that shell does not pass it on.
const { ppid } = process
const watch = setInterval(() => {
  if (process.ppid === ppid) return
  clearInterval(watch)
  process.kill(process.pid, 'SIGTERM')
}, 500).unref()

const task = process.argv[2]
if (task === 'start') await checkSurroundings()
install(task === 'start' || task === 'package' ? task : 'test')
// @ts-expect-error It has no types. It is imported only to enable TypeScript imports.
await import('tsx')
await import(`./${task}.ts`).catch((error) => {
  if (error.code !== 'ENOSPC' && error.code !== 'EDQUOT') throw error
  stop(`The disk that holds ${error.path ?? `${repository} or your settings`} is full: free some space and try again.`)
})
