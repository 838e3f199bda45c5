import { type SpawnOptions, spawn } from 'node:child_process'
import { readdirSync, readFileSync } from 'node:fs'
import { until } from './until'

/** Enough for the display server to tidy up; nobody else has anything to lose. */
const PATIENCE_MS = 200

/** Starts a program that the system ends together with this process, however this process ends. */
export const startProgram = (command: string, args: string[], options: SpawnOptions) =>
  spawn('setpriv', ['--pdeathsig', 'TERM', command, ...args], options)

/**
 * Ends every program that was started with this folder as its home, also what such a program started in turn or left
 * behind, as a restart does.
 */
export async function endProgramsAtHome(folder: string) {
  const asks = Date.now() + PATIENCE_MS
  await until(`the programs of ${folder} to end`, () => {
    const left = programsAtHome(folder)
    for (const id of left) endProgram(id, Date.now() < asks ? 'SIGTERM' : 'SIGKILL')
    return left.length === 0
  })
}

/** The process ids of everything that was started with this folder as its home. */
export function programsAtHome(folder: string) {
  return readdirSync('/proc')
    .filter((name) => /^\d+$/.test(name))
    .filter((id) => {
      try {
        return readFileSync(`/proc/${id}/environ`, 'latin1').split('\0').includes(`HOME=${folder}`)
      } catch {
        return false // It has ended meanwhile, or belongs to somebody else.
      }
    })
    .map(Number)
}

function endProgram(id: number, signal: NodeJS.Signals) {
  try {
    process.kill(id, signal)
  } catch {
    // It has ended by itself.
  }
}
