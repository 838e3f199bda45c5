import { until } from './until'
import type { Vudedir } from './vudedir'

/** Restarts the application like its jump list task does. Returns the new main page. */
export async function restart(vudedir: Vudedir) {
  const page = await vudedir.mainPage()
  // Retries, because the application ignores a second restart for a few seconds.
  await until('the restart', async () => {
    await vudedir.startAgain('--jump-task=restart-application')
    return page.isClosed()
  })
  return vudedir.mainPage()
}
