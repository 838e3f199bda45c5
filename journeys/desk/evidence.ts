import { copyFileSync, existsSync, mkdirSync, readFileSync, rmSync } from 'node:fs'
import { basename, join } from 'node:path'
import type { TestContext } from 'vitest'
import { repository } from '../../scripts/install.mjs'
import type { Desk } from '.'

const REPORTED_LINES = 15
const REPORTED_LINE_LENGTH = 160

/** Saves a screenshot and the logs of a failed test. */
export function keepEvidence(desk: Desk, title: string, hasFailed: boolean) {
  const folder = join(repository, 'journeys/failed', title.replace(/[^\w-]+/g, '-'))
  rmSync(folder, { recursive: true, force: true })
  if (!hasFailed) return
  mkdirSync(folder, { recursive: true })
  desk.savePicture(join(folder, 'screen.png'))
  for (const log of desk.logs.filter(existsSync)) copyFileSync(log, join(folder, basename(log)))
  console.error(`Screenshot and logs: ${folder}`)
}

/** Adds the focused window and the end of two logs to a test's failure, because CI keeps only the printed output. */
export async function explainFailure(desk: Desk, { result }: TestContext['task']) {
  const [failure] = result?.errors ?? []
  if (!failure) return
  const logs = desk.logs.filter((log) => ['letter.log', 'main.log'].includes(basename(log)) && existsSync(log))
  failure.message += ['', `Focused window: ${await desk.focusedWindow()}`, ...logs.map(endOf)].join('\n\n')
}

function endOf(log: string) {
  const lines = readFileSync(log, 'utf8').trimEnd().split('\n').slice(-REPORTED_LINES)
  return [`${basename(log)}:`, ...lines.map((line) => line.slice(0, REPORTED_LINE_LENGTH))].join('\n')
}
