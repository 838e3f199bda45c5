/*
 * Sends each kind of failure to the button's page and checks that the resulting notice fits its
 * window without scrolling, in each look. The test stands between the two pages as the main
 * process: it takes the size and content that the button's page sends and applies them to the
 * notice's page.
 */
import { expect } from 'vitest'
import { LOOKS, pageTest, screenshot } from '../../../testing/pages'
import type { FailureKind } from '../../shared/failures'
import texts from '../i18n/en/failures.json'

/**
 * Taken from the English texts, so a newly added reason is tested without a change here.
 */
const kinds = Object.keys(texts.reasons) as FailureKind[]

pageTest.for(LOOKS)('every failure has a notice that fits: $theme, $language', async (look, { open, main }) => {
  const options = { ...look, deviceSettings: { vudedir_theme: look.theme } }
  main.answer('get-microphone-window-bounds', () => ({ x: 500, y: 600, width: 100, height: 60 }))
  const button = await open('microphone', options)
  await button.getByRole('button').first().waitFor()
  const notice = await open('tooltip', options)
  for (const kind of kinds) {
    // Counted before sending, so that the poll below waits for this kind's notice and does not
    // accept the previous one.
    const shown = main.received('tooltip-content').length
    await main.send('transcription-status', 'regenerate-needed', {
      kind,
      timestamp: kind === 'recordingMissing' ? null : 1,
      // Its notice is the longer one.
      isOlder: true,
    })
    await expect.poll(() => main.received('tooltip-content').length).toBe(shown + 1)
    const [width, height] = main.received('set-tooltip-window-size').at(-1) ?? expect.unreachable()
    await notice.setViewportSize({ width, height })
    const [content] = main.received('tooltip-content').at(-1) ?? expect.unreachable()
    await main.send('tooltip-content', content)
    await notice.getByText(content.message).waitFor()
    expect(content.isScrollable).toBe(false)
    await screenshot(notice, `notice-${kind}-${look.theme}-${look.language}`)
  }
})
