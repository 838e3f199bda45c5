/*
 * Runs the update notices in a real page, against a main process and servers whose answers each
 * test sets. A test sets a version policy, opens a page or sends it a focus event so that it
 * checks the policy, and then looks at the banner, the dialog and the messages that reached the
 * main process. Answers that the page needs while it starts have to be set before `open`. Messages
 * pass between processes, so many expectations poll instead of looking once.
 */
import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { findOverflows, pageTest, screenshot } from '../../../../testing/pages'
import type { MainProcess } from '../../../../testing/pages/mainProcess'
import { type AppUpdaterState, DEFAULT_APP_UPDATER_STATE } from '../../../shared/system'

/**
 * The request that `steering` intercepts to make the policy check fail.
 */
const POLICY_PATH = '/automation/webhook/divediruz-version-control'
/**
 * Both the updater's feed and the folder of the manual download.
 */
const VERSIONS = 'http://localhost:3000/backend/storage/v1/object/public/versions'

/**
 * Finds only the notice of an outdated version. A service notice has the role `alert` instead.
 */
const banner = (page: Page) => page.getByRole('region', { name: 'Update available' })
/**
 * Makes the page check the policy again, as when the user returns to the window.
 */
const comeBack = (page: Page) => page.evaluate(() => window.dispatchEvent(new Event('focus')))
/**
 * The first argument of the latest message, or undefined if none was sent.
 */
const trayDot = (main: MainProcess) => main.received('app-updater:set-tray-badge').at(-1)?.[0]

/** Returns a function that moves the updater to another state. */
function runOnMac(main: MainProcess) {
  // Shared by the answers and the returned function, so a page that asks later gets the same state
  // as one that was told.
  let state: AppUpdaterState = { ...DEFAULT_APP_UPDATER_STATE, supported: true }
  main.answer('get-platform', () => 'darwin')
  main.answer('app-updater:get-state', () => state)
  main.answer('app-updater:set-feed-url', () => state)
  // Never settles, so the download stays under way and the phase changes only when a test moves
  // it.
  main.answer('app-updater:check-and-download', () => new Promise(() => {}))
  return (changes: Partial<AppUpdaterState>) => {
    state = { ...state, ...changes }
    return main.send('app-updater-state', state)
  }
}

pageTest(
  'on Windows an outdated version leads to the Store, and the tray points to it',
  async ({ open, main, servers }) => {
    main.answer('get-platform', () => 'win32')
    servers.automation.setVersionPolicy({
      latestVersion: '9.0.0',
      windowsStoreProductId: '9ABCDEFGH123',
      message: 'Read [what is new](https://github.com/notes) first.',
    })
    const page = await open('/history')
    await banner(page).getByText('Read what is new first.').waitFor()
    // Checks the order too: the Store button comes first, then the link taken out of the message.
    expect(await banner(page).getByRole('button').allTextContents()).toEqual(['Open Microsoft Store', 'what is new'])
    await expect.poll(() => trayDot(main)).toBe(true)

    const store = page.getByRole('button', { name: 'Open Microsoft Store' })
    // Asks the page to draw attention to the update, which puts a ring around the main button.
    await main.send('app-update-reveal')
    await expect.poll(() => store.getAttribute('class')).toContain('ring-2')
    await screenshot(page, 'update-attention')
    await store.click()
    // The click itself ends the highlight.
    expect(await store.getAttribute('class')).not.toContain('ring-2')

    // From here on opening a link fails, and the user has to be told.
    main.answer('shell-open-external', () => ({ success: false, error: 'Unauthorized domain' }))
    await page.getByRole('button', { name: 'what is new' }).click()
    await page.getByText('The link could not be opened.').waitFor()
    // Holds both attempts, including the one that failed.
    expect(main.received('shell-open-external').flat()).toEqual([
      'ms-windows-store://pdp/?productid=9ABCDEFGH123',
      'https://github.com/notes',
    ])
  },
)

