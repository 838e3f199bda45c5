/**
 * A lint rule whose pattern matches nothing would pass silently, so the rules are tested on a small sample project.
 */
import { spawnSync } from 'node:child_process'
import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import { beforeAll, expect, it } from 'vitest'

const RESTRICTED = 'noRestrictedImports'

/** The importing file, what it imports, and the rule that refuses it. */
const IMPORTS: [file: string, imported: string, rule?: string][] = [
  ['app/src/local/a.ts', '../renderer/hooks/x', RESTRICTED],
  ['app/src/local/b.ts', '../main/x', RESTRICTED],
  ['app/src/local/c.ts', '../services/x'],
  ['app/src/preload/a.ts', '../main/x', RESTRICTED],
  ['app/src/preload/b.ts', 'node:fs', 'noNodejsModules'],
  ['app/preload.ts', './src/main/x', RESTRICTED],
  ['app/src/services/a.ts', '../../../servers/start', RESTRICTED],
  ['app/src/services/b.ts', '../local/x', RESTRICTED],
  ['app/src/services/c.ts', '../../testing/testPages', RESTRICTED],
  ['app/src/services/c.test.ts', '../../testing/testPages'],
  ['app/src/shared/a.ts', 'node:path', 'noNodejsModules'],
  ['app/src/shared/b.ts', '../services/x', RESTRICTED],
  ['app/src/utils/a.ts', 'electron', RESTRICTED],
  ['app/src/renderer/a.tsx', 'electron', RESTRICTED],
  ['app/src/renderer/b.tsx', './a.test', RESTRICTED],
  ['app/src/renderer/c.tsx', '../local/x'],
  ['app/src/main/a.ts', '../services/x', RESTRICTED],
  ['app/src/main/b.ts', '../../../shell/main', RESTRICTED],
  ['app/src/main/c.ts', 'vitest', RESTRICTED],
  ['app/src/main/d.ts', 'node:fs'],
  ['app/src/main/egg.ts', './hen', 'noImportCycles'],
  ['app/src/main/hen.ts', './egg', 'noImportCycles'],
]

/** A file, its code, and whether one of our plugins refuses it. */
const PAGE_CODE: [file: string, code: string, isRefused: boolean][] = [
  ['app/src/services/d.ts', "window.addEventListener('usage-updatd', close)", true],
  ['app/src/services/e.ts', "addEventListener('usage-updatd', close)", true],
  ['app/src/services/f.ts', "window.addEventListener('online', close)", false],
  ['app/src/local/d.ts', "window.dispatchEvent(new Event('usage-updatd'))", true],
  ['app/src/renderer/d.tsx', "dispatchEvent(new CustomEvent('usage-updatd'))", true],
  ['app/src/renderer/e.tsx', "localStorage.getItem('theme')", true],
  ['app/src/services/g.ts', "window.localStorage.getItem('theme')", false],
]

/**
 * Filled once by `beforeAll`, since a single lint run covers the files of both tables. The tests
 * only read it.
 */
let findings: string[]

beforeAll(() => {
  const root = mkdtempSync(path.join(os.tmpdir(), 'borders-'))
  const write = (file: string, text: string) => {
    mkdirSync(path.dirname(path.join(root, file)), { recursive: true })
    writeFileSync(path.join(root, file), text)
  }
  // The sample folder is not a repository, so the copy of the configuration leaves out `vcs`,
  // along with the schema reference.
  const { $schema, vcs, ...rules } = JSON.parse(readFileSync('biome.json', 'utf8'))
  write('biome.json', JSON.stringify(rules))
  // The configuration names its plugins by relative path, so each is copied to the same place
  // below the sample folder.
  for (const plugin of rules.plugins) write(plugin, readFileSync(plugin, 'utf8'))
  for (const [file, code] of PAGE_CODE) write(file, code)
  // The import is used, so that it cannot be reported as unused. The tests compare the complete
  // list of errors, and one from another rule would fail them.
  for (const [file, imported] of IMPORTS) write(file, `import { x } from '${imported}'\n\nconsole.log(x)\n`)
  // Must be absolute, because the linter runs with the sample folder as its working directory.
  const biome = path.resolve('node_modules/@biomejs/biome/bin/biome')
  // `spawnSync` does not throw when the program exits with an error code, which is expected here:
  // most samples are meant to be refused.
  const { stdout } = spawnSync(process.execPath, [biome, 'lint', '--reporter=github'], { cwd: root, encoding: 'utf8' })
  // Windows paths get forward slashes, so that they match the file names in the tables.
  findings = stdout.replaceAll('\\', '/').split('\n')
  // Vitest calls the returned function after the last test.
  return () => rmSync(root, { recursive: true })
})

/**
 * Takes the first word that is followed by a comma, so a line starting `::error
 * title=lint/x/noImportCycles,file=` gives `noImportCycles`. The comma after the file name keeps
 * `a.ts` from also matching `a.tsx`.
 */
const rulesThatRefuse = (file: string) =>
  findings
    .filter((line) => line.startsWith('::error') && line.includes(`${file},`))
    .map((line) => /(\w+),/.exec(line)?.[1])

// A row without a rule expects no errors at all, which shows that the rules do not refuse
// permitted imports.
it.each(IMPORTS)('%s importing %s is refused by: %s', (file, _imported, rule) => {
  expect(rulesThatRefuse(file)).toEqual(rule ? [rule] : [])
})

// Findings from plugins carry the name `plugin` instead of a rule's own, so this cannot tell which
// plugin refused the code.
it.each(PAGE_CODE)('%s with %s is refused: %s', (file, _code, isRefused) => {
  expect(rulesThatRefuse(file)).toEqual(isRefused ? ['plugin'] : [])
})
