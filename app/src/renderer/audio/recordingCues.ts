/** The sounds that signal the start, stop and cancellation of a recording. */
import { getSoundVolume } from '../../services/settings/audioSettings'

export type CueName = 'start' | 'stop' | 'cancel'

const CUE_SOUND_FILES: Record<CueName, string> = {
  start: './assets/sounds/start_beep.mp3',
  stop: './assets/sounds/stop_beep.mp3',
  cancel: './assets/sounds/cancel_beep.mp3',
}

/** The files are much louder than a cue should be. */
const FULL_VOLUME = 0.25

const sounds = new Map<CueName, HTMLAudioElement>()
let startCueAt: number | undefined

/** Loads the cue on first use. Call it early to avoid a delay when the cue first plays. */
export function getCueAudio(name: CueName): HTMLAudioElement {
  let sound = sounds.get(name)
  if (!sound) {
    sound = new Audio(CUE_SOUND_FILES[name])
    sound.preload = 'auto'
    sounds.set(name, sound)
  }
  return sound
}

export function playCue(name: CueName): void {
  const sound = getCueAudio(name)
  rewind(sound)
  // An imported setting can be out of range, which would throw.
  sound.volume = Math.min(Math.max(FULL_VOLUME * getSoundVolume(), 0), 1)
  sound.play().catch((error) => console.warn('Audio playback interrupted:', error))
  if (name === 'start') startCueAt = performance.now()
}

export function stopCuesExcept(kept?: CueName): void {
  for (const [name, sound] of sounds) {
    if (name !== kept) rewind(sound)
  }
}

/** Milliseconds since the last start cue began; infinite before the first one. */
export const timeSinceStartCue = () =>
  startCueAt === undefined ? Number.POSITIVE_INFINITY : performance.now() - startCueAt

function rewind(sound: HTMLAudioElement): void {
  sound.pause()
  sound.currentTime = 0
}
