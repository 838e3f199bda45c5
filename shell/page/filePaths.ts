type Ask = (question: string, count: number) => Promise<unknown>

/** Where the shell looks for the files whose paths the page asks for. */
export const ASKED_FILES = 'shell.files'

/**
 * Electron gives the preload the path of a chosen or dropped file synchronously. Here only the main process can look it
 * up, so the page's event is delayed until the paths are known.
 */
export function followFilePaths(ask: Ask): (file: File) => string {
  const paths = new WeakMap<File, string>()
  const learn = async (files: FileList) => {
    const unknown = [...files].filter((file) => !paths.has(file))
    Object.defineProperty(window, Symbol.for(ASKED_FILES), { value: unknown, configurable: true })
    const found = (await ask('file paths', unknown.length)) as string[]
    for (const [index, file] of unknown.entries()) paths.set(file, found[index] ?? '')
  }
  const isNew = (files: FileList | null | undefined): files is FileList =>
    [...(files ?? [])].some((file) => !paths.has(file))

  const onChange = async (event: Event) => {
    const input = event.target as HTMLInputElement
    if (input.type !== 'file' || !isNew(input.files)) return
    event.stopImmediatePropagation()
    await learn(input.files)
    input.dispatchEvent(new Event('change', { bubbles: true }))
  }
  window.addEventListener('change', onChange, true)

  const onDrop = async (event: DragEvent) => {
    const files = event.dataTransfer?.files
    if (!isNew(files)) return
    event.preventDefault()
    event.stopImmediatePropagation()
    // The event's data is no longer readable after dispatch.
    const dataTransfer = new DataTransfer()
    for (const file of files) dataTransfer.items.add(file)
    const { clientX, clientY, target } = event
    await learn(dataTransfer.files)
    target?.dispatchEvent(new DragEvent('drop', { bubbles: true, cancelable: true, clientX, clientY, dataTransfer }))
  }
  window.addEventListener('drop', onDrop, true)

  return (file) => paths.get(file) ?? ''
}
