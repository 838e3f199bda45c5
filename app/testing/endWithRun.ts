/**
 * A worker survives the signal that ends its run, with its browsers and displays. Vitest replaces `process.exit`, so this
 * does the same: it announces the exit, which removes temporary files, and ends. What the worker started ends with it.
 */
if (process.listenerCount('disconnect') === 0) {
  process.once('disconnect', () => {
    try {
      process.emit('exit', 1)
    } finally {
      process.kill(process.pid, 'SIGKILL')
    }
  })
}
