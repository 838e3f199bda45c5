/*
 * Opens the app's windows in their various states and searches each state for accessibility
 * barriers. Every test takes the audit fixture, passes its prepare function to open, brings the
 * page into a state by keyboard or by messages from the main process, and then calls check. The
 * order matters throughout: a check must not start while the previous state is still on screen, so
 * the tests wait for old content to go as well as for new content to come.
 */
import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { seedCloudUsage } from '../../testing/cloudUsage'
import { pageTest, screenshot } from '../../testing/pages'
import { findBarriers } from '../../testing/pages/accessibility'
import { answerLocalModels } from '../../testing/pages/localModels'
import { NEW_USER } from '../../testing/pages/onboarding'
import { createContextSessionStore } from '../shared/contextSession'
import type { HistoryEntry } from '../shared/historyEntry'
import { routeAction } from '../shared/localTextActions'

/** `check` reports every barrier without ending the test. `prepare` collects console errors, which fail it too. */
const test = pageTest.extend('audit', ({ task: _ }, { onCleanup }) => {
  // One list serves all the pages a test opens. It is compared at cleanup, so errors logged after
  // the last check count too.
  const errors: string[] = []
  onCleanup(() => expect(errors).toEqual([]))
  return {
    async prepare(page: Page) {
      page.on('console', (message) => {
        if (message.type() === 'error') errors.push(`${message.text()} (${message.location().url})`)
      })
    },
    async check(page: Page, name: string, area?: string) {
      // The locator is resolved again on each attempt, so this waits until no busy or pulsing
      // element is left, not just for the first one to go.
      await page.locator('[aria-busy=true], .animate-pulse').first().waitFor({ state: 'detached' })
      expect.soft(await findBarriers(page, area), name).toEqual([])
    },
  }
})

/**
 * Four minutes, because one test audits many states in turn.
 */
const SLOW = { timeout: 240_000 }

/**
 * The index keeps the entries apart: the completed one is the newest and has recording 1, the
 * failed one is 1 ms older with recording 2, and the cancelled one 2 ms older with recording 3.
 * Recordings count from 1 because the dialog test skips an audioTimestamp of 0.
 */
const history = (['completed', 'failed', 'cancelled'] as const).map(
  (status, index): HistoryEntry => ({
    timestamp: Date.now() - index,
    audioTimestamp: index + 1,
    status,
    text: status === 'completed' ? 'See you on Friday.' : '',
  }),
)
/**
 * The finished item in the queue below refers to this entry by its timestamp, 1000.
 */
const FILE: HistoryEntry = { timestamp: 1000, text: 'We looked at the budget.', kind: 'file' }
const settings = {
  custom_glossary: { 'super base': 'Supabase' },
  custom_commands: { 'my email': 'ada@example.com' },
  local_dictation_usage: { words: 1200, seconds: 600 },
  file_transcription_queue: [
    { name: 'Talk.mp3', size: 5, fingerprint: 'talk', status: 'done', historyTimestamp: FILE.timestamp },
  ],
}

const tabs = (...names: string[]) => names.map((tab) => `/settings?tab=${tab}`)
const IN_EVERY_MODE = ['/usage', '/prompts', '/file-transcription', ...tabs('basic', 'audio', 'advanced', 'account')]
/**
 * Home is checked separately. Beyond it, cloud visits 13 routes, bring-your-key 7 and local 8.
 */
const ROUTES = {
  cloud: [...IN_EVERY_MODE, '/history', '/glossary', '/commands', '/memory', '/providers', ...tabs('interface')],
  'bring-your-key': IN_EVERY_MODE,
  local: [...IN_EVERY_MODE, '/glossary'],
}

