import { type SpawnOptions, spawn } from 'node:child_process'
import { readdirSync, readFileSync } from 'node:fs'
import { until } from './until'

/** Starts a program that the system ends together with this process, however this process ends. */
export const startProgram = (command: string, args: string[], options: SpawnOptions) =>
  spawn('setpriv', ['--pdeathsig', 'TERM', command, ...args], options)

/**
 * Ends every program that was started with this folder as its home, also what such a program started in turn or left
 * behind, as a restart does.
 */
export async function endProgramsAtHome(folder: string) {
  await until(`the programs of ${folder} to end`, () => {
    const left = programsAtHome(folder)
    for (const id of left) endProgram(id)
    return left.length === 0
  })
}

/** The process ids of everything that was started with this folder as its home. */
export function programsAtHome(folder: string) {
  return readdirSync('/proc')
    .filter((name) => /^\d+$/.test(name))
    .filter(
      // A browser writes over its environment, but all its processes name its folder.
      (id) => read(`/proc/${id}/environ`).includes(`HOME=${folder}\0`) || read(`/proc/${id}/cmdline`).includes(folder),
    )
    .map(Number)
}

export const commandLineOf = (id: number) => read(`/proc/${id}/cmdline`)

function read(file: string) {
  try {
    return readFileSync(file, 'latin1')
  } catch {
    return '' // It has ended meanwhile, or belongs to somebody else.
  }
}

function endProgram(id: number) {
  try {
    process.kill(id, 'SIGKILL')
  } catch {
    // It has ended by itself.
  }
}
