import type { EventEmitter } from 'node:events'
import { rmSync } from 'node:fs'
import { createServer } from 'node:net'
import { createInterface } from 'node:readline'
import { raiseCancelable } from '../cancelable'
import { chooseMenuItem } from './menu'

/**
 * Lets tests trigger what Linux cannot. The socket `SHELL_DOOR` takes JSON lines and replies to each with one line.
 * - `{"emit": "powerMonitor.suspend", "values": []}` emits an event;
 * - `{"answer": "dialog.showOpenDialog", "value": {"canceled": false, "filePaths": ["/a"]}}` sets the next dialog's result;
 * - `{"answer": "systemPreferences.isTrustedAccessibilityClient", "value": false}` withdraws that permission;
 * - `{"choose": ["Tray", "Exit"]}` clicks an item in the latest menu of: `Tray`, `Menu.popup` or `application`.
 */
export type DoorMessage =
  { emit: string; values?: unknown[] } | { answer: string; value: unknown } | { choose: string[] }

const answers = new Map<string, unknown[]>()

/** The next answer that a test has queued for this call, if any. */
export function takeAnswer(call: string): unknown {
  return answers.get(call)?.shift()
}

export function openDoor(path: string, electron: Record<string, unknown>): void {
  rmSync(path, { force: true })
  const server = createServer((socket) => {
    socket.on('error', () => {})
    createInterface(socket).on('line', (line) => {
      try {
        obey(JSON.parse(line), electron)
        socket.write('{"ok":true}\n')
      } catch (error) {
        socket.write(`${JSON.stringify({ error: String(error) })}\n`)
      }
    })
  })
  server.listen(path).unref()
  process.once('exit', () => rmSync(path, { force: true }))
}

function obey(message: DoorMessage, electron: Record<string, unknown>): void {
  if ('emit' in message) {
    const [name = '', event = ''] = message.emit.split('.')
    raiseCancelable(electron[name] as EventEmitter, event, {}, ...(message.values ?? []))
  } else if ('answer' in message) {
    answers.set(message.answer, [...(answers.get(message.answer) ?? []), message.value])
  } else {
    const [place = '', ...labels] = message.choose
    chooseMenuItem(place, labels)
  }
}