pageTest('on macOS the banner starts the update, follows it and offers a retry', async ({ open, main, servers }) => {
  const moveTo = runOnMac(main)
  servers.automation.setVersionPolicy({ latestVersion: '9.0.0' })
  const page = await open('/history')
  const buttons = () => banner(page).getByRole('button').allTextContents()
  await page.getByRole('button', { name: 'Download manually' }).click()
  await page.getByRole('button', { name: 'Update now' }).click()
  await expect.poll(() => main.received('app-updater:check-and-download')).toHaveLength(1)
  // The only link opened is that of the manual download: starting the update opens none.
  expect(main.received('shell-open-external')).toEqual([[`${VERSIONS}/vudedir-latest-x64.dmg`]])
  expect(main.received('app-updater:set-feed-url')[0]).toEqual([VERSIONS])

  // Progress beyond the end is shown as 100%.
  await moveTo({ phase: 'downloading', progressPercent: 104.6 })
  await banner(page).getByText('100%').waitFor()
  // While the update runs there is nothing to start, but the manual way stays open.
  expect(await buttons()).toEqual(['Download manually'])

  // Only the first line of the error is for the user. The exact match would fail if the headers
  // were shown with it.
  await moveTo({ phase: 'error', error: 'The signature does not match\nHeaders: {}' })
  await page.getByText('The signature does not match', { exact: true }).waitFor()
  expect(await banner(page).getByRole('status').textContent()).toBe('The update couldn’t be completed.')
  expect(await buttons()).toEqual(['Retry update', 'Download manually'])

  // `moveTo` merges its changes into the state, so the earlier error has to be emptied explicitly.
  await moveTo({ phase: 'installing', error: '' })
  await banner(page).getByText('Vudedir will close and reopen automatically.').waitFor()
})

pageTest(
  'a blocked version covers even the sign-in screen until the policy allows it',
  async ({ open, main, servers }) => {
    servers.automation.setVersionPolicy({ minSupportedVersion: '9.0.0' })
    const page = await open('/', { account: null })
    const dialog = page.getByRole('alertdialog', { name: 'Update Required' })
    await dialog.getByText('Please update to at least 9.0.0.').waitFor()
    // Neither the keys nor a click beside the dialog may close it. Enter would also quit the app
    // if the exit button had the focus, which the empty `quit-app` list rules out.
    await page.keyboard.press('Escape')
    await page.keyboard.press('Enter')
    await page.mouse.click(5, 300)
    expect(main.received('quit-app')).toEqual([])
    await dialog.getByRole('button', { name: 'Exit App' }).click()
    await expect.poll(() => main.received('quit-app')).toHaveLength(1)
    expect(trayDot(main)).toBe(true)

    // Without a minimum version, this policy no longer blocks the running one.
    servers.automation.setVersionPolicy({ latestVersion: '9.0.0' })
    await comeBack(page)
    await dialog.waitFor({ state: 'detached' })
    expect(trayDot(main)).toBe(false)
  },
)

pageTest('a version that is blocked while a form is open can still be left', async ({ open, main, servers }) => {
  // The form's dialog is open before the block arrives, so the exit button has to be clickable on
  // top of another dialog.
  const page = await open('/')
  await page.getByRole('button', { name: 'Share feedback' }).click()
  await page.getByRole('dialog').waitFor()
  servers.automation.setVersionPolicy({ minSupportedVersion: '9.0.0' })
  await comeBack(page)
  await page.getByRole('button', { name: 'Exit App' }).click()
  await expect.poll(() => main.received('quit-app')).toHaveLength(1)
})

