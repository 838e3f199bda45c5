import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { LOOKS, type Open, type OpenOptions, pageTest, screenshot } from '../../../../testing/pages'
import type { MainProcess } from '../../../../testing/pages/mainProcess'
import type { AskAnswer, AskRecentItem } from '../../../shared/ask'
import { createContextSessionStore } from '../../../shared/contextSession'

async function openAsk(open: Open, main: MainProcess, options: OpenOptions = {}) {
  // Counting from the earlier total makes the wait hold even if ready messages were already
  // recorded. The tests send events straight after this, so the page has to be listening first.
  const readyBefore = main.received('ask-window:ready').length
  const page = await open('ask', { size: { width: 420, height: 560 }, ...options })
  await expect.poll(() => main.received('ask-window:ready').length).toBe(readyBefore + 1)
  return page
}

/**
 * Each call gets a new answerId, so two plain calls make two turns of session "one". The insertion
 * target equals the one in insertionState, which leaves Insert enabled unless a test overrides it.
 */
const answer = (fields: Partial<AskAnswer> = {}): AskAnswer => ({
  answerId: crypto.randomUUID(),
  sessionId: 'one',
  question: 'Is this sentence correct?',
  answer: 'Not quite: “keeper” is singular, so the verb should be “was”.',
  selectedText: 'The lighthouse keeper were late.',
  insertionTargetId: 'letter',
  insertionState: { targetId: 'letter', inserting: false },
  contextAdded: true,
  snapshot: { ...createContextSessionStore().getSnapshot(), active: true, id: 'one', itemCount: 1 },
  ...fields,
})

/**
 * The age in minutes doubles as the timestamp, the value a click on the row sends back. The item
 * aged 1500 minutes, 25 hours, therefore shows "yesterday" and is reopened as 1500.
 */
const row = (title: string, minutesAgo: number, fields: Partial<AskRecentItem> = {}): AskRecentItem => ({
  timestamp: minutesAgo,
  sessionId: null,
  kind: 'conversation',
  title,
  turnCount: 1,
  lastActivityAt: Date.now() - minutesAgo * 60_000,
  ...fields,
})

/** Made when they are sent: on a busy machine, the file can be loaded minutes earlier. */
const makeRecents = () => [
  row('Is this sentence correct?', 0, { sessionId: 'one', turnCount: 3 }),
  row('Make this shorter and a little friendlier, but keep the part about the invoice', 12, { kind: 'rewrite' }),
  row('', 1500, { kind: 'failed' }),
  row('What does this clause mean?', 20_000),
]

/**
 * Thirty repeats make the answer taller than the 560 px page, and the fenced part gives the layout
 * test a code block to wait for.
 */
const LONG_ANSWER = `Use a loop:\n\`\`\`js\nfor (const lamp of lamps) {\n  lamp.light()\n}\n\`\`\`\n${'The keeper climbs the stairs each evening and trims the wick. '.repeat(30)}`

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
const focused = (page: Page) => page.locator(':focus')

pageTest('draws an answer as plain text and code, never as HTML or links', async ({ open, main }) => {
  const page = await openAsk(open, main)
  // Covers markup outside a fence, markup inside one, and a last fence that is never closed, whose
  // text must still come out as code.
  const text = '<img src=x onerror=alert(1)> [a](https://example.com)\n```html\n<b>bold</b>\n```\nAfter.\n```\nopen'
  await main.send('ask:answer', answer({ answer: text }))
  const turn = page.getByRole('article')
  await turn.getByText('<img src=x onerror=alert(1)> [a](https://example.com)').waitFor()
  expect(await turn.locator('pre').allTextContents()).toEqual(['<b>bold</b>', 'open'])
  // The text alone could match even if elements had been created as well, so their absence is
  // checked separately.
  expect(await turn.locator('img, a, b').count()).toBe(0)
})

pageTest(
  'adds turns of the same session, replaces those of another, and forgets all on a reset',
  async ({ open, main }) => {
    const page = await openAsk(open, main)
    const turns = page.getByRole('article')
    await main.send('ask:answer', answer())
    await page.getByText('Context · 1').waitFor()
    await main.send('ask:answer', answer())
    await page.getByText('+ Context added').waitFor()
    expect(await turns.count()).toBe(2)

    // A different sessionId drops the two turns already shown, so the count falls from 2 to 1 and
    // does not rise to 3.
    await main.send('ask:answer', answer({ sessionId: 'two' }))
    await expect.poll(() => turns.count()).toBe(1)
    // The draft is typed so that the reset has something to clear besides the turns.
    await page.getByRole('textbox').fill('A draft')
    await main.send('ask:reset')
    await expect.poll(() => turns.count()).toBe(0)
    expect(await page.getByRole('textbox').inputValue()).toBe('')
  },
)

