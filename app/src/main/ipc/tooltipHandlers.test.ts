/*
 * Tests the tooltip channels against a fake window that records calls and messages in one list, so
 * their relative order can be compared. The tests control whether the window exists and whether
 * its page is loading, then send messages through the test channels.
 */
import { EventEmitter } from 'node:events'
import { beforeEach, expect, it, vi } from 'vitest'
import { ask } from '../../../testing/testChannels'
import { setupTooltipHandlers } from './tooltipHandlers'

/** The calls made on the window, in order. */
let happened: unknown[]
let isMade: boolean
let isLoading = true
/**
 * `isLoading` reads the variable on each call, so a test can change it after the setup.
 */
const page = Object.assign(new EventEmitter(), { isLoading: () => isLoading })
const does = (name: string) => (value?: unknown) => happened.push([name, value])
/**
 * `sent.push` writes to the same list as the window's methods, which keeps messages and calls in
 * one sequence.
 */
const tooltip = {
  webContents: page,
  showInactive: does('show'),
  hide: does('hide'),
  setIgnoreMouseEvents: does('lets clicks through'),
  sent: { push: (message: unknown) => happened.push(message) },
}

vi.mock('../messaging/channels', () => import('../../../testing/testChannels'))
// Creating the window sets `isMade`, after which `getWindow` finds it too.
vi.mock('../windowManager', () => ({
  getWindow: () => (isMade ? tooltip : undefined),
  ensureTooltipWindow() {
    isMade = true
    return tooltip
  },
}))

beforeEach(() => {
  happened = []
  isMade = false
  isLoading = true
  setupTooltipHandlers()
})

it('is created for the first notice, which is held until the page has loaded', () => {
  ask('set-tooltip-window-visibility', false)
  // Hiding must not create a window.
  expect(isMade).toBe(false)
  ask('tooltip-content', { message: 'one' })
  ask('tooltip-content', { message: 'two', isDismissible: true })
  ask('set-tooltip-window-visibility', true)
  // Showing is not held back, so it precedes both notices, which then arrive in the order they
  // were sent.
  page.emit('did-finish-load')
  expect(happened).toEqual([
    ['lets clicks through', true],
    ['lets clicks through', false],
    ['show', undefined],
    ['tooltip-content', { message: 'one' }],
    ['tooltip-content', { message: 'two', isDismissible: true }],
  ])
})

it('clears a hidden notice, so that it does not flash before the next one', () => {
  isLoading = false
  ask('tooltip-content', { message: 'one' })
  happened = []
  ask('set-tooltip-window-visibility', false)
  expect(happened).toEqual([
    ['hide', undefined],
    ['tooltip-content', undefined],
  ])
})
