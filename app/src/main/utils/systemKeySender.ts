/** Sends keys through a system program. This is slow, because it starts a process per chord, but always available. */
import { runProgram } from './runProgram'

/** A permission prompt could block the program indefinitely, and all later insertions with it. */
const TIME_LIMIT_MS = 10_000

export async function sendThroughSystem(key: string, modifiers: readonly string[]): Promise<void> {
  const [program, args] = keystrokeCommand(process.platform, key, modifiers)
  await runProgram(program, args, TIME_LIMIT_MS)
}

export function keystrokeCommand(
  platform: NodeJS.Platform,
  key: string,
  modifiers: readonly string[],
): [program: string, args: string[]] {
  const has = (...names: string[]) => modifiers.some((modifier) => names.includes(modifier))
  if (platform === 'darwin') {
    const clause = formatAppleScriptModifiers(modifiers)
    return ['/usr/bin/osascript', ['-e', `tell application "System Events" to keystroke "${key}"${clause}`]]
  }
  if (platform === 'win32') {
    const sequence = `${has('shift') ? '+' : ''}${has('alt') ? '%' : ''}${has('control', 'ctrl') ? '^' : ''}${key === 'insert' ? '{INSERT}' : key}`
    const script = `Add-Type -AssemblyName System.Windows.Forms; [System.Windows.Forms.SendKeys]::SendWait('${sequence}')`
    return ['powershell', ['-NoProfile', '-NonInteractive', '-Command', script]]
  }
  const chord = [...modifiers.map((name) => (name === 'control' ? 'ctrl' : name)), key === 'insert' ? 'Insert' : key]
  // `--clearmodifiers` presses the modifiers again afterwards, so one that the user has released by then would stay
  // down.
  const lifted = ['shift', 'alt', 'super'].filter((name) => !chord.includes(name))
  return ['xdotool', [...lifted.flatMap((name) => ['keyup', name]), 'key', chord.join('+')]]
}

const APPLE_SCRIPT_NAMES: Record<string, string> = {
  command: 'command down',
  cmd: 'command down',
  control: 'control down',
  ctrl: 'control down',
  option: 'option down',
  alt: 'option down',
  shift: 'shift down',
}

function formatAppleScriptModifiers(modifiers: readonly string[]): string {
  const names = new Set(modifiers.flatMap((modifier) => APPLE_SCRIPT_NAMES[modifier.toLowerCase()] ?? []))
  return names.size ? ` using {${[...names].join(', ')}}` : ''
}
