/*
 * Checks the parts of the application that live in the desktop shell: tray, jump list, login item,
 * menus and updates. keepShellRecord is called before the start, so that calls made during
 * start-up are recorded too, and the journeys read that record or choose entries in the recorded
 * tray menu. poseAsInstalled makes the application behave as it would on another platform. Actions
 * in the tray are checked in the page and the other way round, since both show the same state.
 */
import { existsSync } from 'node:fs'
import { join } from 'node:path'
import type { Task } from 'electron'
import { expect, inject } from 'vitest'
import { createJsonStore } from '../app/src/main/storage/jsonStore'
import { isRunning } from '../scripts/isRunning'
import { otherPage } from './desk/otherPage'
import { keepShellRecord, poseAsInstalled } from './desk/shellRecord'
import { signIn } from './desk/signIn'
import { resembles, SPEECH } from './desk/speech'
import { startVudedir } from './desk/vudedir'
import { startWriting } from './desk/writer'
import { journey } from './journey'

/** Each starts the application, signs in and then takes many steps, which is slow on a busy machine. */
const LONG = { timeout: 180_000 }

journey(
  'the tray starts and stops recordings, hides the button, signs out and quits',
  LONG,
  async ({ desk, servers }) => {
    const { trayLabels, chooseInTray } = keepShellRecord(desk)
    const writer = await startWriting(desk, servers, inject('built'))
    const { page, vudedir } = writer

    // startDictation accepts another way to start, here the tray entry instead of the hotkey.
    await writer.startDictation(() => chooseInTray('Start Recording'))
    await desk.microphone.hear(SPEECH.amiable.file)
    await chooseInTray('Stop Recording')
    await expect.poll(writer.written).toSatisfy(resembles(SPEECH.amiable))

    await writer.startDictation()
    // Read without polling: the label must already have changed when startDictation returns. This
    // recording was started by the key, so the tray has to follow recordings it did not start
    // itself.
    expect(trayLabels()[0]).toBe('Stop Recording')
    await writer.pressDictationKey()
    await expect.poll(() => trayLabels()[0]).toBe('Start Recording')

    // The floating button has a page of its own, so it has to be looked up there and not in the
    // main page.
    const button = (await otherPage(page, '/microphone.html')).getByRole('button').first()
    await chooseInTray('Hide Floating Button')
    await button.waitFor({ state: 'hidden' })
    await chooseInTray('Show Floating Button')
    await button.waitFor()

    await chooseInTray('Microphone Settings')
    await page.getByRole('tab', { name: 'Audio', selected: true }).waitFor()

    await chooseInTray('Sign Out')
    await page.getByLabel('Email address').waitFor()
    await expect.poll(trayLabels).not.toContain('Sign Out')

    // The process may exit before it replies.
    await chooseInTray('Exit').catch(() => {})
    await expect.poll(() => isRunning(vudedir.processId)).toBe(false)
    // Uncaught errors would appear among the recorded steps, so this also covers the time during
    // the exit.
    expect(vudedir.startupSteps().filter((step) => /uncaught|unhandled/.test(step ?? ''))).toEqual([])
  },
)

journey('installed on Windows, it starts at login, has a jump list and no updater', LONG, async ({ desk, servers }) => {
  const { calls, trayMenu, chooseInTray } = keepShellRecord(desk)
  poseAsInstalled(desk, 'Windows')
  const vudedir = await startVudedir(desk, servers, inject('built'))
  const page = await vudedir.mainPage()
  await signIn(page, servers)

  // A single call with null means that no application menu is set on Windows.
  expect(calls('application')).toEqual([null])
  // quitAndInstall has to return false and leave the application running, because the journey
  // continues in the same page.
  const updater = await page.evaluate(async () => {
    const { getState, quitAndInstall } = window.desktopAPI.appUpdater
    return { ...(await getState()), installs: await quitAndInstall() }
  })
  expect(updater).toMatchObject({ phase: 'unsupported', supported: false, installs: false })

  const program = join(inject('built'), 'shell/electron')
  const startUp = (checked: boolean) => page.getByRole('switch', { name: 'Launch Vudedir at startup', checked })
  // A missing entry gives undefined, which fails the check for false instead of passing as
  // unticked.
  const isTicked = () => trayMenu().find(({ label }) => label === 'Launch at startup')?.checked
  await chooseInTray('Open Settings')
  await startUp(true).click()
  await expect.poll(isTicked).toBe(false)
  // The page announces its change after the tray shows it, and must not overtake the next one.
  await expect.poll(vudedir.mainLog).toContain('settings-update received for autoLaunch: false')
  await chooseInTray('Launch at startup')
  await startUp(true).waitFor()
  // The three calls come from the start, the switch in the page and the tray entry, in that order.
  // The path is wrapped in quotes.
  expect(calls('app.setLoginItemSettings')).toEqual(
    [true, false, true].map((openAtLogin) => ({ openAtLogin, path: `"${program}"`, args: [] })),
  )

  // A new task list replaces the previous one, so the last call counts. Before the first call
  // there are no tasks.
  const tasks = () => calls<Task[]>('app.setUserTasks').at(-1) ?? []
  await expect
    .poll(() => tasks().map((task) => [task.title, task.program, task.arguments]))
    .toEqual([
      ['Reset button to default position', program, '--jump-task=reset-microphone-position'],
      ['Hide floating button', program, '--jump-task=hide-floating-button'],
      ['Restart Vudedir', program, '--jump-task=restart-application'],
    ])
  // Starts the program with the argument of the second task, as a click in the jump list would.
  // The title then has to offer the opposite action.
  await vudedir.startAgain(tasks()[1]?.arguments ?? '')
  await expect.poll(() => tasks()[1]?.title).toBe('Show floating button')
})

