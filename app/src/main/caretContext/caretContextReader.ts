/**
 * Reads the characters around the caret in the target application and adjusts the text to them. It never sends keys,
 * touches the clipboard or moves the focus. If the helper does not respond in time, the text is pasted unchanged.
 */
import { app } from 'electron'
import { addRecordingStateListener } from '../appState'
import { settingsStore } from '../settingsStore'
import { isAccessibilityTrusted } from '../utils/accessibilityTrust'
import { type HelperCommand, powerShellCommand } from '../utils/helperProcess'
import { adjustTextForCaretContext } from './caretAdjustment'
import { buildMacAxScript } from './macAxScript'
import { createResidentHelper, type ResidentHelper } from './residentHelper'
import { buildWindowsUiaScript } from './windowsUiaScript'

export const CARET_CONTEXT_SETTING_KEY = 'caretContextCapitalization'

const CARET_TIMEOUT_MS = 60
const PRIME_TIMEOUT_MS = 1500
const WARM_AFTER_START_MS = 4000

interface CaretContextReading {
  source: 'uia' | 'ax' | 'none'
  before?: unknown
  after?: unknown
  /** Why no context is available. */
  reason?: string
  waitedMs?: number
}

/** Other systems have no reader. */
const READER_COMMANDS: Partial<Record<NodeJS.Platform, () => HelperCommand>> = {
  win32: () => powerShellCommand(buildWindowsUiaScript(process.pid)),
  darwin: () => ['/usr/bin/osascript', ['-l', 'JavaScript', '-e', buildMacAxScript(process.pid)]],
}

let helper: ResidentHelper | undefined

/** Starts the helper ahead of the first paste. */
export function setupCaretContext(): void {
  setTimeout(() => getReader()?.warm(), WARM_AFTER_START_MS).unref()
  addRecordingStateListener(({ isRecording, mode }) => {
    // The first query to an application can be slow, so send one while the user is still dictating.
    if (isRecording && mode !== 'prompt') void getReader()?.request(PRIME_TIMEOUT_MS)
  })
  app.on('will-quit', disposeReader)
}

export function onCaretContextSettingChanged(value: unknown): void {
  if (value === false) disposeReader()
  else getReader()?.warm()
}

/** Returns the text to paste. */
export async function adjustTextForCaret(text: string): Promise<string> {
  try {
    const reader = getReader()
    if (!reader || !text.trim()) return text
    const { source, before, after, reason, waitedMs } = await readCaretContext(reader)
    const adjustment =
      source === 'none'
        ? { text, changed: false, prevClass: 'unknown', nextClass: 'unknown', decision: 'no-context' }
        : adjustTextForCaretContext(text, { before, after })
    const { prevClass: prev, nextClass: next, decision, changed } = adjustment
    console.info(`[CARET_CONTEXT] ${JSON.stringify({ source, reason, prev, next, decision, changed, waitedMs })}`)
    return adjustment.text
  } catch (error) {
    // Log the error's name only: its message could quote the text.
    console.warn('[CARET_CONTEXT] adjust failed', (error as Error).name)
    return text
  }
}

async function readCaretContext(reader: ResidentHelper): Promise<CaretContextReading> {
  if (!reader.isReady()) {
    reader.warm()
    return { source: 'none', reason: 'helper-not-ready' }
  }
  const askedAt = performance.now()
  const answer = await reader.request(CARET_TIMEOUT_MS)
  const waitedMs = Math.round(performance.now() - askedAt)
  if (!answer) return { source: 'none', reason: 'timeout-or-busy', waitedMs }
  const { s: source, b: before, a: after, r: reason } = answer
  if (source === 'uia' || source === 'ax') return { source, before, after, waitedMs }
  return { source: 'none', reason: typeof reason === 'string' ? reason : 'none', waitedMs }
}

/** Returns undefined when the setting is off, the platform has no reader, or the permission is missing. */
function getReader(): ResidentHelper | undefined {
  const command = READER_COMMANDS[process.platform]
  if (!command || !settingsStore.get(CARET_CONTEXT_SETTING_KEY) || !isAccessibilityTrusted()) return undefined
  helper ??= createResidentHelper(command(), (event, details = {}) =>
    console.info(`[CARET_CONTEXT] helper ${event} ${JSON.stringify(details)}`),
  )
  return helper
}

function disposeReader(): void {
  helper?.dispose()
  helper = undefined
}