pageTest('tracks a spoken question, and accepts no other until it ends', async ({ open, main }) => {
  const page = await openAsk(open, main)
  await page.getByRole('textbox').fill('Next')
  await main.send('ask:recording', { isRecording: true, isPrompt: true })
  // An idle status that arrives during the recording must not end the listening state; the next
  // step still needs the "Click to finish" button.
  await main.send('ask:status', { phase: 'idle' })
  await button(page, 'Click to finish').click()
  await expect.poll(() => main.received('ask-window:toggle-followup')).toHaveLength(1)

  await main.send('ask:recording', { isRecording: false, isPrompt: true })
  await page.getByText('Transcribing…').waitFor()
  // This Enter must send nothing while the speech is being transcribed. The proof comes at the end
  // of the test, where just one submission is on record.
  await page.getByRole('textbox').press('Enter')
  expect(await button(page, 'Ask by voice').isDisabled()).toBe(true)

  await main.send('ask:status', { phase: 'error', code: 'rateLimited' })
  // The idle status that follows an error must free the input again but leave the alert standing.
  await main.send('ask:status', { phase: 'idle' })
  expect(await page.getByRole('alert').innerText()).toBe(
    'Rate-limited. Try again shortly. Your question is in History.',
  )
  await page.getByRole('textbox').press('Enter')
  // The draft "Next" survived the whole spoken question, and only the Enter after the error sent
  // it.
  await expect.poll(() => main.received('ask-window:submit-text')).toEqual([['Next']])
})

pageTest('keeps the caret while the user types, and closes on the second Escape', async ({ open, main }) => {
  const page = await openAsk(open, main)
  const field = page.getByRole('textbox')
  await field.fill('One')
  await main.send('ask:answer', answer())
  await page.getByRole('article').waitFor()
  // The line break lands in the field only if the arriving answer did not take the focus away from
  // it.
  await page.keyboard.press('Shift+Enter')
  expect(await field.inputValue()).toBe('One\n')

  // The first Escape clears the draft and the second, on an empty field, dismisses the window.
  await page.keyboard.press('Escape')
  expect(await field.inputValue()).toBe('')
  await page.keyboard.press('Escape')
  await button(page, 'Copy').click()
  // Waiting for the later copy message gives the dismissals time to arrive, so the count of one
  // below also shows that the first Escape sent none. A fresh answer() serves for comparison
  // because only its id differs.
  await expect.poll(() => main.received('ask-window:copy')).toEqual([[answer().answer]])
  expect(main.received('ask-window:dismiss')).toHaveLength(1)
})

pageTest('offers Insert for the current destination only, and says when to paste by hand', async ({ open, main }) => {
  // The main process declines the insertion, which is what should bring up the advice to paste by
  // hand.
  main.answer('ask-window:insert', () => ({ ok: false, reason: 'paste-manually' }))
  const page = await openAsk(open, main)
  // This turn's target "earlier" differs from the current target "letter", so its Insert button
  // has to be disabled.
  await main.send('ask:answer', answer({ insertionTargetId: 'earlier' }))
  await main.send('ask:answer', answer({ answerId: 'newest' }))
  await button(page, 'Insert').nth(1).click()
  expect(await page.getByRole('alert').innerText()).toContain('Return to the source app')
  expect(await button(page, 'Insert').first().isDisabled()).toBe(true)
  // The message carries the session id and then the answer id, here of the second turn.
  expect(main.received('ask-window:insert')).toEqual([['one', 'newest']])
})

pageTest('recent conversations work by keyboard, even if they load late', async ({ open, main }) => {
  const page = await openAsk(open, main)
  await main.send('ask:answer', answer())
  await button(page, 'Recent conversations').click()
  // No list has been sent yet, so the page reports that it could not load; the items sent next
  // must replace that note.
  await page.getByText("Couldn't load recent conversations").waitFor()
  await main.send('ask:recents', makeRecents())
  // The first item has sessionId "one", like the answer's session, and a turnCount of 3.
  await page.getByText('Current · now · 3 questions').waitFor()

  await button(page, 'New conversation').focus()
  // ArrowUp on the first button does nothing, since the focus does not wrap. The three ArrowDowns
  // then reach the third row, the failed item without a title.
  for (const key of ['ArrowUp', 'ArrowDown', 'ArrowDown', 'ArrowDown']) await page.keyboard.press(key)
  expect(await focused(page).innerText()).toBe('Voice request\nNot finished, click to retry · yesterday')
  await page.keyboard.press('Enter')
  await expect.poll(() => main.received('ask-window:open-recent')).toEqual([[1500]])

  // Reopening a recent item only sends a message, so the list is still on screen for this click.
  await button(page, 'New conversation').click()
  await expect.poll(() => focused(page).getAttribute('placeholder')).toBe('Ask a question…')
  expect(await page.getByRole('article').count()).toBe(0)
  await expect.poll(() => main.received('ask-window:new-conversation')).toHaveLength(1)
})

