import { withLimit } from '../../utils/withLimit'
import { getWindow } from '../windowManager'

const LONGEST_ANSWER_MS = 300

/** Whether Paste would go to one of our own windows while none of its text fields has the focus, and so do nothing. */
export async function isOwnPageWithoutField(): Promise<boolean> {
  const window = [getWindow('main'), getWindow('ask')].find((own) => own?.isFocused())
  if (!window) return false
  const isInField = window.webContents.executeJavaScript('document.activeElement?.matches(":read-write") ?? false')
  return withLimit('The focused page', LONGEST_ANSWER_MS, isInField).then(
    (answer) => answer === false,
    () => false,
  )
}
