/**
 * Keys that the application sends reach its own key listener, too. Around each of them the listener acts on nothing, so that an
 * injected release of Alt is not taken for the user's tap.
 */
export const DEFAULT_MUTE_MS = 400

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
