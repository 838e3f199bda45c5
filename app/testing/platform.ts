const systemHere = process.platform

/** For `it.runIf(isLinux)`: Chromium, ffmpeg and the recorded speech are installed on Linux only. */
export const isLinux = systemHere === 'linux'

/** Until the test ends, so that it says the same on every developer's computer. */
export function runOn(platform: string): void {
  Object.defineProperty(process, 'platform', { value: platform })
}

export const restorePlatform = () => runOn(systemHere)
