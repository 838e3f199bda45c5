/** The position and visibility of the floating microphone button. */
import { LEGACY_WINDOW_WIDTH, WINDOW_WIDTH } from '../../shared/microphoneWindowLayout'
import type { Point } from '../../shared/screen'
import { onOff, setting, someText } from './setting'

export const { get: getMicrophoneHidden, save: setMicrophoneHidden } = setting({
  key: 'microphoneHidden',
  scope: 'account',
  stored: 'text',
  fallback: false,
  ...onOff,
  relayAs: 'microphoneHidden',
})

/** Reports whether the button is hidden, which the main process decides, now and after each change. */
export function followMicrophoneHidden(report: (isHidden: boolean) => void): () => void {
  let hasChanged = false
  const unsubscribe = window.desktopAPI.onSettingsUpdate((_event, key, isHidden) => {
    if (key !== 'microphoneHidden') return
    hasChanged = true
    report(Boolean(isHidden))
  })
  // A change can overtake the answer, which is then out of date.
  const reportFirst = (isHidden: boolean) => hasChanged || report(isHidden)
  window.desktopAPI.getMicrophoneHiddenState().then(reportFirst, () => reportFirst(false))
  return unsubscribe
}

const rememberPosition = setting({
  key: 'microphoneRememberPosition',
  scope: 'account',
  stored: 'text',
  fallback: false,
  ...onOff,
  relayAs: 'microphoneRememberPosition',
})
export const getRememberPosition = rememberPosition.get

export function setRememberPosition(isOn: boolean): void {
  if (!isOn) clearSavedPosition()
  rememberPosition.save(isOn)
}

interface WindowPosition extends Point {
  windowWidth?: number
}

const savedPosition = setting<WindowPosition | null>({
  key: 'microphoneSavedPosition',
  scope: 'account',
  stored: 'json',
  fallback: null,
  // Validated in `getSavedPosition`, which logs invalid data.
  read: (stored) => stored as WindowPosition | null,
})
export const clearSavedPosition = savedPosition.clear

/** The window's top left corner, adjusted for width changes so that the centred button stays where the user left it. */
export function getSavedPosition(): Point | null {
  const saved = savedPosition.get()
  if (!saved) {
    console.log('microphoneSettings: No saved position found')
    return null
  }
  const { x, y, windowWidth } = saved
  if (!Number.isFinite(x) || !Number.isFinite(y)) {
    console.warn('microphoneSettings: Invalid saved position data:', saved)
    return null
  }
  const width = Number.isFinite(windowWidth) ? Number(windowWidth) : LEGACY_WINDOW_WIDTH
  return { x: Math.round(x + (width - WINDOW_WIDTH) / 2), y }
}

export function savePosition(x: number, y: number): void {
  if (Number.isFinite(x) && Number.isFinite(y)) {
    savedPosition.save({ x: Math.round(x), y: Math.round(y), windowWidth: WINDOW_WIDTH })
  } else console.warn('microphoneSettings: Attempted to save invalid position', { x, y })
}

/** Only carried in the account's data. The button is placed by its saved position. */
const edge = setting<string>({
  key: 'microphone_edge',
  scope: 'account',
  stored: 'text',
  fallback: 'bottom',
  read: someText,
})
export const getMicrophoneEdge = edge.get

export function saveMicrophoneEdge(value: string): void {
  if (typeof value === 'string') edge.save(value)
}

const edgeOffset = setting<number>({
  key: 'microphone_edge_offset',
  scope: 'account',
  stored: 'json',
  fallback: 0.5,
  read(stored) {
    const offset = Number.parseFloat(String(stored))
    return Number.isNaN(offset) ? undefined : Math.min(Math.max(offset, 0), 1)
  },
})
export const getMicrophoneEdgeOffset = edgeOffset.get

export function saveMicrophoneEdgeOffset(value: number): void {
  if (typeof value === 'number' && !Number.isNaN(value)) edgeOffset.save(value)
}

export function resetMicrophoneSettings(): void {
  for (const one of [edge, edgeOffset, rememberPosition, savedPosition]) one.clear()
}
