import { copyFileSync, existsSync, mkdirSync, rmSync } from 'node:fs'
import { basename, join } from 'node:path'
import { repository } from '../../scripts/install.mjs'
import type { Desk } from '.'

/** What helps to understand a failure: the screen and the logs as they are at its end. */
export function keepEvidence(desk: Desk, title: string, hasFailed: boolean) {
  const folder = join(repository, 'journeys/failed', title.replace(/[^\w-]+/g, '-'))
  rmSync(folder, { recursive: true, force: true })
  if (!hasFailed) return
  mkdirSync(folder, { recursive: true })
  desk.savePicture(join(folder, 'screen.png'))
  for (const log of desk.logs.filter(existsSync)) copyFileSync(log, join(folder, basename(log)))
  console.error(`Its screen and logs: ${folder}`)
}
