import { type SpawnOptions, spawn } from 'node:child_process'
import { readdirSync, readFileSync } from 'node:fs'

/** Starts a program that the system kills when this process exits, however it exits. */
export const startProgram = (command: string, args: string[], options: SpawnOptions) =>
  spawn('setpriv', ['--pdeathsig', 'TERM', command, ...args], options)

const END_MS = 30_000

/**
 * Stops every program that has this folder as its home, including child processes and those left behind by a restart.
 * Synchronous, because it also runs while this process exits.
 */
export function endProgramsAtHome(folder: string) {
  const limit = Date.now() + END_MS
  // Repeated, because a program can start another one in the meantime.
  for (let left = programsAtHome(folder); left.length && Date.now() < limit; left = programsAtHome(folder)) {
    for (const id of left) endProgram(id)
  }
}

/** The process ids of everything that was started with this folder as its home. */
export function programsAtHome(folder: string) {
  return readdirSync('/proc')
    .filter((name) => /^\d+$/.test(name))
    .filter(
      // Chromium overwrites its environment, but all its processes have the folder in their command line.
      (id) => read(`/proc/${id}/environ`).includes(`HOME=${folder}\0`) || read(`/proc/${id}/cmdline`).includes(folder),
    )
    .map(Number)
}

export const commandLineOf = (id: number) => read(`/proc/${id}/cmdline`)

function read(file: string) {
  try {
    return readFileSync(file, 'latin1')
  } catch {
    return '' // It has already exited, or belongs to another user.
  }
}

export function endProgram(id: number) {
  try {
    process.kill(id, 'SIGKILL')
  } catch {
    // It has already exited.
  }
}
