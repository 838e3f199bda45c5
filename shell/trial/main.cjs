/** An empty application: tests send it functions to run in its main process. */
const electron = require('electron')
const path = require('node:path')

const pages = path.join(__dirname, 'page.html')
const preload = path.join(__dirname, 'preload.cjs')
const sleep = (milliseconds) => new Promise((resolve) => setTimeout(resolve, milliseconds))

/**
 * Checks at least once, then about every 20 ms for 15 seconds; `holds` may be asynchronous.
 */
async function until(holds) {
  const end = Date.now() + 15_000
  while (!(await holds())) {
    if (Date.now() > end) throw new Error(`Timed out waiting for ${holds}`)
    await sleep(20)
  }
}

process.on('message', async ({ id, code, values }) => {
  try {
    // Rebuilds the function from its source text, so it sees only globals, `require` and its
    // arguments, not the variables of the test.
    const run = new Function('require', `return ${code}`)(require)
    process.send({ id, value: await run({ ...electron, pages, preload, sleep, until, kept: globalThis }, ...values) })
  } catch (error) {
    process.send({ id, error: String(error?.stack ?? error) })
  }
})
process.on('disconnect', () => process.exit())
// Without a listener, Electron would quit when the last window closes, and later functions could
// not run.
electron.app.on('window-all-closed', () => {})
electron.app.whenReady().then(() => process.send({ ready: true }))