for (const mode of ['cloud', 'bring-your-key', 'local'] as const) {
  test(`the pages are accessible: ${mode}`, SLOW, async ({ open, main, servers, account, audit }) => {
    await seedCloudUsage(servers, account, { at: Date.now(), minutes: 12, words: 1500 })
    main.secrets.openAiKey = 'sk-test'
    const page = await open('/', { mode, settings, history: [FILE, ...history], prepare: audit.prepare })
    // Settings can match twice, by heading and by tab panel. The last match is the panel, which
    // changes with the tab even where the heading stays.
    const content = page.locator('main h1, main [role=tabpanel]:visible').last()
    await content.waitFor()
    await audit.check(page, '/')

    for (const route of ROUTES[mode]) {
      // The previous page stays until the next has loaded.
      const previous = await content.elementHandle()
      // The handle above was taken before this message and stays tied to the old element. A
      // locator would be resolved anew and could match the new page. Without the wait for the old
      // element to go, the audit could examine the previous page under the new route's name.
      await main.send('navigate-to', route)
      await previous?.waitForElementState('hidden')
      await content.waitFor()
      await audit.check(page, route, 'main')
      // Some routes open with a dialog over them. The page is then checked twice: once as it
      // opens, and again after Escape, when the content behind is reachable.
      if (!(await page.getByRole('dialog').count())) continue
      await page.keyboard.press('Escape')
      await audit.check(page, `${route} behind its dialog`, 'main')
    }
  })
}

test('dialogs are accessible, close by keyboard and return the focus', SLOW, async ({ open, main, audit }) => {
  // With a speech model, Local mode would turn on without its dialog.
  answerLocalModels(main, { installed: [] })
  // The recordings can be empty, because the dialog for a new transcript is only opened and
  // dismissed.
  for (const { audioTimestamp } of history) if (audioTimestamp) main.recordings.set(audioTimestamp, new Uint8Array())
  const page = await open('/', { settings, history, prepare: audit.prepare })
  const dialog = page.locator('[role=dialog], [role=alertdialog]')
  for (const [route, name] of [
    ['/', /feedback/i],
    ['/history', /Clear history/],
    ['/history', /Regenerate transcript/],
    ['/prompts', /Add prompt/],
    ['/commands', /Add command/],
    ['/providers', /Vudedir Local/],
    ['/providers', /Bring Your Own Key/],
    ['/settings?tab=account', /Delete Account/],
    ['/settings?tab=account', /Turn on encrypted sync/],
    ['/settings?tab=account', /Manage Routing/],
    ['/settings?tab=account', /Download Data/],
    ['/settings?tab=account', /Import Backup/],
    ['/settings?tab=account', /Delete Local Data/],
  ] as const) {
    await main.send('navigate-to', route)
    // The pattern is tested against a plain label, so this is true for the Download Data row only.
    // The section is opened once, and the rows after it run with what that left open, so their
    // order matters.
    if (name.test('Download Data')) await page.getByRole('button', { name: 'Local data and backup' }).press('Enter')
    // A handle keeps hold of the very button that was pressed. The focus check below compares that
    // element with the active one, so it also fails if the button was replaced while the dialog
    // was open.
    const opener = await page.locator('main').getByRole('button', { name }).first().elementHandle()
    await opener?.press('Enter')
    await dialog.waitFor()
    await audit.check(page, `${route} ${name}`)
    // Only its buttons close the routing dialog.
    if (name.test('Manage Routing')) await dialog.getByRole('button', { name: 'Cancel' }).press('Enter')
    else await page.keyboard.press('Escape')
    await dialog.waitFor({ state: 'detached' })
    // Polled, because the focus may return a moment after the dialog has left the page.
    await expect.poll(() => opener?.evaluate((it) => it === document.activeElement), { message: `${name}` }).toBe(true)
  }
})

test('the dialog for a missing API key is accessible and leads to Settings', SLOW, async ({ open, main, audit }) => {
  const page = await open('/', { mode: 'bring-your-key', prepare: audit.prepare })
  // The setup steps show that the page has rendered before the message below is sent.
  await page.getByText('0 of 2 steps').waitFor()
  await main.send('toggle-recording', true, 'transcription', {})
  const dialog = page.getByRole('alertdialog', { name: /OpenAI/ })
  await dialog.waitFor()
  await audit.check(page, 'API key required')
  await screenshot(page, 'api-key-required')

  await dialog.getByRole('button', { name: /settings/i }).press('Enter')
  await dialog.waitFor({ state: 'detached' })
  // The outer list holds the messages and the inner one their arguments, so this demands exactly
  // one request with one path.
  await expect.poll(() => main.received('open-settings-panel')).toEqual([['/settings?tab=advanced']])
})

