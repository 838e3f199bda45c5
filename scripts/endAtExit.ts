import type { ChildProcess } from 'node:child_process'

/** Ends a program when this process exits first. */
export function endAtExit(program: ChildProcess, end: () => void = () => program.kill()) {
  process.once('exit', end)
  program.once('exit', () => process.off('exit', end))
}
