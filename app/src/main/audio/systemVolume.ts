import { createRequire } from 'node:module'
import { runProgram } from '../utils/runProgram'

/** The volume of the system's sound output, in percent. */
export interface SystemVolume {
  getVolume(): Promise<number>
  setVolume(percent: number): Promise<void>
}

export async function loadSystemVolume(): Promise<SystemVolume> {
  const { default: loudness } = await import('loudness')
  const { getVolume, setVolume } = process.platform === 'win32' ? createWindowsVolume() : loudness
  return {
    async getVolume() {
      const volume = await getVolume()
      // Some outputs, such as HDMI on a Mac, have no volume.
      if (Number.isNaN(volume)) throw new Error('The system volume cannot be read')
      return volume
    },
    setVolume,
  }
}

/**
 * The package launches its Windows executable with a console window, which would take the focus from the application
 * that the user is dictating into. We launch the executable ourselves instead.
 */
function createWindowsVolume(): SystemVolume {
  const require = createRequire(import.meta.url)
  const program = require.resolve('loudness/impl/windows/adjust_get_current_system_volume_vista_plus.exe')
  return {
    async getVolume() {
      // It prints the volume and whether the sound is muted.
      return Number.parseInt(await runProgram(program, []), 10)
    },
    async setVolume(percent) {
      await runProgram(program, [String(percent)])
    },
  }
}
