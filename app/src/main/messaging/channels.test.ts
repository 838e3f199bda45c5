/*
 * Registers handlers through the channel functions and then sends requests to them as a page
 * would, using a fake `ipcMain`. Who may send is decided by comparing the sender with the windows
 * that the mocked window manager returns, so each test picks a sender that is on that list or not.
 */
import { EventEmitter } from 'node:events'
import type { BrowserWindow } from 'electron'
import { beforeEach, expect, it, vi } from 'vitest'
import { ipcMain } from '../../../testing/electron'
import type { WindowName } from '../../shared/channels'
import { pageAddress } from '../windowManager/appPage'
import { answer, answerSync, listen, sendToWindow } from './channels'

/**
 * Hoisted because the mock below is moved above the imports and needs it. A name without a window
 * adds nothing to the result.
 */
const windows = vi.hoisted(() => ({}) as Partial<Record<WindowName, unknown>>)
vi.mock('../windowManager', () => ({
  getWindows: (names: WindowName[]) => names.flatMap((name) => windows[name] ?? []),
}))

const createWindow = () => {
  const webContents = Object.assign(new EventEmitter(), { isDestroyed: () => false, send: vi.fn() })
  return { webContents, isDestroyed: () => false }
}
const main = createWindow()
const microphone = createWindow()

/** Sends a request as if from that window's page. */
function send(name: string, from: typeof main, ...args: unknown[]) {
  const event = {
    sender: from.webContents,
    senderFrame: { url: pageAddress('index.html') },
    returnValue: undefined as unknown,
  }
  // Channels registered with `answer` have a handler here, and the others are reached as emitted
  // events. `result` is a function, so a refusal is thrown inside the assertion, and `event` is
  // returned so that `returnValue` can be read afterwards.
  const handler = ipcMain.handlers.get(name)
  return { event, result: () => (handler ? handler(event, ...args) : void ipcMain.emit(name, event, ...args)) }
}

beforeEach(() => {
  vi.spyOn(console, 'error').mockReturnValue()
  Object.assign(windows, { main, microphone })
})

it('runs a handler only for the windows that its channel allows', () => {
  const remove = vi.fn(() => ({ success: true }) as const)
  answer('audio-delete-all', remove)
  expect(send('audio-delete-all', main).result()).toEqual({ success: true })
  expect(send('audio-delete-all', microphone).result).toThrow('Unauthorized IPC sender window')
  // Called once for two requests: the refused one never reached the handler.
  expect(remove).toHaveBeenCalledOnce()
})

// A page that belongs to no known window may still ask for the version. No Ask window is
// registered, so that channel has no permitted sender, and even the main window is refused.
it('allows every page when a channel names no window, and none when its window is missing', () => {
  answer('get-app-version', () => '1.0')
  answer('ask-window:get-mode', () => 'cloud')
  expect(send('get-app-version', createWindow()).result()).toBe('1.0')
  expect(send('ask-window:get-mode', main).result).toThrow('Unauthorized IPC sender window')
})

// With a third argument, a refusal becomes an ordinary answer or a call instead of an exception.
it('uses the channel’s refusal handler, if it has one', () => {
  answer(
    'audio-load',
    () => ({ success: true, audioBlob: new Uint8Array() }),
    ({ message }) => ({ success: false, error: message }),
  )
  expect(send('audio-load', createWindow(), 1).result()).toEqual({
    success: false,
    error: 'Unauthorized IPC sender window',
  })
  const warn = vi.fn()
  listen('app-updater:set-tray-badge', vi.fn(), warn)
  send('app-updater:set-tray-badge', microphone, true).result()
  expect(warn).toHaveBeenCalledOnce()
})

it('unblocks the page when its synchronous request fails', () => {
  answerSync('get-transcription-history-sync', () => {
    throw new Error('damaged')
  })
  const { event, result } = send('get-transcription-history-sync', main, 'anon')
  expect(result).toThrow('damaged')
  // A page that sends synchronously waits until `returnValue` is set. It starts as undefined here,
  // so null proves that it was set despite the error.
  expect(event.returnValue).toBeNull()
})

it('sends to a live window, and silently skips a destroyed one', () => {
  sendToWindow(main as unknown as BrowserWindow, 'navigate-to', '/settings')
  expect(main.webContents.send).toHaveBeenCalledWith('navigate-to', '/settings')
  // Has no `webContents`, so sending without checking `isDestroyed` first would throw.
  const gone = { isDestroyed: () => true, webContents: undefined }
  expect(() => sendToWindow(gone as unknown as BrowserWindow, 'navigate-to', '/')).not.toThrow()
  expect(() => sendToWindow(undefined, 'navigate-to', '/')).not.toThrow()
})
