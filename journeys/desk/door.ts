import { once } from 'node:events'
import { connect } from 'node:net'
import { join } from 'node:path'
import type { DoorMessage } from '../../shell/system/door'

/** The client for the shell's control socket. */
export function createDoor(folder: string) {
  const path = join(folder, 'door')

  async function send(message: DoorMessage): Promise<void> {
    const socket = connect(path)
    socket.write(`${JSON.stringify(message)}\n`)
    const [line] = await once(socket, 'data').finally(() => socket.destroy())
    const { error } = JSON.parse(String(line))
    if (error) throw new Error(error)
  }

  return {
    path,
    send,
    /** Sets the result of the next save dialog. */
    saveAs: (filePath: string) => send({ answer: 'dialog.showSaveDialog', value: { canceled: false, filePath } }),
    /** Sets the result of the next open dialog. */
    pickFiles: (...filePaths: string[]) =>
      send({ answer: 'dialog.showOpenDialog', value: { canceled: false, filePaths } }),
  }
}
