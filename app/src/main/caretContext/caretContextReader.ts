/**
 * Finds out what stands around the caret of the application that a text is about to be pasted into, and fits the text to it. Neither
 * sends keys nor touches clipboard or focus, and never makes a paste wait noticeably: without an answer in time the text stays as it is.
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
  /** Why there is no answer. */
  reason?: string
  waitedMs?: number
}

/** Other systems have no reader. */
const READER_COMMANDS: Partial<Record<NodeJS.Platform, () => HelperCommand>> = {
  win32: () => powerShellCommand(buildWindowsUiaScript(process.pid)),
  darwin: () => ['/usr/bin/osascript', ['-l', 'JavaScript', '-e', buildMacAxScript(process.pid)]],
}

let helper: ResidentHelper | undefined

/** Has the reader ready before the first paste. */
export function setupCaretContext(): void {
  setTimeout(() => getReader()?.warm(), WARM_AFTER_START_MS).unref()
  addRecordingStateListener(({ isRecording, mode }) => {
    // The first question to an application can take long, so it is asked while the user dictates into it.
    if (isRecording && mode !== 'prompt') void getReader()?.request(PRIME_TIMEOUT_MS)
  })
  app.on('will-quit', disposeReader)
}

export function onCaretContextSettingChanged(value: unknown): void {
  if (value === false) disposeReader()
  else getReader()?.warm()
}

/** Answers the text to paste. */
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
    // The name only: a message could quote the text.
    console.warn('[CARET_CONTEXT] adjust failed', (error as Error).name)
    return text
  }
}

async function readCaretContext(reader: ResidentHelper): Promise<CaretContextReading> {
  if (!reader.isReady()) {
    reader.warm()
    return { source: 'none', reason: 'helper-not-ready' }
  }
  const askedAt = Date.now()
  const answer = await reader.request(CARET_TIMEOUT_MS)
  const waitedMs = Date.now() - askedAt
  if (!answer) return { source: 'none', reason: 'timeout-or-busy', waitedMs }
  const { s: source, b: before, a: after, r: reason } = answer
  if (source === 'uia' || source === 'ax') return { source, before, after, waitedMs }
  return { source: 'none', reason: typeof reason === 'string' ? reason : 'none', waitedMs }
}

/** Nothing where the user switched it off, or where the system has no reader or does not allow it. */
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
