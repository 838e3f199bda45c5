/*
 * Opens the History page repeatedly with a short and a long history in the same application, and
 * compares the median times. Each round measures both sizes, so a change in machine load affects
 * them alike.
 */
import { join } from 'node:path'
import type { Page } from 'playwright-core'
import { openDesk } from '../../journeys/desk'
import { startWriting } from '../../journeys/desk/writer'
import { startServers } from '../../servers/start'
import { againstLimit } from './limit'
import { reloadWithHistory } from './longHistory'
import { median } from './median'

const RUNS = 9
/** A hundred times the entries may take this many times as long. */
const LIMIT = 3

/** The time from navigation until the History page has painted its rows, with 10,000 entries compared to 100. */
export async function measureHistoryPage(built: string) {
  const servers = await startServers({ pagesFolder: join(built, 'app/build/pages') })
  const desk = await openDesk()
  const { page } = await startWriting(desk, servers, built)
  const times = new Map([100, 10_000].map((count) => [count, [] as number[]]))
  for (let run = 0; run < RUNS; run++) {
    for (const [count, measured] of times) {
      await reloadWithHistory(page, count)
      measured.push(await timeToOpen(page))
    }
  }
  await desk.close()
  await servers.stop()

  // A Map keeps its insertion order, so the times for 100 entries come first.
  const [few = 0, many = 0] = [...times.values()].map(median)
  return `History page with 10,000 entries: ${(many / few).toFixed(2)} times as long as with 100 (${Math.round(many)} ms, ${Math.round(few)} ms), ${againstLimit(many / few, LIMIT)}`
}

const timeToOpen = (page: Page) =>
  page.evaluate(async () => {
    const start = performance.now()
    window.location.hash = '/history'
    // Looks once per frame for the checkbox of a first row.
    while (!document.querySelector('main li [role=checkbox]')) await new Promise(requestAnimationFrame)
    // Frame callbacks run before their frame is painted, so the rows are painted only by the
    // following one.
    await new Promise(requestAnimationFrame)
    return performance.now() - start
  })
