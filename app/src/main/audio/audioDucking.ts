/** Lowers the system volume during a recording, so that the microphone does not pick up music. */
import { createError, errorMessage } from '../../shared/errors'
import { createTurns } from '../../utils/inTurn'
import { loadSystemVolume, type SystemVolume } from './systemVolume'

const DUCKED_VOLUME = 10

export function createAudioDucking(loadVolume: () => Promise<SystemVolume>) {
  const { inTurn, isIdle } = createTurns()
  let loading: Promise<SystemVolume | undefined> | undefined
  /** The volume to restore. Cleared only after a successful restore, so that a failed one can be retried. */
  let volumeBefore: number | null = null

  /** If the volume control fails to load, ducking stays off until the application restarts. */
  const load = () => {
    loading ??= loadVolume().then(
      (volume) => {
        console.info('Audio Ducking: Volume control loaded.')
        return volume
      },
      (error) => {
        console.warn('Audio Ducking: No volume control; ducking is disabled.', errorMessage(error))
        return undefined
      },
    )
    return loading
  }

  async function setDucked(isDucked: boolean): Promise<void> {
    const volume = await load()
    if (!volume) throw createError('AUDIO_DUCKING_UNAVAILABLE')
    await inTurn(async () => {
      if (isDucked && volumeBefore === null) {
        const before = await volume.getVolume()
        volumeBefore = before
        const lowered = Math.min(before, DUCKED_VOLUME)
        await volume.setVolume(lowered)
        console.log(`Audio Ducking: Lowered volume from ${before} to ${lowered}`)
      } else if (!isDucked && volumeBefore !== null) {
        await volume.setVolume(volumeBefore)
        console.log(`Audio Ducking: Restored volume to ${volumeBefore}`)
        volumeBefore = null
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
