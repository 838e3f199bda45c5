/** Time limits that grow with a recording, since a long one takes longer to upload, to transcribe and to rewrite. */

import type { ProviderMode } from '../shared/providerMode'
import { startAge } from '../utils/startAge'

/** After this long, the user has moved on, and the text could end up in any program. */
const pasteLimitMs = (recording: Blob | null) => 60_000 + Math.round((recording?.size ?? 0) / 40)

/** Longer than the paste limit, because a late text is still kept in the history. */
export const uploadLimitMs = (recording: Blob) => 2 * pasteLimitMs(recording)

export type PasteLimit = ReturnType<typeof startPasteLimit>

/** Starts when a recording is handed over for transcription. Call `end` when its text has been dealt with. */
export function startPasteLimit(recording: Blob | null, serviceMode: ProviderMode, onPassed: () => void) {
  if (serviceMode === 'local') return startLocalPasteLimit()
  const limitMs = pasteLimitMs(recording)
  const age = startAge()
  let hasPassed = false
  const timer = setTimeout(() => {
    hasPassed = true
    onPassed()
  }, limitMs)
  return {
    /**
     * Decides whether the text is pasted. `onPassed` is not called afterwards, however long the paste takes. Unlike the timer,
     * this also counts the time that the computer was asleep.
     */
    allowsPaste() {
      clearTimeout(timer)
      return !hasPassed && age() < limitMs
    },
    end: () => clearTimeout(timer),
  }
}

/** A slow computer needs minutes to rewrite a long text, so only sleep ends the wait: the text would be pasted hours later. */
function startLocalPasteLimit() {
  let wasAsleep = false
  const end = window.desktopAPI.onSystemPowerEvent((_event, state) => {
    if (state === 'suspend') wasAsleep = true
  })
  return { allowsPaste: () => !wasAsleep, end }
}
