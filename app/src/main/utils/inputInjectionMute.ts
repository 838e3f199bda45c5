/**
 * Keys that the application injects also reach its own key listener. The listener is muted around each injection, so
 * that an injected Alt release is not mistaken for a tap.
 */
const DEFAULT_MUTE_MS = 400

/** Milliseconds since the epoch. */
let muteUntil = 0

/** Extends the running mute when it would end earlier, and never shortens it. */
export function muteInputListeners(durationMs = DEFAULT_MUTE_MS): void {
  muteUntil = Math.max(muteUntil, Date.now() + durationMs)
}

export const isInputMuted = (): boolean => Date.now() < muteUntil

export function clearInputMute(): void {
  muteUntil = 0
}