pageTest('reports its paint and height, and the drag of an edge', async ({ open, main }) => {
  const page = await openAsk(open, main)
  await main.send('ask:answer', answer({ answer: LONG_ANSWER }))
  // The reported 560 is the height given to the page in openAsk, although the long answer needs
  // more.
  await expect.poll(() => main.received('ask-window:rendered')).toEqual([[560]])

  // x 2 lies inside the 5 px strip on the left side, and y 300 is well away from both corners.
  await page.mouse.move(2, 300)
  await page.mouse.down()
  await page.mouse.move(20, 310)
  await page.mouse.move(42, 290)
  await page.mouse.up()
  await expect.poll(() => main.received('ask-window:resize-end')).toHaveLength(1)
  // Measured from the press at (2, 300), the last position (42, 290) gives 40 and -10. Offsets
  // from the previous move would have given 22 and -20.
  expect(main.received('ask-window:resize').at(-1)).toEqual(['w', 40, -10])

  await main.send('ask:layout', { userSized: true, minimized: true })
  // The minimised bar reports its own height of 42 even when the user has set the window's size.
  await expect.poll(() => main.received('ask-window:set-height').at(-1)).toEqual([42])
})

pageTest('lets a click through the hint that covers a button of the minimised bar', async ({ open, main }) => {
  const page = await openAsk(open, main)
  await main.send('ask:layout', { userSized: false, minimized: true })
  await button(page, 'Expand').waitFor()
  await button(page, 'Close and clear context').hover()
  // Waits only until the hint is in the DOM, which is all the next click needs.
  await page.getByRole('tooltip').waitFor({ state: 'attached' })
  // Playwright refuses a click when another element would receive it, so success here shows that
  // the hint lets the pointer through.
  await button(page, 'Expand').click()
  await expect.poll(() => main.received('ask-window:set-minimized')).toEqual([[false]])
})

pageTest.for(LOOKS)('fits its narrowest window in every state: $theme, $language', async (look, { open, main }) => {
  const page = await openAsk(open, main, { ...look, deviceSettings: { vudedir_theme: look.theme } })
  // Waits for the state to be drawn, narrows the page to 320 px, and counts the parts whose
  // content is wider than their box. The screenshot is taken after the return to 420 px.
  async function check(name: string, shown: string) {
    await page.locator(shown).first().waitFor()
    await page.setViewportSize({ width: 320, height: 560 })
    const overflowing = await page
      .locator('main, main > :not(svg)')
      .evaluateAll((parts) => parts.filter((part) => part.scrollWidth > part.clientWidth).length)
    expect(overflowing).toBe(0)
    await page.setViewportSize({ width: 420, height: 560 })
    await screenshot(page, `ask-${name}`)
  }
  await main.send('ask:answer', answer())
  await check('short', 'article')
  await main.send('ask:recording', { isRecording: true, isPrompt: true })
  await check('listening', '.lucide-square')
  await main.send('ask:recording', { isRecording: false, isPrompt: true })
  await main.send('ask:status', { phase: 'thinking', question: 'And how do I light all the lamps?' })
  await check('waiting', '[role=status]')
  await main.send('ask:status', { phase: 'error', code: 'noOpenAiCredit' })
  // Unfolds the error's details so that they take part in the width check and the screenshot.
  await page.locator('summary').click()
  await check('error', '[role=alert]')
  await main.send('ask:answer', answer({ sessionId: 'two', answer: LONG_ANSWER, insertionTargetId: null }))
  await check('long', 'pre')
  // Here the main process opens the list, without a click on the button; the items follow once the
  // navigation is there.
  await main.send('ask:show-recents')
  await page.getByRole('navigation').waitFor()
  await main.send('ask:recents', makeRecents())
  // React writes aria-current on every row, as "true" or "false", so this waits for rows in
  // general and not for the current one.
  await check('recents', '[aria-current]')
})
