/** Lowers the system volume during a recording, so that the microphone does not pick up music. */
import path from 'node:path'
import { app } from 'electron'
import { createError, errorMessage } from '../../shared/errors'
import { createTurns } from '../../utils/inTurn'
import { createJsonStore, type JsonStore } from '../storage/jsonStore'
import { loadSystemVolume, type SystemVolume } from './systemVolume'

const DUCKED_VOLUME = 10
/** Some outputs set a slightly different volume than requested. */
const VOLUME_TOLERANCE = 2

const loweredVolumeNote = createJsonStore(() => path.join(app.getPath('userData'), 'lowered-volume.json'))

/** `note` outlives a crash, after which the volume would stay low. */
export function createAudioDucking(loadVolume: () => Promise<SystemVolume>, note: JsonStore = loweredVolumeNote) {
  const { inTurn, isIdle } = createTurns()
  let loading: Promise<SystemVolume | undefined> | undefined
  /** The volume to restore. Cleared only after a successful restore, so that a failed one can be retried. */
  let volumeBefore: number | null = null

  /** If the volume control fails to load, ducking stays off until the application restarts. */
  const load = () => {
    loading ??= loadVolume().then(
      (volume) => {
        console.info('Audio Ducking: Volume control loaded.')
        void inTurn(() => restoreAfterCrash(volume)).catch((error) =>
          console.warn('Audio Ducking: The volume could not be restored after a crash.', errorMessage(error)),
        )
        return volume
      },
      (error) => {
        console.warn('Audio Ducking: No volume control; ducking is disabled.', errorMessage(error))
        return undefined
      },
    )
    return loading
  }

  async function restoreAfterCrash(volume: SystemVolume): Promise<void> {
    const { before, lowered } = note.readAll()
    if (typeof before !== 'number' || typeof lowered !== 'number') return
    // Any other volume was set by the user since.
    if (Math.abs((await volume.getVolume()) - lowered) <= VOLUME_TOLERANCE) {
      await volume.setVolume(before)
      console.log(`Audio Ducking: Restored volume to ${before} after a crash`)
    }
    note.replaceAll({})
  }

  function keepNote(content: { before?: number; lowered?: number }): void {
    try {
      note.replaceAll(content)
    } catch (error) {
      console.warn('Audio Ducking: The volume could not be noted.', errorMessage(error))
    }
  }

  async function setDucked(isDucked: boolean): Promise<void> {
    const volume = await load()
    if (!volume) throw createError('AUDIO_DUCKING_UNAVAILABLE')
    await inTurn(async () => {
      if (isDucked && volumeBefore === null) {
        const before = await volume.getVolume()
        volumeBefore = before
        const lowered = Math.min(before, DUCKED_VOLUME)
        keepNote({ before, lowered })
        await volume.setVolume(lowered)
        console.log(`Audio Ducking: Lowered volume from ${before} to ${lowered}`)
      } else if (!isDucked && volumeBefore !== null) {
        await volume.setVolume(volumeBefore)
        console.log(`Audio Ducking: Restored volume to ${volumeBefore}`)
        volumeBefore = null
        keepNote({})
      }
    })
  }

  return {
    load,
    setDucked,
    /** Returns undefined when there is nothing to restore. */
    restore(): Promise<void> | undefined {
      if (volumeBefore === null && isIdle()) return undefined
      return setDucked(false).catch((error) => console.error('Failed to restore the volume:', error))
    },
  }
}

export const audioDucking = createAudioDucking(loadSystemVolume)
