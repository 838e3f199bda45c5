import { copyFileSync, existsSync, mkdirSync, rmSync } from 'node:fs'
import { basename, join } from 'node:path'
import { repository } from '../../scripts/install.mjs'
import type { Desk } from '.'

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
