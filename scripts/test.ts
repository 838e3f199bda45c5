import { spawn } from 'node:child_process'
import { startVitest, type TestModule } from 'vitest/node'
import { build } from './build'
import { endAtExit } from './endAtExit'
import { repository } from './install.mjs'

// Exiting early also counts as a failure.
let summary = '0 passed, 1 failed'
process.once('exit', () => console.log(summary))

await build()
const checks = Promise.all([
  succeeds('tsc --noEmit'),
  succeeds('biome check'),
  succeeds('tsx scripts/lint/checkLocalIsolation.ts'),
])
const vitest = await startVitest('test', process.argv.slice(3), { watch: false })
const modules = vitest.state.getTestModules()

const tests = modules.flatMap((module) => [...module.children.allTests()].map((test) => test.result().state))
const passed = tests.filter((state) => state === 'passed').length
const skipped = tests.filter((state) => state === 'skipped').length
const failed =
  (tests.length === 0 ? 1 : 0) +
  tests.filter((state) => state === 'failed').length +
  modules.flatMap(errorsOutsideTests).length +
  vitest.state.getUnhandledErrors().length +
  (await checks).filter((succeeded) => !succeeded).length

summary = `${passed} passed, ${failed} failed${skipped ? `, ${skipped} skipped` : ''}`
process.exit(failed > 0 ? 1 : 0)

/** Errors from a file that fails to load or from a failing hook, either of which prevents its tests from running. */
function errorsOutsideTests(module: TestModule) {
  return [module, ...module.children.allSuites()].flatMap((group) => group.errors())
}

/** Runs a package's binary. Its output is printed in one block, and only if it fails. */
function succeeds(command: string) {
  return new Promise<boolean>((resolve) => {
    // A process group of its own, because npx and the shell do not pass a signal on. Windows has none.
    const hasGroup = process.platform !== 'win32'
    const program = spawn(`npx --no-install ${command}`, { cwd: repository, shell: true, detached: hasGroup })
    endAtExit(program, hasGroup ? () => process.kill(-(program.pid as number)) : undefined)
    const output: Buffer[] = []
    for (const stream of [program.stdout, program.stderr]) stream.on('data', (data) => output.push(data))
    program.on('close', (code) => {
      if (code !== 0) console.error(`\n${command} failed:\n${Buffer.concat(output)}`)
      resolve(code === 0)
    })
  })
}
