/**
 * The window that the user was working in when they asked a question. The answer is pasted only after that window is
 * confirmed to be in front again.
 */
import { encodePowerShell, runProgram } from '../utils/runProgram'
import { MAC_CAPTURE, macRestore, WINDOWS_CAPTURE, windowsRestore } from './sourceWindowScripts'

/** Plain values, valid for as long as the window or the application exists. */
export type SourceWindow = { hwnd: string; pid: string } | { bundle: string }

const POWERSHELL_TIME_LIMIT_MS = 5000
const DIGITS = /^\d+$/
const BUNDLE = /^[\w.-]+$/

/** Returns null when the window cannot be determined or belongs to this application. */
export async function captureSourceWindow(): Promise<SourceWindow | null> {
  try {
    if (process.platform === 'win32') {
      const [, hwnd, pid] = /^(\d+):(\d+)$/.exec(await runPowerShell(WINDOWS_CAPTURE)) ?? []
      return hwnd && pid && pid !== String(process.pid) ? { hwnd, pid } : null
    }
    if (process.platform === 'darwin') {
      const bundle = await runAppleScript(MAC_CAPTURE)
      return BUNDLE.test(bundle) ? { bundle } : null
    }
  } catch {
    // Callers handle a missing window.
  }
  return null
}

/** Returns whether the window is now in front. */
export async function restoreSourceWindow(source: SourceWindow | null): Promise<boolean> {
  if (!source) return false
  try {
    if (process.platform === 'win32' && 'hwnd' in source && DIGITS.test(source.hwnd) && DIGITS.test(source.pid)) {
      return (await runPowerShell(windowsRestore(source.hwnd, source.pid))) === 'True'
    }
    if (process.platform === 'darwin' && 'bundle' in source && BUNDLE.test(source.bundle)) {
      return (await runAppleScript(...macRestore(source.bundle))) === source.bundle
    }
  } catch {
    // A failed restore counts as "not in front".
  }
  return false
}

const runPowerShell = (script: string) =>
  runProgram(
    'powershell.exe',
    ['-NoProfile', '-NonInteractive', '-EncodedCommand', encodePowerShell(script)],
    POWERSHELL_TIME_LIMIT_MS,
  )

const runAppleScript = (...statements: string[]) =>
  runProgram(
    '/usr/bin/osascript',
    statements.flatMap((statement) => ['-e', statement]),
  )
