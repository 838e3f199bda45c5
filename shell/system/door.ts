import type { EventEmitter } from 'node:events'
import { rmSync } from 'node:fs'
import { createServer } from 'node:net'
import { createInterface } from 'node:readline'
import { raiseCancelable } from '../cancelable'
import { chooseMenuItem } from './menu'

/**
 * The way for tests to do what Linux cannot: lines of JSON on the socket that `SHELL_DOOR` names, each answered by a line.
 * - `{"emit": "powerMonitor.suspend", "values": []}` raises an event;
 * - `{"answer": "dialog.showOpenDialog", "value": {"canceled": false, "filePaths": ["/a"]}}` answers the next such dialog;
 * - `{"choose": ["Tray", "Exit"]}` clicks through the menu last shown at that place: `Tray`, `Menu.popup` or `application`.
 */
export type DoorMessage =
  { emit: string; values?: unknown[] } | { answer: string; value: unknown } | { choose: string[] }

const answers = new Map<string, unknown[]>()

/** The answer that a test has left for a dialog, if any. */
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
