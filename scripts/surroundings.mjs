// @ts-check
import { connect } from 'node:net'

export const PORT_IS_TAKEN =
  'Port 3000 is taken, perhaps by a Vudedir with another home folder: stop the program that uses it and try again.'

/** Why no window could be shown here, if none could. */
export async function displayProblem() {
  if (process.platform !== 'linux' || (await answers(display()))) return undefined
  const { DISPLAY } = process.env
  return DISPLAY ? `none responds at ${DISPLAY}` : 'DISPLAY is not set'
}

export const isPortTaken = () => answers({ host: 'localhost', port: 3000 })

/** An address such as ":0" is a local socket; "localhost:10.0" is a TCP port counted from 6000. */
function display() {
  const [, host, number] = /^(.*):(\d+)/.exec(process.env.DISPLAY ?? '') ?? []
  if (!number) return undefined
  return host ? { host, port: 6000 + Number(number) } : { path: `/tmp/.X11-unix/X${number}` }
}

/** @param {import('node:net').NetConnectOpts | undefined} address
 * @returns {Promise<boolean>} */
function answers(address) {
  if (!address) return Promise.resolve(false)
  return new Promise((resolve) => {
    const socket = connect(address)
    socket.once('connect', () => resolve(true)).once('error', () => resolve(false))
    socket.once('connect', () => socket.destroy())
  })
}
