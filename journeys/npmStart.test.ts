/*
 * Runs npm start as a real child process in the repository and checks its output, exit code,
 * windows and leftovers. The first journey keeps the command running, starts it a second time and
 * then interrupts it, so it spawns the process itself. The other two expect the command to end on
 * its own and collect its result through a shared helper. Programs are counted before and after to
 * notice any that stay behind.
 */
import { type SpawnOptions, spawn } from 'node:child_process'
import { once } from 'node:events'
import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync } from 'node:fs'
import { createServer } from 'node:net'
import { join } from 'node:path'
import { text } from 'node:stream/consumers'
import { expect } from 'vitest'
import { readEnvironment } from '../scripts/buildSettings'
import { repository } from '../scripts/install.mjs'
import { journey } from './journey'

journey(
  'npm start opens the main window, again when it runs already, and Ctrl+C stops everything',
  async ({ desk }) => {
    const programsBefore = desk.countPrograms()
    // Port 3000 may be in use on this machine, so the command runs in its own network namespace.
    const isRoot = process.getuid?.() === 0
    // A user other than root may only create a network namespace together with a user namespace,
    // in which it is mapped to root. That mapping also permits bringing up the loopback interface,
    // which is down in a new namespace.
    const ownNetwork = ['--net', ...(isRoot ? [] : ['--map-root-user']), 'sh', '-c']
    // Empty variables hide a deployment that the developer's .env names.
    const noDeployment = Object.fromEntries(Object.keys(readEnvironment(repository, {})).map((name) => [name, '']))
    // Being detached makes the command the leader of its own process group, which the interrupt
    // below addresses through the negative process id.
    const terminal = spawn('unshare', [...ownNetwork, 'ip link set lo up && exec npm start'], {
      cwd: repository,
      env: { ...noDeployment, ...desk.environment },
      detached: true,
    })
    let output = ''
    for (const stream of [terminal.stdout, terminal.stderr]) stream.on('data', (data) => (output += data))

    await expect.poll(() => output, { timeout: 30_000 }).toContain('press Control+Space')
    await expect.poll(desk.focusedWindow).toBe('Vudedir')

    const letter = await desk.openTextWindow()
    await expect.poll(desk.focusedWindow).not.toBe('Vudedir')
    // The second start has to join the first one's network namespace, or it would see a free port
    // 3000. Without root, the user namespace must be joined as well.
    const sameNetwork = [`--target=${terminal.pid}`, '--net', ...(isRoot ? [] : ['--user', '--preserve-credentials'])]
    const second = spawn('nsenter', [...sameNetwork, 'npm', 'start'], { cwd: repository, env: desk.environment })
    expect(await once(second, 'exit')).toEqual([0, null])
    await expect.poll(desk.focusedWindow).toBe('Vudedir')
    await letter.page.context().close()

    // Listening starts before the signal is sent, so a quick exit cannot be missed.
    const ended = once(terminal, 'exit')
    process.kill(-(terminal.pid as number), 'SIGINT') // What a terminal does on Ctrl+C.
    await ended
    await expect.poll(desk.countPrograms).toBe(programsBefore)
  },
)

journey('npm start without a display shows a dictation and leaves only a picture', async ({ desk }) => {
  const picture = join(repository, 'dictation.png')
  // A picture left by an earlier run would satisfy the checks below even if this run wrote none.
  rmSync(picture, { force: true })
  const programsBefore = desk.countPrograms()
  const temporary = join(desk.home, 'tmp')
  mkdirSync(temporary)
  // Node leaves out variables whose value is undefined, so the command sees no DISPLAY at all.
  const { code, output, errors } = await npmStart({
    env: { ...desk.environment, DISPLAY: undefined, TMPDIR: temporary },
  })
  expect(errors).toBe('')
  expect(code).toBe(0)
  expect(output).toContain('Vudedir needs a display, but DISPLAY is not set.')
  expect(output).toMatch(/Written: {2}\w+/)
  expect(output).toContain(picture)
  // Bytes 1 to 3 of a PNG file spell its name.
  expect(readFileSync(picture).subarray(1, 4).toString()).toBe('PNG')
  expect(readdirSync(temporary).filter((name) => name.startsWith('desk-'))).toEqual([])
  expect(existsSync(join(desk.home, '.config/Vudedir'))).toBe(false)
  await expect.poll(desk.countPrograms).toBe(programsBefore)
})

journey('npm start reports in one sentence that port 3000 is taken', async ({ desk }) => {
  // If the port is already in use, that works just as well.
  const other = createServer()
    .on('error', () => {})
    .listen(3000, 'localhost')
  const { code, errors } = await npmStart({ env: desk.environment })
  other.close()
  expect(errors).toMatch(/^Port 3000 is taken, .*\.\n$/)
  expect(code).toBe(1)
})

/**
 * Reads both streams while waiting for the exit, since a full pipe would block the command. The
 * working directory and stdio come after the spread, so callers cannot override them.
 */
async function npmStart(options: SpawnOptions) {
  const command = spawn('npm', ['start'], { ...options, cwd: repository, stdio: ['ignore', 'pipe', 'pipe'] })
  const [output, errors, [code]] = await Promise.all([
    text(command.stdout),
    text(command.stderr),
    once(command, 'exit'),
  ])
  return { code, output, errors }
}
