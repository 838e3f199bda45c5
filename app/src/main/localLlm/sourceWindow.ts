/**
 * The window that the user was working in when they asked a question. The answer is pasted only after that window is
 * confirmed to be in front again.
 */
import { wait } from '../../utils/wait'
import { runProgram } from '../utils/runProgram'
import { windowsCalls } from '../utils/windowsCalls'

/** Plain values (on Windows, decimal digits), valid for as long as the window or the application exists. */
export type SourceWindow = { hwnd: string; pid: string } | { bundle: string }

/**
 * A program that hangs must not block this call, and all later insertions with it, but the user needs time to read and
 * answer the question whether Vudedir may control the program.
 */
const APPLESCRIPT_TIME_LIMIT_MS = 30_000
/** The time that a window needs to come to the front. */
const SETTLE_MS = 100
const BUNDLE = /^[\w.-]+$/
const GET_FRONTMOST =
  'tell application "System Events" to get bundle identifier of first application process whose frontmost is true'

/** Returns null when the window cannot be determined or belongs to this application. */
export async function captureSourceWindow(): Promise<SourceWindow | null> {
  try {
    if (process.platform === 'win32') {
      const hwnd = getForegroundWindow()
      const pid = ownerOf(hwnd)
      return pid === '0' || pid === String(process.pid) ? null : { hwnd, pid }
    }
    if (process.platform === 'darwin') {
      const bundle = await runAppleScript(GET_FRONTMOST)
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
    if (process.platform === 'win32' && 'hwnd' in source) return await restoreWindow(source)
    if (process.platform === 'darwin' && 'bundle' in source) return await restoreApplication(source)
  } catch {
    // A failed restore counts as "not in front".
  }
  return false
}

const getForegroundWindow = () => String(windowsCalls().getForegroundWindow())

/** Returns "0" if there is no such window. */
function ownerOf(hwnd: string): string {
  const owner = [0]
  windowsCalls().getWindowThreadProcessId(BigInt(hwnd), owner)
  return String(owner[0])
}

async function restoreWindow({ hwnd, pid }: { hwnd: string; pid: string }): Promise<boolean> {
  // The handle may belong to another application by now.
  if (ownerOf(hwnd) !== pid) return false
  windowsCalls().setForegroundWindow(BigInt(hwnd))
  await wait(SETTLE_MS)
  return getForegroundWindow() === hwnd
}

async function restoreApplication({ bundle }: { bundle: string }): Promise<boolean> {
  if (!BUNDLE.test(bundle)) return false
  const activate = `tell application id "${bundle}" to activate`
  return (await runAppleScript(activate, `delay ${SETTLE_MS / 1000}`, GET_FRONTMOST)) === bundle
}

const runAppleScript = (...statements: string[]) =>
  runProgram(
    '/usr/bin/osascript',
    statements.flatMap((statement) => ['-e', statement]),
    APPLESCRIPT_TIME_LIMIT_MS,
  )
