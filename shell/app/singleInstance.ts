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
 * The right to be the only running application on a folder. It is a name that the system frees when its process ends, however that
 * happens. Whoever does not get it leaves a letter with its command line, which is complete before it can go on to end.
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
    // Binding happens at once; only its error event comes later.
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

  /** Letters to an instance that ended before it could read them. */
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