test('release notes and update notices are accessible', SLOW, async ({ open, main, servers, audit }) => {
  const { prepare, check } = audit
  await servers.backend.database.exec(
    `insert into changelog_entries (release_version, date, title, summary, details, is_published) values
     ('1.0.0', '2026-01-05', 'First release', 'Dictate anywhere.', '["Press a key and speak."]', true),
     ('1.1.0', '2026-02-05', 'Faster', 'Less waiting.', '["Dictation starts sooner."]', true)`,
  )
  main.answer('get-app-version', () => '1.1.0')
  main.answer('get-platform', () => 'win32')
  // The app is 1.1.0 and the user has seen everything up to 1.0.0, so the notes for 1.1.0 open by
  // themselves. Those for 1.0.0 appear only under the previous updates.
  const deviceSettings = { vudedir_whats_new_v1: { baselineVersion: '1.0.0', seenThroughVersion: '1.0.0' } }
  let page = await open('/', { deviceSettings, prepare })
  await page.getByText('Dictation starts sooner.').waitFor()
  await check(page, "What's new")
  await page.getByRole('button', { name: 'Previous updates' }).press('Enter')
  await page.getByText('First release').waitFor()
  await check(page, 'previous updates')
  // Unless it is dismissed, the dialog returns at the next start and covers the banner.
  await page.keyboard.press('Escape')
  await page.getByRole('dialog').waitFor({ state: 'detached' })

  // A latest version of 9.0.0 against the app's 1.1.0 gives the banner, which can be ignored.
  // Raising the minimum to 9.0.0 as well, further down, makes 1.1.0 unsupported and brings up the
  // required update instead. Each policy is set before the page that should meet it is opened.
  const policy = { latestVersion: '9.0.0', windowsStoreProductId: '9ABCDEFGH123' }
  servers.automation.setVersionPolicy(policy)
  page = await open('/history', { prepare })
  await page.getByRole('region', { name: 'Update available' }).waitFor()
  await page.locator('main h1').waitFor()
  await check(page, 'update banner')

  servers.automation.setVersionPolicy({ ...policy, minSupportedVersion: '9.0.0' })
  page = await open('/history', { prepare })
  await page.getByRole('alertdialog', { name: 'Update Required' }).waitFor()
  await check(page, 'required update')
})

test('the sign-in and the onboarding are accessible', SLOW, async ({ open, audit: { prepare, check } }) => {
  const signIn = await open('/', { account: null, prepare })
  await signIn.getByLabel('Email address').waitFor()
  await check(signIn, 'sign-in')

  const page = await open('/', { ...NEW_USER, prepare })
  // The step's heading names the check, so a failure says which step it belongs to. The exact
  // match keeps a short name such as Next from finding a longer one.
  async function checkThenPress(name: string) {
    const button = page.getByRole('button', { name, exact: true })
    await button.waitFor()
    await check(page, `${await page.locator('h1').first().textContent()}`)
    await button.press('Enter')
  }
  // The path takes in the detour for a silent microphone: the answer that nothing moves, the new
  // check, and only then the confirmation.
  for (const name of ['Allow microphone', "It's not moving", 'Check again', "Yes, it's moving", 'Continue']) {
    await checkThenPress(name)
  }
  // Typed key by key, so the page gets real key events. The insertText call further down raises
  // only an input event, with no keys pressed.
  await page.getByRole('textbox').pressSequentially('Hello', { delay: 50 })
  for (const name of ['Send message', 'Next', 'Next', 'Next', "Got it, let's start", 'Next', 'Select the text']) {
    await checkThenPress(name)
  }
  await page.keyboard.insertText('The report will be ready on Friday.')
  await checkThenPress('Finish setup')
  await page.getByRole('button', { name: 'Reddit' }).press('Space')
  await checkThenPress('Continue')
  // The last step has no button to wait for, so the old step must be gone before the check.
  await page.getByRole('button', { name: 'Reddit' }).waitFor({ state: 'detached' })
  await check(page, 'shortcuts')
})

