import { app } from 'electron'
import { openExternalLink } from '../externalLinks'
import { answer } from './channels'

/** What pages need of the computer and of the application itself. */
export function setupSystemHandlers(): void {
  answer('get-platform', () => process.platform)
  answer('get-app-version', () => app.getVersion())
  answer(
    'shell-open-external',
    (_event, link) => openExternalLink(link),
    ({ message }) => ({ success: false, error: message }),
  )
}