pageTest(
  'an unreachable policy shows nothing, and a dismissed notice returns with the next check',
  async ({ open, servers }) => {
    servers.automation.setVersionPolicy({ status: 'disabled' })
    // The body would be a valid policy, but the status of 503 makes the check a failure.
    servers.steering.tell({ path: POLICY_PATH, answer: { status: 503, body: { status: 'disabled' } } })
    let failedCheck: Promise<unknown> | undefined
    const page = await open('/history', {
      async prepare(page) {
        // Has to wait from before the page loads, or the response could pass unnoticed.
        failedCheck = page.waitForResponse((response) => response.url().endsWith(POLICY_PATH))
      },
    })
    await failedCheck
    // The click succeeds only if nothing covers the page.
    await page.getByRole('heading', { name: 'History' }).click()
    expect(await page.getByRole('alertdialog').count()).toBe(0)

    // The policy is replaced before the steered answer is dropped, so the next check finds the new
    // one.
    servers.automation.setVersionPolicy({ status: 'maintenance' })
    servers.steering.forget()
    await comeBack(page)
    const notice = page.getByRole('alert', { name: 'Service notice' })
    await notice.waitFor()
    await screenshot(page, 'service-notice')
    await notice.getByRole('button', { name: 'Dismiss banner' }).click()
    await notice.waitFor({ state: 'detached' })
    // Dismissing lasts only until the next check, although the policy is the same.
    await comeBack(page)
    await notice.getByText('Vudedir is under maintenance.').waitFor()
  },
)

pageTest('a window in the background gets one notification for each version', async ({ open, main, servers }) => {
  // Supplies a supported updater, which the click on the notification needs in order to start a
  // download.
  runOnMac(main)
  main.answer('system-notification:show', () => ({ shown: true }))
  servers.automation.setVersionPolicy({ latestVersion: '9.0.0' })
  const page = await open('/history', {
    settings: { update_notification_last_version: '9.0.0' },
    // Makes the page believe that it is in the background. The script runs before the page's own.
    prepare: (page) => page.addInitScript(() => Object.assign(document, { hasFocus: () => false })),
  })
  await banner(page).waitFor()

  // Both rounds announce 9.1.0 and differ only in the message, so the second must not notify
  // again.
  for (const message of ['See [the notes](https://github.com).', 'The same version again.']) {
    servers.automation.setVersionPolicy({ latestVersion: '9.1.0', message })
    await comeBack(page)
    await banner(page).getByText(message.slice(0, 3)).first().waitFor()
    await expect.poll(() => main.received('system-notification:show')).not.toEqual([])
  }
  await main.send('system-notification-click', { id: 'app-update' })
  await expect.poll(() => main.received('app-updater:check-and-download')).toHaveLength(1)
  // Exactly one: 9.0.0 is already noted in the settings, and 9.1.0 counts once. The body has the
  // link's text without its address.
  expect(main.received('system-notification:show')).toEqual([
    [{ id: 'app-update', title: 'Update available', body: 'See the notes.' }],
  ])
})

pageTest('banner and dialog fit in French and German', async ({ open, main, servers }) => {
  const moveTo = runOnMac(main)
  // Two rounds cover both languages, both themes, and the banner with and without a running
  // download.
  for (const look of [
    { theme: 'light', language: 'fr' },
    { theme: 'dark', language: 'de' },
  ] as const) {
    // Set before the page opens, which then reads it through `app-updater:get-state`.
    await moveTo({ phase: look.theme === 'dark' ? 'downloading' : 'idle', progressPercent: 42 })
    servers.automation.setVersionPolicy({ latestVersion: '9.0.0' })
    const page = await open('/history', look)
    await page.getByText(/9\.0\.0 (est disponible|ist verfügbar)/).waitFor()
    expect(await findOverflows(page)).toEqual([])
    await screenshot(page, 'update-banner')
    // Turns the notice into a block while the page is open, so the dialog is seen in the same
    // look.
    servers.automation.setVersionPolicy({ minSupportedVersion: '9.0.0' })
    await comeBack(page)
    await page.getByRole('alertdialog').waitFor()
    await screenshot(page, 'update-blocked')
  }
})
