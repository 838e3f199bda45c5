import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { otherPage } from './desk/otherPage'
import { signIn } from './desk/signIn'
import { journey } from './journey'

journey(
  'every window is notified exactly once of an account change and a setting change',
  async ({ vudedir, servers }) => {
    const main = await vudedir.mainPage()
    const [button, menu] = [await otherPage(main, '/microphone.html'), await otherPage(main, '/prompt-dropdown.html')]
    const heard = await Promise.all([main, button, menu].map(listen))
    const allHear = (...news: unknown[]) =>
      expect.poll(() => Promise.all(heard.map((each) => each.jsonValue()))).toEqual([news, news, news])

    await signIn(main, servers)
    const account = await main.evaluate(() => localStorage.getItem('vudedir-active-namespace'))
    await allHear(account)
    // The menu is parked off screen, out of the pointer's reach. If windows echoed updates, two quick changes would loop
    // forever.
    await menu.getByRole('button', { name: 'Formal' }).evaluate(async (formal: HTMLElement) => {
      formal.click()
      await Promise.resolve()
      formal.click()
    })
    await allHear(account, 'formal', null)
    await main.getByTitle('Logout').click()
    await allHear(account, 'formal', null, 'anon')
  },
)

/** Records the account and dictation style updates that a page receives from now on. */
function listen(page: Page) {
  return page.evaluateHandle(() => {
    const heard: unknown[] = []
    addEventListener('storage-namespace-changed', (event) => heard.push((event as CustomEvent).detail))
    window.desktopAPI.onSettingsUpdate((_event, key, value) => key === 'dictationStyleMode' && heard.push(value))
    return heard
  })
}
