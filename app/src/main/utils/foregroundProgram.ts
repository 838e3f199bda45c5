/** Programs in which Ctrl+C or Ctrl+V would do the wrong thing, and those that get none of our keys. */
import { win32 } from 'node:path'
import { errorMessage } from '../../shared/errors'
import { runProgram } from './runProgram'
import { windowsCalls } from './windowsCalls'

/** Matches whole names of programs and window classes. Both JavaScript and xdotool read the pattern. */
const anyOf = (names: string) => `^(${names.trim().split(/\s+/).join('|')})$`

const PATTERNS = {
  terminal: anyOf(`
    .*Console(Window)?Class CASCADIA_HOSTING_WINDOW_CLASS .*terminal.* .*xterm.* .*wezterm.* .*alacritty .*ghostty .*urxvt
    mintty putty kitty hyper tabby termius warp securecrt xshell ttermpro
    konsole yakuake guake tilda tilix terminator terminology st-256color org.gnome.(Console|Ptyxis)
  `),
  /** Editors with a terminal, and programs that show another computer. */
  mayShowTerminal: anyOf(`
    code code.-.insiders code-oss vscodium cursor windsurf kiro trae positron (dev.zed.)?zed devenv jetbrains-.*
    (idea|pycharm|webstorm|phpstorm|clion|goland|rider|rubymine|rustrover|datagrip|studio)64 rstudio powershell_ise
    mstsc msrdc wfica32 cdviewer vmware.* horizon.* vmconnect virtualboxvm anydesk teamviewer rustdesk .*vncviewer.*
  `),
}
type ProgramKind = keyof typeof PATTERNS

const XDOTOOL_TIME_LIMIT_MS = 1000
const ACCESS_DENIED = 5
const QUERY_LIMITED_INFORMATION = 0x1000
const LONGEST_CLASS_NAME = 256
const LONGEST_PATH = 1024

/** On Windows and Linux. Any other program is undefined. */
export async function kindOfForegroundProgram(): Promise<ProgramKind | undefined> {
  const kinds = Object.keys(PATTERNS) as ProgramKind[]
  if (process.platform === 'win32') {
    const names = askWindows(namesOfForeground, [])
    return kinds.find((kind) => names.some((name) => new RegExp(PATTERNS[kind], 'i').test(name)))
  }
  const xdotool = (...args: string[]) => runProgram('xdotool', args, XDOTOOL_TIME_LIMIT_MS).catch(() => '')
  const searches = kinds.map((kind) => xdotool('search', '--class', PATTERNS[kind]))
  const [front, ...found] = await Promise.all([xdotool('getactivewindow'), ...searches])
  return front ? kinds[found.findIndex((windows) => windows.split('\n').includes(front))] : undefined
}

/** The window's class, and the program's file name without its extension. */
function namesOfForeground(): string[] {
  const calls = windowsCalls()
  const window = calls.getForegroundWindow()
  const className = readText(LONGEST_CLASS_NAME, (text) => calls.getClassName(window, text, LONGEST_CLASS_NAME))

  const processId = [0]
  calls.getWindowThreadProcessId(window, processId)
  const handle = calls.openProcess(QUERY_LIMITED_INFORMATION, 0, processId[0])
  const path = readText(LONGEST_PATH, (text) => {
    const length = [LONGEST_PATH]
    return calls.queryFullProcessImageName(handle, 0, text, length) && length[0]
  })
  calls.closeHandle(handle)
  return [className, win32.parse(path).name]
}

/** `fill` writes the text and returns its length. */
function readText(capacity: number, fill: (text: Buffer) => number): string {
  const text = Buffer.alloc(2 * capacity)
  return text.toString('utf16le', 0, 2 * fill(text))
}

/**
 * Whether Windows keeps our keys from the program in front, as it does if only that program runs as administrator. Sending
 * them reports no error, but Windows refuses messages to the program too, and reports that.
 */
export const isForegroundOutOfReach = () => process.platform === 'win32' && askWindows(isMessageRefused, false)

function isMessageRefused(): boolean {
  const calls = windowsCalls()
  // No program knows this message.
  const message = calls.registerWindowMessage('Vudedir.AreKeysAllowed')
  return !calls.postMessage(calls.getForegroundWindow(), message, 0, 0) && calls.getLastError() === ACCESS_DENIED
}

/** Without the package for these calls, the system key sender still works. */
function askWindows<Answer>(question: () => Answer, otherwise: Answer): Answer {
  try {
    return question()
  } catch (error) {
    console.warn('The program in front is unknown.', errorMessage(error))
    return otherwise
  }
}
