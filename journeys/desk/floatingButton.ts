import type { Locator, Page } from 'playwright-core'
import type { Desk } from '.'
import type { MouseButton } from './mouse'
import { otherPage } from './otherPage'
import { until } from './until'

/** Drives the floating button as a user would. */
export async function findFloatingButton(desk: Desk, main: Page) {
  const page = await otherPage(main, '/microphone.html')
  const pill = page.getByRole('button', { name: /^(Dictate|Stop and paste)$/ }).first()
  const dragLabel = page.getByText('Drag me')
  const widthOf = async (part: Locator) => (await part.boundingBox())?.width ?? 0

  /** Until the button has noticed the pointer a click would fall through to the window below. */
  async function pointAtIt() {
    await desk.pointAt(await placeOfFloatingButton(main))
    await until('the button to notice the pointer', async () => (await widthOf(page.getByRole('button').first())) > 20)
  }

  /** That spot holds the cancel button during a recording, and the language button otherwise. */
  async function clickLeftOfPill() {
    await pointAtIt()
    const { x, y } = await placeOfFloatingButton(main)
    await desk.click({ x: x - 62, y })
  }

  return {
    /** At rest, the button is a dot. */
    isAtRest: async () => (await widthOf(pill)) === 10,
    /** The tallest bar of the level meter. */
    level: () =>
      pill.locator('[style*=height]').evaluateAll((bars) => Math.max(...bars.map((bar) => bar.clientHeight))),
    async click(button?: MouseButton) {
      await pointAtIt()
      await desk.click(await placeOfFloatingButton(main), button)
    },
    clickCancel: clickLeftOfPill,
    clickLanguage: clickLeftOfPill,
    /** Holds the button down until it can be dragged. */
    async hold() {
      await pointAtIt()
      await desk.hold()
      await dragLabel.waitFor()
    },
    async letGo() {
      await desk.letGo()
      await dragLabel.waitFor({ state: 'hidden' })
    },
  }
}

/** The centre of the button and of its window. */
export async function placeOfFloatingButton(main: Page) {
  const bounds = await main.evaluate(() => window.desktopAPI.getMicrophoneWindowBounds())
  if (!bounds) throw new Error('The floating button has no window.')
  return { x: bounds.x + bounds.width / 2, y: bounds.y + bounds.height / 2 }
}
