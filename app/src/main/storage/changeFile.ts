import { appendFileSync, readFileSync } from 'node:fs'
import { errorCode } from '../../shared/errors'
import { parseObject } from './jsonStore'
import { retryWhileLocked } from './retryWhileLocked'
import { writeFileAtomically } from './writeFileAtomically'

export type ChangeFile = ReturnType<typeof createChangeFile>

/**
 * Texts by account, in the order in which they were added. Adding one appends a line, which takes as long in a large file as in a
 * small one.
 */
export function createChangeFile(getFile: () => string) {
  function readLines() {
    // Earlier versions kept one object, formatted over several lines. Only its first line starts with a brace.
    const lines = readText(getFile()).split(/\n(?=\{)/)
    return lines.map(parseObject).filter((line) => line !== undefined)
  }

  return {
    read: (account: string): string[] =>
      readLines().flatMap((line) => (Object.hasOwn(line, account) ? String(line[account]) : [])),

    accounts: (): string[] => [...new Set(readLines().flatMap(Object.keys))],

    /** The line is on disk when the call returns. */
    add(account: string, text: string): void {
      // The first line break ends a line that an earlier process left unfinished.
      const line = `\n${JSON.stringify({ [account]: text })}\n`
      retryWhileLocked(() => appendFileSync(getFile(), line, { flush: true }))
    },

    remove(account: string): void {
      const lines = readLines()
      const others = lines.map(({ [account]: _removed, ...rest }) => rest).filter((line) => Object.keys(line).length)
      if (lines.some((line) => Object.hasOwn(line, account)))
        writeFileAtomically(getFile(), others.map((line) => `${JSON.stringify(line)}\n`).join(''))
    },
  }
}

function readText(file: string): string {
  try {
    return retryWhileLocked(() => readFileSync(file, 'utf8'))
  } catch (error) {
    if (errorCode(error) === 'ENOENT') return ''
    throw error
  }
}