journey('an outdated version shows a banner, and a blocked version can only quit', LONG, async ({ desk, servers }) => {
  const { calls, trayLabels, chooseInTray } = keepShellRecord(desk)
  servers.automation.setVersionPolicy({ latestVersion: '9.0.0' })
  const vudedir = await startVudedir(desk, servers, inject('built'))
  const page = await vudedir.mainPage()
  await signIn(page, servers)
  await page.getByRole('region', { name: 'Update available' }).getByText('Version 9.0.0 is available.').waitFor()
  await expect.poll(() => trayLabels()[0]).toBe('Update Available…')
  expect(calls('Tray.setToolTip').at(-1)).toBe('Vudedir (update available)')

  // The policy changes while the application runs, so it has to be fetched again before the page
  // can know that the version is blocked.
  servers.automation.setVersionPolicy({ minSupportedVersion: '9.0.0' })
  await chooseInTray('Update Available…')
  // The test browser reports every page as focused, so the page gets no focus event.
  await page.evaluate(() => window.dispatchEvent(new Event('focus')))
  const dialog = page.getByRole('alertdialog', { name: 'Update Required' })
  await dialog.waitFor()
  // Escape must not close the dialog. If it did, the next click would find no button.
  await page.keyboard.press('Escape')
  // The click ends the application, so Playwright must not wait for the page afterwards.
  await dialog.getByRole('button', { name: 'Exit App' }).click({ noWaitAfter: true })
  await expect.poll(() => isRunning(vudedir.processId)).toBe(false)
})

journey(
  'installed on macOS, an update waits until the running dictation is pasted',
  LONG,
  async ({ desk, servers }) => {
    const { calls } = keepShellRecord(desk)
    poseAsInstalled(desk, 'Mac')
    // The window manager uses the macOS default.
    createJsonStore(() => join(desk.home, '.config/Vudedir/settings.json')).set('recordHotkey', 'Control+Space')
    servers.automation.setVersionPolicy({
      latestVersion: '9.0.0',
      macUpdateFeedUrl: 'https://feed.test/latest-mac.yml',
    })
    const writer = await startWriting(desk, servers, inject('built'))
    const { page, vudedir } = writer
    // If no icon was set, the empty default lets the comparison fail with a readable result
    // instead of throwing.
    const [dockIcon = ''] = calls<string>('dock.setIcon')
    expect([dockIcon.slice(-4), existsSync(dockIcon)]).toEqual(['.png', true])
    // The menus of all calls are joined, so the exact list also shows that the menu was not set
    // twice.
    const menus = calls<{ label: string }[]>('application').flat()
    expect(menus.map(({ label }) => label)).toEqual(['appMenu', 'fileMenu', 'editMenu', 'windowMenu'])

    // The text comes seconds after the recording has stopped.
    servers.steering.tell({ path: '/speech', refuse: true })
    // With the speech path refused, the text has to come from the transcription path, which waits
    // 4000 ms. That leaves a clear gap in which a premature update would quit the application.
    servers.steering.tell({ path: '/cloud/transcribe', delay: 4000 })
    await writer.startDictation()
    // Fires the click inside the page, without moving the mouse.
    await page.getByRole('button', { name: 'Update now' }).dispatchEvent('click')
    await page.getByText('Installing update...').waitFor()
    await desk.microphone.hear(SPEECH.amiable.file)
    await writer.pressDictationKey()

    // The text can arrive only if the application lived long enough to paste it. The longer
    // timeout leaves room for the delayed reply.
    await expect.poll(writer.written, { timeout: 40_000 }).toSatisfy(resembles(SPEECH.amiable))
    await expect.poll(() => isRunning(vudedir.processId)).toBe(false)
    // The file name at the end of the configured address is cut off, because the updater is given
    // the folder.
    expect(calls('autoUpdater.setFeedURL').at(-1)).toBe('https://feed.test')
    expect(calls('autoUpdater.quitAndInstall')).toHaveLength(1)
  },
)
