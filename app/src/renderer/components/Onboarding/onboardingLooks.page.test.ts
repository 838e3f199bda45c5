/*
 * Walks a new user through the whole onboarding in three combinations of language, theme and
 * platform, and takes a screenshot of each screen on the way. The steps depend on each other: the
 * button that `inspect` clicks at the end of one screen opens the next, so a step cannot be moved
 * or left out alone. A second test covers the support dialog and small windows.
 */
import { expect } from 'vitest'
import { findOverflows, pageTest, screenshot } from '../../../../testing/pages'
import { click, NEW_USER, passSetup } from '../../../../testing/pages/onboarding'
import { poseAs } from '../../../../testing/pages/poseAs'
import de from '../../i18n/de/onboardingLite.json'
import en from '../../i18n/en/onboardingLite.json'
import fr from '../../i18n/fr/onboardingLite.json'

const TEXTS = { en: en.lite, fr: fr.lite, de: de.lite }

// macOS has the most screens, Windows the longest shortcuts.
const CASES = [
  { language: 'en', theme: 'light', platform: 'Win32' },
  { language: 'fr', theme: 'dark', platform: 'MacIntel' },
  { language: 'de', theme: 'dark', platform: 'Win32' },
] as const

// `platform` is taken out because it goes to `poseAs`, while the remaining language and theme are
// passed to `open` as they are.
for (const { platform, ...look } of CASES) {
  pageTest(
    `every screen is light and fits the window: ${look.language}`,
    { timeout: 120_000 },
    async ({ open, main }) => {
      const { setup, learn, demos, survey, notifications } = TEXTS[look.language]
      // Both answers are registered before the page opens, so that the accessibility screen finds
      // them when its buttons ask.
      main.answer('open-system-accessibility-settings', () => ({ success: true }))
      main.answer('get-accessibility-status', () => ({ supported: true, trusted: true, platform: 'darwin' }))
      const page = await open('/', { ...NEW_USER, ...look, prepare: poseAs(platform) })

      // Checks the current screen and then leaves it through the button `thenClick`. Without that
      // name it stays, which suits a screen that is left in another way, and the last one.
      async function inspect(name: string, thenClick?: string) {
        // The button doubles as the sign that the new screen has arrived; without this wait the
        // screenshot could still show the previous one.
        if (thenClick) await page.getByRole('button', { name: thenClick, exact: true }).waitFor()
        await screenshot(page, `onboarding-${name}-${platform}`)
        // Only texts: the floating button's dot clips its own decoration.
        expect((await findOverflows(page)).filter(Boolean), name).toEqual([])
        const hiddenHeights = await page
          .locator('main > *')
          .evaluateAll((columns) => columns.map((column) => column.scrollHeight - column.clientHeight))
        // Zero means that nothing is hidden below the edge of a column. Comparing with two zeros
        // also requires that `main` has exactly two children.
        expect(hiddenHeights, name).toEqual([0, 0])
        if (thenClick) await click(page, thenClick)
      }

      await page.getByText(setup.title).waitFor()
      // Two of the cases open with the dark theme, so this proves that the onboarding stays light
      // regardless.
      expect(await page.evaluate(() => getComputedStyle(document.body).colorScheme)).toBe('light')
      await inspect('01-permission', setup.micPermission.button)
      await inspect('02-check', setup.micCheck.secondaryLink)
      await inspect('03-troubleshoot', setup.troubleshoot.checkAgainButton)
      // Checking again leads from the troubleshooting screen back to the microphone check, which
      // is now left by its main button.
      await click(page, setup.micCheck.button)
      await inspect('04-languages', setup.language.button)
      // Only a Mac has this screen. Opening the settings keeps it in place but swaps its button,
      // hence the separate click to confirm.
      if (platform === 'MacIntel') {
        await inspect('05-accessibility', setup.accessibility.openButton)
        await click(page, setup.accessibility.confirmButton)
      }
      await page.getByRole('textbox').pressSequentially('Hello', { delay: 50 })
      await inspect('06-message', demos.founderChat.sendAria)
      await page.getByText(demos.founderChat.cancelBefore).waitFor()
      await inspect('07-cancel', learn.buttons.nextExercise)
      await inspect('08-email', learn.buttons.nextExercise)
      await inspect('09-list', learn.buttons.nextExercise)
      await page.getByRole('button', { name: demos.translation.startButton }).focus()
      await inspect('10-tutorial', demos.translation.startButton)
      await inspect('11-translate', learn.buttons.nextExercise)
      await inspect('12-ask', demos.ask.rewrite.selectButton)
      await inspect('13-selected')
      // The text goes to whatever has the focus, here after the select button of the previous
      // screen was clicked.
      await page.keyboard.insertText('The report will be ready on Friday.')
      await inspect('14-rewritten', learn.buttons.finishSetup)
      await click(page, 'Reddit')
      await inspect('15-survey', survey.continue)
      if (platform === 'MacIntel') await inspect('16-notifications', notifications.skip)
      await inspect('17-shortcuts')
    },
  )
}

pageTest('dialogs appear above it, and a narrow window keeps the exercises', async ({ open, account }) => {
  const page = await open('/', { ...NEW_USER, theme: 'dark', size: { width: 700, height: 600 } })
  await click(page, 'Contact support')
  expect(await page.getByRole('dialog').locator('[type=email]').inputValue()).toBe(account.email)
  await screenshot(page, 'onboarding-support')
  // The dialog has to be gone before the setup behind it can be clicked through.
  await page.keyboard.press('Escape')
  await passSetup(page)
  await page.getByRole('textbox').click()
  await screenshot(page, 'onboarding-narrow')
  await click(page, 'Translate', 'Why the code stays on the mic')
  await page.getByText('Pick No translation to turn translation off.').click()
  await page.setViewportSize({ width: 900, height: 600 })
  await screenshot(page, 'onboarding-small')
})
