/*
 * Runs the tray manager against a test double of Electron and checks which images it sets and how
 * it answers clicks. The real choice of an image takes part, while the menu, the macOS drawing and
 * the writing of files are replaced. Every test starts a new tray on one platform, then changes
 * the theme or the update state, or raises a click, and looks at the calls that the tray received.
 */
import path from 'node:path'
import { expect, it, vi } from 'vitest'
import { app, nativeTheme, Tray } from '../../testing/electron'
import { runOn } from '../../testing/platform'

/**
 * Hoisted, since the mock factory below refers to it before ordinary constants exist. The same
 * window is returned for any name.
 */
const { mainWindow } = vi.hoisted(() => ({ mainWindow: { isVisible: vi.fn(), show: vi.fn(), hide: vi.fn() } }))
vi.mock('./windowManager', () => ({ getWindow: () => mainWindow }))
vi.mock('./appState', () => ({ addRecordingStateListener: vi.fn() }))
vi.mock('./autoLaunchManager', () => ({ isAutoLaunchEnabled: () => false }))
const windows = await vi.hoisted(() => import('../../testing/testWindowsCalls'))
vi.mock('./utils/windowsCalls', () => windows)
// Writing succeeds without a file, so the Windows icon's path is returned as if it had been saved.
vi.mock('./storage/writeFileAtomically', () => ({ writeFileAtomically: vi.fn() }))
vi.mock('./tray/trayMenu', () => ({ buildTrayMenu: () => [] }))
vi.mock('./macTrayIcon', () => ({
  // Plain strings take the place of images, which makes the calls easy to compare.
  createMacTrayIconWithBadge: (_template: string, { dark }: { dark: boolean }) => (dark ? 'dark dot' : 'light dot'),
}))

/**
 * The manager keeps its tray, its image and the update state in module variables, so each test
 * imports it anew, after the platform is set.
 */
async function start(platform: NodeJS.Platform) {
  runOn(platform)
  vi.resetModules()
  const { createTray, setTrayUpdateAvailable } = await import('./trayManager')
  createTray()
  return { tray: Tray.latest ?? expect.unreachable('No tray was created'), setTrayUpdateAvailable }
}

/**
 * The value must change before the event, because the listener reads it at once.
 */
function switchTheme(isDark: boolean) {
  nativeTheme.shouldUseDarkColors = isDark
  nativeTheme.emit('updated')
}

it('redraws the icon for a new system theme only while it shows the update dot', async () => {
  const { tray, setTrayUpdateAvailable } = await start('darwin')
  // Without the dot the image is the same template in both themes, so this sets nothing. The next
  // three steps each change the image, which makes three calls.
  switchTheme(true)
  setTrayUpdateAvailable(true)
  switchTheme(false)
  setTrayUpdateAvailable(false)
  expect(tray.setImage.mock.calls.flat()).toEqual(['dark dot', 'light dot', expect.stringMatching(/Template\.png$/)])
})

it('redraws the icon on Windows when the taskbar becomes light or dark, of which Electron may know nothing', async () => {
  vi.useFakeTimers()
  app.getAppPath.mockReturnValue(path.resolve(import.meta.dirname, '../..'))
  const { tray } = await start('win32')
  // Imported after the reset in the start function, so that it shares its modules with the new
  // tray. Nothing here emits a theme event: the periodic check has to notice the change.
  const { watchKeyboardLayouts } = await import('./triggers/keyboardLayouts')
  const stop = watchKeyboardLayouts(vi.fn())
  // The tray starts with the icon for a dark taskbar. The first and third steps change nothing, so
  // four steps give two new images.
  for (const isLight of [false, true, true, false]) {
    windows.desktop.isTaskbarLight = isLight
    vi.advanceTimersByTime(2000)
  }
  stop()
  vi.useRealTimers()
  expect(tray.setImage.mock.calls.flat()).toEqual([
    expect.stringMatching(/tray-light\.ico$/),
    expect.stringMatching(/tray\.ico$/),
  ])
})

it('leaves clicks to the menu on macOS', async () => {
  const { tray } = await start('darwin')
  expect(tray.listenerCount('click')).toBe(0)
})

it('elsewhere shows a hidden main window on a click, and hides a visible one', async () => {
  const { tray } = await start('linux')
  // Hidden at the first click, visible at the second. The order and the counts together prove one
  // call of each.
  mainWindow.isVisible.mockReturnValueOnce(false).mockReturnValueOnce(true)
  tray.emit('click')
  tray.emit('click')
  expect(mainWindow.show).toHaveBeenCalledBefore(mainWindow.hide)
  expect([mainWindow.show.mock.calls.length, mainWindow.hide.mock.calls.length]).toEqual([1, 1])
})
