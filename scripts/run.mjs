// The entry point of the npm scripts: `node scripts/run.mjs start` installs what is missing, then runs
// scripts/start.ts.
// @ts-check
import { install, repository, stop } from './install.mjs'
import { displayProblem } from './surroundings.mjs'

// npm passes a signal only to the shell that runs its script, and that shell does not pass it on.
const { ppid } = process
const watch = setInterval(() => {
  if (process.ppid === ppid) return
  clearInterval(watch)
  process.kill(process.pid, 'SIGTERM')
}, 500).unref()

let task = process.argv[2]
const problem = task === 'start' && (await displayProblem())
if (problem) {
  task = 'demonstrate'
  console.log(`Vudedir needs a display, but ${problem}. It will show a dictation on a virtual one instead.`)
  console.log('This takes a minute, and a few more the first time.')
}
install(task === 'start' || task === 'demonstrate' || task === 'package' ? task : 'test')
// By default, a signal ends a process without its `exit` event, on which it ends builds and removes temporary files.
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.once(signal, () => process.exit(1))
// @ts-expect-error It has no types. It is imported only to enable TypeScript imports.
await import('tsx')
await import(`./${task}.ts`).catch((error) => {
  if (error.code !== 'ENOSPC' && error.code !== 'EDQUOT') throw error
  stop(`The disk that holds ${error.path ?? `${repository} or your settings`} is full: free some space and try again.`)
})
