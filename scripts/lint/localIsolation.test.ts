/*
 * Tests `findCloudImports` on small source trees that `check` writes to a temporary folder. Each
 * tree maps a path to its source, and each chain found comes back as one string, its modules
 * joined by " > ". The trees cover the forms of import, the modules that count as Local or cloud,
 * and the imports that stay allowed.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { findCloudImports } from './localIsolation'

function check(files: Record<string, string>): string[] {
  const folder = mkdtempSync(join(tmpdir(), 'isolation-'))
  onTestFinished(() => rmSync(folder, { recursive: true }))
  for (const [path, source] of Object.entries(files)) {
    mkdirSync(dirname(join(folder, path)), { recursive: true })
    writeFileSync(join(folder, path), source)
  }
  return findCloudImports(folder).map((chain) => chain.join(' > '))
}

test.each([
  "import {\n  send,\n} from '../cloud/client'",
  "import type { Client } from '../cloud/client'",
  "export * from '../cloud/client'",
  "const load = () => import('../cloud/client')",
  "import '../cloud/client.ts'",
])('follows a chain through %s', (source) => {
  // `../services/b` resolves to the folder's `index.ts`. That file also imports `local/a` again,
  // so the search must get past a cycle before it reports the cloud client.
  expect(
    check({
      'local/a.ts': "import { b } from '../services/b'",
      'services/b/index.ts': `import '../../local/a'\n${source}`,
      'services/cloud/client.ts': '',
    }),
  ).toEqual(['local/a.ts > services/b/index.ts > services/cloud/client.ts'])
})

// `openai/resources` is part of a cloud package, while `openai-free` only begins with the same
// letters and must not be reported.
test('covers the Ask view and the prompt handlers, and detects cloud service packages', () => {
  expect(
    check({
      'main/ipc/localPromptHandlers.ts': "import 'openai/resources'\nimport 'openai-free'",
      'renderer/Ask/LocalActionsView.tsx': "import '../../services/textProcessor'",
      'services/textProcessor.ts': '',
    }).sort(),
  ).toEqual([
    'main/ipc/localPromptHandlers.ts > openai/resources',
    'renderer/Ask/LocalActionsView.tsx > services/textProcessor.ts',
  ])
})

// The search starts at Local modules only, so `services/live/front.ts` is never visited here
// although its folder is a cloud one.
test('allows the individual text steps, and cloud code that imports Local modules', () => {
  expect(
    check({
      'local/a.ts': "import '../services/textProcessor/corrections'",
      'services/textProcessor/corrections.ts': '',
      'services/live/front.ts': "import '../../local/a'",
    }),
  ).toEqual([])
})
