/** Closing the main window only hides it until the application really quits. */
let quitting = false

export const isQuitting = (): boolean => quitting

export function setIsQuitting(value: boolean): void {
  quitting = value
}
