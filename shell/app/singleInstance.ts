import { createHash, randomUUID } from 'node:crypto'
import { mkdirSync, readdirSync, readFileSync, renameSync, rmSync, statSync, watch, writeFileSync } from 'node:fs'
import { createServer, type Server } from 'node:net'
import { join } from 'node:path'

export interface SecondInstance {
  argv: string[]
  workingDirectory: string
  additionalData: unknown
}

/**
 * The single-instance lock for a folder: a name that the system releases when the process exits, however it exits. An
 * instance that fails to get the lock writes its command line to a file (a "letter") before it can exit.
 */
export class SingleInstance {
  private server: Server | undefined
  private readonly letters: string

  constructor(
    private readonly folder: string,
    private readonly onSecondInstance: (second: SecondInstance) => void,
  ) {
    this.letters = join(folder, 'SecondInstances')
  }

  get held(): boolean {
    return this.server !== undefined
  }

  request(additionalData: unknown): boolean {
    if (this.held) return true
    mkdirSync(this.letters, { recursive: true })
    const before = Date.now()
    const name = createHash('sha256').update(`${process.getuid?.()} ${this.folder}`).digest('hex')
    // Binding is synchronous; only the error event is delayed.
    const server = createServer().on('error', () => {})
    server.listen(`\0${name}`)
    if (!server.listening) {
      this.leaveLetter({ argv: process.argv, workingDirectory: process.cwd(), additionalData })
      return false
    }
    server.unref()
    this.server = server
    this.removeOldLetters(before)
    watch(this.letters, () => this.readLetters()).unref()
    setImmediate(() => this.readLetters())
    return true
  }

  release(): void {
    this.server?.close()
    this.server = undefined
  }

  private leaveLetter(letter: SecondInstance): void {
    const file = join(this.letters, randomUUID())
    writeFileSync(`${file}.part`, JSON.stringify(letter), { mode: 0o600 })
    renameSync(`${file}.part`, `${file}.json`)
  }

  /** Removes letters left for an instance that exited before reading them. */
  private removeOldLetters(before: number): void {
    for (const name of readdirSync(this.letters)) {
      const file = join(this.letters, name)
      if (statSync(file).mtimeMs < before) rmSync(file)
    }
  }

  private readLetters(): void {
    for (const name of readdirSync(this.letters).filter((file) => file.endsWith('.json'))) {
      const file = join(this.letters, name)
      const letter = JSON.parse(readFileSync(file, 'utf8')) as SecondInstance
      rmSync(file)
      this.onSecondInstance(letter)
    }
  }
}
