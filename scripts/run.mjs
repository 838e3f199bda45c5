// Behind npm's commands: `node scripts/run.mjs start` brings the machine so far, then runs scripts/start.ts.
// @ts-check
import { install } from './install.mjs'

const task = process.argv[2]
install(task === 'start' ? 'start' : 'test')
const { register } = await import('tsx/esm/api')
register()
await import(`./${task}.ts`)
