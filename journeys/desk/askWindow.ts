import { execFile } from 'node:child_process'
import { promisify } from 'node:util'
import type { Locator, Page } from 'playwright-core'
import type { Desk } from '.'
import { otherPage } from './otherPage'
import { until } from './until'

/** Drives the Ask window as a user would. The window is created by the first question. */
export async function findAskWindow(desk: Desk, main: Page) {
  const page = await otherPage(main, '/ask.html')

  /** Its top left corner, or nothing while it is hidden or parked off screen. */
  async function place() {
    const search = ['search', '--onlyvisible', '--name', '^Ask Vudedir$', 'getwindowgeometry', '--shell']
    const { stdout } = await promisify(execFile)('xdotool', search, { env: desk.environment }).catch(() => ({
      stdout: '',
    }))
    const [, x, y] = /^X=(\d+)\nY=(\d+)$/m.exec(stdout) ?? []
    return x && y ? { x: Number(x), y: Number(y) } : undefined
  }

  return {
    page,
    isOnScreen: async () => (await place()) !== undefined,
    text: () => page.getByRole('main').innerText(),
    /** Uses the real pointer, so that the window gets the keyboard focus. */
    async click(control: Locator) {
      const corner = await until('the Ask window to appear', place)
      await control.click({ trial: true })
      const box = await control.boundingBox()
      if (!box) throw new Error('The control is not on the page.')
      await desk.click({ x: corner.x + box.x + box.width / 2, y: corner.y + box.y + box.height / 2 })
    },
  }
}
