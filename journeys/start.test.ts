/*
 * Starts the application and compares the whole list of recorded steps, so a missing, extra or
 * reordered step fails.
 */
import { expect } from 'vitest'
import { journey } from './journey'

journey('the application goes through its start-up steps', async ({ vudedir }) => {
  const page = await vudedir.mainPage()
  // The steps are read just once, so the page has to show its content first.
  await expect.poll(() => page.textContent('body')).toContain('Vudedir')
  expect(vudedir.startupSteps()).toEqual([
    'bootstrap:start',
    'bootstrap:provenance',
    'bootstrap:launch-lifecycle',
    'lifecycle:start',
    'lifecycle:ready',
    'lifecycle:create-main-window:start',
    'lifecycle:create-main-window:ok',
    'lifecycle:create-microphone-window:ok',
    'lifecycle:create-prompt-windows:ok',
    'lifecycle:ipc-handlers:ok',
  ])
})
