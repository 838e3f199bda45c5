/*
 * Tests the Ask page in its local mode, where the page draws a state object sent by the main
 * process. A helper opens the page, switches its mode and returns a function that pushes a
 * complete state. The tests answer the page's requests with chosen results, then check the drawn
 * text, the input field and the recorded messages. Since the main process is simulated, a phase
 * changes only when a test sends the next state.
 */
import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { LOOKS, type Open, type OpenOptions, pageTest, screenshot } from '../../../../../testing/pages'
import type { MainProcess } from '../../../../../testing/pages/mainProcess'
import type { LocalActionsState, LocalAskTurn } from '../../../../shared/localActions'
import { routeAction } from '../../../../shared/localTextActions'

const SELECTION =
  'The lighthouse keeper were late, and so the lamp was not lit until the first boats had passed the rocks.'
/**
 * selectionVersion matches the one in the empty state below, so this turn counts as made for the
 * current selection.
 */
const TURN: LocalAskTurn = {
  id: 'first',
  route: routeAction({ command: 'Is this sentence correct?' }),
  question: 'Is this sentence correct?',
  answer: 'Not quite: “keeper” is singular, so the verb should be “was”.',
  selection: SELECTION,
  selectionVersion: 1,
}
const PENDING = { id: '2', route: routeAction({ command: 'Why?' }), question: 'Why?' }
/**
 * The base of each state shown: idle, without turns or error, with context on and insertion
 * allowed.
 */
const EMPTY: LocalActionsState = {
  id: 'one',
  selection: '',
  selectionVersion: 1,
  selectionTooLong: false,
  result: '',
  draftResult: '',
  turns: [],
  pendingRequest: null,
  phase: 'idle',
  error: null,
  contextEnabled: true,
  canInsert: true,
}
/**
 * "satisfies" checks the fields against the state type but keeps them known as present, so
 * spreading them over the base stays exact.
 */
const ANSWERED = {
  selection: SELECTION,
  turns: [TURN],
  result: TURN.answer,
  phase: 'result',
} satisfies Partial<LocalActionsState>

/** The window was in Cloud mode before, as after a switch of the service mode. */
async function openChat(open: Open, main: MainProcess, options: OpenOptions = {}) {
  const page = await open('ask', { size: { width: 420, height: 560 }, ...options })
  await expect.poll(() => main.received('ask-window:ready')).toHaveLength(1)
  let state: LocalActionsState | null = null
  // The callback reads the variable at the time of the request, so the page gets the latest state
  // whenever it asks, and null before the first one is shown.
  main.answer('local-actions:get-state', () => state)
  await main.send('ask:mode', 'local-actions')
  // Changes are laid over the empty base, not over the previous state. A second call without the
  // earlier fields therefore drops them: show() after a thinking phase returns to idle with no
  // pending request.
  function show(changes: Partial<LocalActionsState> = {}) {
    state = { ...EMPTY, ...changes }
    return main.send('local-actions:state', state)
  }
  return { page, show, field: page.getByRole('textbox') }
}

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })

pageTest('restores a refused or failed question, but not a stopped one', async ({ open, main }) => {
  const { page, show, field } = await openChat(open, main)
  await show()
  // False stands for a request that was refused without an error; the question must come back into
  // the field.
  main.answer('local-actions:run', () => false)
  await field.fill('Why?')
  await field.press('Enter')
  await expect.poll(() => main.received('local-actions:run')).toMatchObject([[{ sessionId: 'one', command: 'Why?' }]])
  await expect.poll(() => field.inputValue()).toBe('Why?')

  // A rejected request must do two things: show the general error and keep the question.
  main.answer('local-actions:run', () => Promise.reject(new Error('Local action is no longer active')))
  await field.press('Enter')
  await page.getByText('The action could not finish.').waitFor()
  expect(await field.inputValue()).toBe('Why?')

  // Holds the reply open so that the test can settle it after Stop, the order in which a late
  // refusal could wrongly bring the question back.
  let refuse = () => {}
  main.answer('local-actions:run', () => new Promise((resolve) => (refuse = () => resolve(false))))
  await field.press('Enter')
  await show({ phase: 'thinking', pendingRequest: PENDING })
  await button(page, 'Stop').click()
  await expect.poll(() => main.received('local-actions:cancel')).toHaveLength(1)
  refuse()
  await show()
  // The voice button replaces Stop once the idle state is drawn; only then does an empty field
  // show that nothing was restored.
  await button(page, 'Ask by voice').waitFor()
  expect(await field.inputValue()).toBe('')
})

pageTest('offers Insert and the repeat of a preset for the current selection only', async ({ open, main }) => {
  main.answer('local-actions:insert', () => true)
  main.answer('local-actions:run', () => true)
  const { page, show, field } = await openChat(open, main)
  const route = routeAction({ button: 'translate', targetLanguage: 'de' })
  // The earlier turn has selectionVersion 0 while the state has 1, so its Insert button is
  // disabled. The second turn matches and stays usable.
  await show({ ...ANSWERED, turns: [{ ...TURN, id: 'earlier', route, selectionVersion: 0 }, TURN] })
  await page.getByText('Translate · German').waitFor()
  expect(await button(page, 'Insert').first().isDisabled()).toBe(true)
  await button(page, 'Insert').last().click()
  // Playwright's click fails when several elements match, so this also shows that just one Repeat
  // is offered, and the message below ties it to the turn "first".
  await button(page, 'Repeat').click()
  await page.getByRole('switch').click()
  // The switch was the last control used, so once its message is in, the two earlier ones can be
  // checked without polling.
  await expect.poll(() => main.received('local-actions:set-context')).toEqual([['one', false]])
  expect(main.received('local-actions:insert')).toEqual([['one', 'first']])
  expect(main.received('local-actions:run')).toMatchObject([[{ repeat: true, turnId: 'first' }]])

  await button(page, 'Edit instruction').last().click()
  expect(await field.inputValue()).toBe(TURN.question)
  // Escape is pressed on a button, not in the field, and must still clear the draft first without
  // dismissing the window.
  await button(page, 'Copy').last().press('Escape')
  expect([await field.inputValue(), main.received('ask-window:dismiss')]).toEqual(['', []])
  await page.keyboard.press('Escape')
  await expect.poll(() => main.received('ask-window:dismiss')).toHaveLength(1)
})

