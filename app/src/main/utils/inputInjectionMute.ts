/**
 * Keys that the application injects also reach its own key listener. The listener is muted around each injection, so
 * that an injected Alt release is not mistaken for a tap.
 */
const DEFAULT_MUTE_MS = 400

/** On the `performance.now` clock, as every time in the key listener: the system clock can be set back by hours. */
let muteUntil = 0

/** Extends the running mute when it would end earlier, and never shortens it. */
export function muteInputListeners(durationMs = DEFAULT_MUTE_MS): void {
  muteUntil = Math.max(muteUntil, performance.now() + durationMs)
}

export const isInputMuted = (): boolean => performance.now() < muteUntil

export function clearInputMute(): void {
  muteUntil = 0
}
