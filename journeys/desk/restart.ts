import { until } from './until'
import type { Vudedir } from './vudedir'

/** Restarts the application, as its task in the task bar does. Answers its new main page. */
export async function restart(vudedir: Vudedir) {
  const page = await vudedir.mainPage()
  // More than once, because the application takes no second restart for some seconds.
  await until('the restart', async () => {
    await vudedir.startAgain('--jump-task=restart-application')
    return page.isClosed()
  })
  return vudedir.mainPage()
}