pageTest('leads to the models when there is none, and otherwise offers a retry', async ({ open, main }) => {
  main.answer('local-actions:run', () => true)
  const { page, show, field } = await openChat(open, main)
  await show({ phase: 'error', error: 'model-missing', pendingRequest: PENDING })
  await field.fill('Why?')
  // Without a model this Enter must not start a request. The single run expected at the end of the
  // test would otherwise have company.
  await field.press('Enter')
  await button(page, 'Choose or download a text model').click()
  await expect.poll(() => main.received('open-settings-panel')).toEqual([['/settings?tab=advanced']])
  expect(await button(page, 'Ask by voice').isDisabled()).toBe(true)

  // A cancelled request is an error that more tries can solve, so the page offers a retry in place
  // of the way to the models.
  await show({ phase: 'error', error: 'cancelled', pendingRequest: PENDING })
  await button(page, 'Try again').click()
  // A retry sends an empty command with the repeat flag and does not send the question's text
  // again.
  await expect.poll(() => main.received('local-actions:run')).toMatchObject([[{ repeat: true, command: '' }]])
})

pageTest('follows a growing answer until the user scrolls away', async ({ open, main }) => {
  const { page, show } = await openChat(open, main)
  const list = page.getByRole('region')
  async function stream(lines: number) {
    // The draft ends with its own line count, for example "40", which gives the next step a text
    // that is found only once this version is drawn.
    await show({ phase: 'thinking', pendingRequest: PENDING, draftResult: `${'A line.\n'.repeat(lines)}${lines}` })
    await page.getByText(String(lines)).waitFor()
    // The distance still left to the bottom: about 0 when the list has followed the answer.
    return list.evaluate((it) => it.scrollHeight - it.scrollTop - it.clientHeight)
  }
  // Leaves room for fractions of a pixel in the scroll position.
  expect(await stream(40)).toBeLessThan(2)
  // addEventListener returns undefined, so the part after ?? runs and starts the scroll once the
  // listener is in place. The promise settles when the scroll has ended.
  await list.evaluate((it) => new Promise((resolve) => it.addEventListener('scrollend', resolve) ?? it.scrollTo(0, 0)))
  // A longer draft arrives while the list is at its top; a large remaining distance shows that it
  // was not pulled down again.
  expect(await stream(50)).toBeGreaterThan(400)
})

pageTest('opens on the Recent list; a new conversation focuses the input', async ({ open, main }) => {
  const { page, show, field } = await openChat(open, main)
  await main.send('ask:show-recents')
  await show(ANSWERED)
  const row = { timestamp: 1, kind: 'conversation', title: 'Earlier', turnCount: 1, lastActivityAt: 1 } as const
  // In local mode the current row is found by the id of the last turn, not by the id of the state.
  await main.send('ask:recents', [{ ...row, sessionId: TURN.id }])
  await page.locator('[aria-current=true]').waitFor()
  await expect.poll(() => main.received('ask-window:rendered').length).toBeGreaterThan(0)

  await button(page, 'New conversation').click()
  // Plays the change of conversation: the old state goes, the chat is called up, and a state with
  // a new id follows. The wish for the caret has to outlast the gap without a state.
  await main.send('local-actions:state', null)
  await main.send('local-actions:show-conversation')
  await show({ id: 'two' })
  // Waits until one element is both the input and the focused one.
  await field.and(page.locator(':focus')).waitFor()
})

pageTest.for(LOOKS)('fits its narrowest window in every state: $theme, $language', async (look, { open, main }) => {
  const { page, show } = await openChat(open, main, { ...look, deviceSettings: { vudedir_theme: look.theme } })
  // Each entry gives the screenshot's name, a selector that shows the state has been drawn, and
  // the changes to the empty state.
  const states: [name: string, awaited: string, Partial<LocalActionsState>][] = [
    ['listening', '.lucide-square', { phase: 'listening', selection: SELECTION }],
    [
      'streaming',
      '[aria-busy=true]',
      { ...ANSWERED, phase: 'thinking', pendingRequest: PENDING, draftResult: 'One keeper' },
    ],
    ['failed', '[role=alert]', { ...ANSWERED, phase: 'error', error: 'result-truncated', pendingRequest: PENDING }],
    ['no-model', '[role=status]', { phase: 'error', error: 'model-missing', selectionTooLong: true }],
  ]
  for (const [name, awaited, state] of states) {
    await show(state)
    await page.locator(awaited).waitFor()
    await page.setViewportSize({ width: 320, height: 560 })
    const overflowing = await page
      .locator('main, main > :not(svg), header > div')
      .evaluateAll((parts) => parts.filter((part) => part.scrollWidth > part.clientWidth).length)
    // The name is part of the comparison only so that a failure tells which state overflowed.
    expect([name, overflowing]).toEqual([name, 0])
    await page.setViewportSize({ width: 420, height: 380 })
    await screenshot(page, `ask-${name}`)
  }
})
