const systemHere = process.platform

/** For `it.runIf(isLinux)`: Chromium, ffmpeg and the recorded speech are installed on Linux only. */
export const isLinux = systemHere === 'linux'

/** Fakes the platform until the test ends, so that the result is the same on every computer. */
export function runOn(platform: string): void {
  Object.defineProperty(process, 'platform', { value: platform })
}

export const restorePlatform = () => runOn(systemHere)
