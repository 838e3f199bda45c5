/**
 * A worker survives the signal that ends its run, with its browsers and displays. It cannot exit by itself, because
 * Vitest replaces `process.exit`. What it started ends with it.
 */
if (process.listenerCount('disconnect') === 0) process.once('disconnect', () => process.kill(process.pid, 'SIGKILL'))
