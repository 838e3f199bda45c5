/** Accessibility checks of whatever a page shows at the moment. */
import axe from 'axe-core'
import type { Page } from 'playwright-core'

const MAX_TAB_STOPS = 200

/**
 * Transitions would be measured halfway. axe skips the contrast of text on a gradient, so the window's faint one gives
 * way to the plain colour beneath it.
 */
const STILL_AND_PLAIN = `
  *, ::before, ::after { transition: none !important; animation: none !important }
  .app-background { background: var(--color-canvas) !important }`

/** Checks the open dialog, or else the first element that matches `area`. Returns one line per problem. */
export async function findBarriers(page: Page, area = 'body'): Promise<string[]> {
  if (!(await page.evaluate(() => 'axe' in window))) {
    await page.evaluate(axe.source)
    await page.addStyleTag({ content: STILL_AND_PLAIN })
  }
  const scope = (await page.locator('[role=dialog], [role=alertdialog]').count())
    ? '[role=dialog], [role=alertdialog]'
    : area
  return [...(await findViolations(page, scope)), ...(await findKeyboardBarriers(page, scope))]
}

/** All of axe's rules in the current theme, and contrast in the other. */
const findViolations = (page: Page, scope: string): Promise<string[]> =>
  page.evaluate(async (scope) => {
    const { run } = (window as unknown as { axe: typeof axe }).axe
    const { dataset } = document.documentElement
    const check = async (options: axe.RunOptions) =>
      (await run(scope, { ...options, resultTypes: ['violations'] })).violations.flatMap(({ id, nodes }) =>
        nodes.map(({ html, failureSummary }) => `${id} (${dataset.theme}): ${html.slice(0, 200)} ${failureSummary}`),
      )
    const { theme } = dataset
    const found = await check({})
    dataset.theme = theme === 'dark' ? 'light' : 'dark'
    found.push(...(await check({ runOnly: ['color-contrast'] })))
    dataset.theme = theme
    return found
  }, scope)

/** Presses Tab through the scope: every control must be reached, and must look different while it has the focus. */
async function findKeyboardBarriers(page: Page, scope: string): Promise<string[]> {
  const walk = await page.locator(scope).first().evaluateHandle(startWalk)
  for (let stops = 0; stops < MAX_TAB_STOPS; stops++) {
    await page.keyboard.press('Tab')
    if (!(await walk.evaluate((it) => it.noteStop()))) break
  }
  return walk.evaluate((it) => it.finish())
}

/** Runs in the page. */
function startWalk(scope: HTMLElement) {
  const CONTROLS = 'a[href], button, input, select, textarea, summary, [role=slider], [role=tab], [role=button]'
  // Tab stops once in each of these, and the arrow keys move within it.
  const GROUPS = '[role=tablist], [role=radiogroup], [role=listbox], [role=menu]'
  // The window's own controls and the sidebar's edge have keyboard shortcuts instead.
  const POINTER_ONLY = '.app-drag [tabindex="-1"], [data-sidebar=rail]'
  const PAINT = ['background', 'border-color', 'box-shadow', 'outline', 'color', 'opacity', 'scale']
  const ancestorsOf = ({ parentElement }: Element): Element[] =>
    parentElement && parentElement !== scope ? [parentElement, ...ancestorsOf(parentElement)] : []
  const groupOf = (control: Element) =>
    control.closest(GROUPS) ?? (control.matches('[type=radio]') ? control.getAttribute('name') : control)
  const paintOf = (element: Element) =>
    [...ancestorsOf(element), element, ...element.children]
      .map((part) => getComputedStyle(part))
      .flatMap((style) => PAINT.map((property) => style.getPropertyValue(property)))
      .join()
  const describe = (element: Element) => element.outerHTML.replace(/ class=".*?"/g, '').slice(0, 200)
  const stops = new Map<Element, string>()
  const problems: string[] = []

  const start = document.createElement('span')
  start.tabIndex = -1
  scope.prepend(start)
  start.focus()

  return {
    /** Returns false once the focus has left the scope or come round again. */
    noteStop() {
      const stop = document.activeElement
      if (!stop || stop === scope || !scope.contains(stop) || stops.has(stop)) return false
      stops.set(stop, paintOf(stop))
      if (!stop.checkVisibility({ opacityProperty: true })) problems.push(`invisible with the focus: ${describe(stop)}`)
      return true
    },
    finish() {
      start.focus()
      for (const [stop, paint] of stops) {
        // A text area shows its caret.
        if (paint === paintOf(stop) && !stop.matches('textarea')) problems.push(`focus not shown: ${describe(stop)}`)
      }
      const reached = new Set([...stops.keys()].map(groupOf))
      for (const control of scope.querySelectorAll(CONTROLS)) {
        const isUsable =
          control.checkVisibility({ visibilityProperty: true }) &&
          !control.closest(`:disabled, [inert], [aria-hidden=true], ${POINTER_ONLY}`)
        if (isUsable && !reached.has(groupOf(control))) problems.push(`not reached by Tab: ${describe(control)}`)
      }
      start.remove()
      return problems
    },
  }
}
