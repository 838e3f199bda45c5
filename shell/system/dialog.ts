/*
 * Shows Electron's open, save, message and error dialogs through zenity. Those that return a
 * result record the call, then look for a queued answer, and only without one do they start zenity
 * and turn its output into Electron's result. The error box has no result, so it records the call
 * and does not wait for the window. `saveCopy` uses the same save dialog, so a queued answer
 * steers it too.
 */
import { copyFile } from 'node:fs/promises'
import { refuseUnknown } from '../missing'
import { record } from '../record'
import { takeAnswer } from './door'
import { askWithZenity } from './zenity'

/** The options may be preceded by a window argument. */
function optionsOf<T>(args: unknown[]): T {
  return (args.at(-1) ?? {}) as T
}

/** A dialog's result comes from a test, or else from the desktop's native dialog. With neither, it is dismissed. */
export const dialog = refuseUnknown(
  {
    async showOpenDialog(...args: unknown[]): Promise<Electron.OpenDialogReturnValue> {
      const options = optionsOf<Electron.OpenDialogOptions>(args)
      // Recorded before the answer is taken, so that answered calls are recorded as well.
      record('dialog.showOpenDialog', options)
      const answer = takeAnswer('dialog.showOpenDialog') as Electron.OpenDialogReturnValue | undefined
      if (answer) return answer
      const properties = options.properties ?? []
      const chosen = await askWithZenity([
        '--file-selection',
        '--separator=\n',
        `--title=${options.title ?? ''}`,
        `--filename=${options.defaultPath ?? ''}`,
        ...(properties.includes('openDirectory') ? ['--directory'] : []),
        ...(properties.includes('multiSelections') ? ['--multiple'] : []),
      ])
      // Splits on the separator passed above: `/a` and `/b` on two lines give `['/a', '/b']`. The
      // empty case is handled apart, because splitting an empty string would give one empty path.
      return { canceled: !chosen, filePaths: chosen ? chosen.split('\n') : [] }
    },

    async showSaveDialog(...args: unknown[]): Promise<Electron.SaveDialogReturnValue> {
      const options = optionsOf<Electron.SaveDialogOptions>(args)
      record('dialog.showSaveDialog', options)
      const answer = takeAnswer('dialog.showSaveDialog') as Electron.SaveDialogReturnValue | undefined
      if (answer) return answer
      const place = [`--title=${options.title ?? ''}`, `--filename=${options.defaultPath ?? ''}`]
      const chosen = await askWithZenity(['--file-selection', '--save', '--confirm-overwrite', ...place])
      return { canceled: !chosen, filePath: chosen ?? '' }
    },

    async showMessageBox(...args: unknown[]): Promise<Electron.MessageBoxReturnValue> {
      const options = optionsOf<Electron.MessageBoxOptions>(args)
      record('dialog.showMessageBox', options)
      const answer = takeAnswer('dialog.showMessageBox') as Electron.MessageBoxReturnValue | undefined
      if (answer) return answer
      // An empty list counts as none, so there is at least one button to press.
      const buttons = options.buttons?.length ? options.buttons : ['OK']
      const text = [options.message, options.detail].filter(Boolean).join('\n\n')
      const extra = buttons.map((button) => `--extra-button=${button}`)
      const chosen = await askWithZenity(['--question', '--switch', '--no-markup', `--text=${text}`, ...extra])
      // Zenity returns the label, while Electron expects its index: with `['Save', 'Discard']`,
      // `Discard` gives 1. Equal labels all give the index of the first. When nothing is chosen,
      // the result is `cancelId`, or 0 without one.
      const response = chosen ? buttons.indexOf(chosen) : (options.cancelId ?? 0)
      return { response, checkboxChecked: options.checkboxChecked ?? false }
    },

    showErrorBox(title: string, content: string): void {
      record('dialog.showErrorBox', title, content)
      void askWithZenity(['--error', '--no-markup', `--title=${title}`, `--text=${content}`])
    },
  } satisfies Partial<Electron.Dialog>,
  'electron.dialog',
)

/** Asks where to save a file, as Electron does for a page's download. */
export async function saveCopy(file: string, defaultPath: string): Promise<void> {
  const { canceled, filePath } = await dialog.showSaveDialog({ defaultPath })
  if (canceled) return
  // `copyFile` replaces an existing file; the save dialog has zenity confirm that beforehand. A
  // failed copy ends in an error box, so the caller sees no rejection from it.
  await copyFile(file, filePath).catch((error) => dialog.showErrorBox('The file could not be saved', error.message))
}