test('the Ask window is accessible', SLOW, async ({ open, main, audit: { prepare, check } }) => {
  const page = await open('ask', { size: { width: 420, height: 560 }, prepare })
  // A message sent before the window reports that it is ready could find no listener.
  await expect.poll(() => main.received('ask-window:ready')).toHaveLength(1)
  // The answer holds a fenced code block, so the audit covers rendered code as well as plain text.
  const turn = { question: 'How do I light it?', answer: 'Like this:\n```js\nlamp.light()\n```' }
  await main.send('ask:answer', {
    ...turn,
    answerId: 'first',
    sessionId: 'one',
    selectedText: 'The lamp is out.',
    insertionTargetId: 'letter',
    insertionState: { targetId: 'letter', inserting: false },
    contextAdded: true,
    snapshot: { ...createContextSessionStore().getSnapshot(), active: true, id: 'one', itemCount: 1 },
  })
  // The error arrives after the answer, and the alert is awaited so that the check includes it.
  await main.send('ask:status', { phase: 'error', code: 'rateLimited' })
  await page.getByRole('alert').waitFor()
  await check(page, 'answer')

  await main.send('ask:show-recents')
  // The navigation appears before its entries do, so the list is sent, and awaited, as a second
  // step.
  await page.getByRole('navigation').waitFor()
  await main.send('ask:recents', [
    { timestamp: 1, sessionId: 'one', kind: 'conversation', title: 'Lamps', turnCount: 1, lastActivityAt: 1 },
  ])
  await page.getByText('Lamps').waitFor()
  await check(page, 'recents')

  const selected = { selection: 'The lamp is out.', selectionVersion: 1 }
  // This must be in place before the mode changes below. The selection and its version are shared
  // by the state and its single turn, so the two agree, and the route is computed from the
  // question by the app's own function.
  main.answer('local-actions:get-state', () => ({
    ...selected,
    id: 'one',
    selectionTooLong: false,
    result: turn.answer,
    draftResult: '',
    turns: [{ ...turn, ...selected, id: 'first', route: routeAction({ command: turn.question }) }],
    pendingRequest: null,
    phase: 'result',
    error: null,
    contextEnabled: true,
    canInsert: true,
  }))
  await main.send('ask:mode', 'local-actions')
  // The recents must be gone first, or the check could still cover the earlier view.
  await page.getByText('Lamps').waitFor({ state: 'detached' })
  await page.getByText(turn.question).waitFor()
  await check(page, 'Local Ask')
})

test('the floating button, its menus and its notice are accessible', SLOW, async ({ open, main, audit }) => {
  const { prepare, check } = audit
  const button = await open('microphone', { mode: 'bring-your-key', prepare })
  await button.getByRole('button').first().waitFor()
  await check(button, 'floating button')

  const menu = await open('promptDropdown', { prepare })
  await menu.getByRole('button').first().waitFor()
  await check(menu, 'menu')

  const submenu = await open('promptSubmenu', { prepare })
  for (const kind of ['prompts', 'languages', 'model'] as const) {
    // As with the pages, the old element is held so that its disappearance proves the switch. This
    // relies on each kind rendering a main element of its own.
    const previous = await submenu.locator('main').elementHandle()
    await main.send('prompt-submenu-state', { kind, visible: true })
    await previous?.waitForElementState('hidden')
    await check(submenu, kind)
  }

  const notice = await open('tooltip', { prepare })
  await expect
    .poll(async () => {
      // Sent again on every attempt, since a message that arrives before the window listens is
      // lost. The expected count of 2 is the action and the dismissal.
      await main.send('tooltip-content', {
        message: 'No microphone was found.',
        button: { action: 'open-audio-settings', label: 'Open settings' },
        dismissLabel: 'Dismiss',
      })
      return notice.getByRole('button').count()
    })
    .toBe(2)
  await check(notice, 'notice')
})
