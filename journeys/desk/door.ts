import { once } from 'node:events'
import { connect } from 'node:net'
import { join } from 'node:path'
import type { DoorMessage } from '../../shell/system/door'

/** The test's end of the shell's door. */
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
    /** Answers the next save dialog. */
    saveAs: (filePath: string) => send({ answer: 'dialog.showSaveDialog', value: { canceled: false, filePath } }),
    /** Answers the next open dialog. */
    pickFiles: (...filePaths: string[]) =>
      send({ answer: 'dialog.showOpenDialog', value: { canceled: false, filePaths } }),
  }
}
