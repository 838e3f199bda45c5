/** Whether a process with this id exists, whoever owns it. */
export function isRunning(id: number) {
  try {
    return process.kill(id, 0)
  } catch (error) {
    return (error as NodeJS.ErrnoException).code !== 'ESRCH'
  }
}
