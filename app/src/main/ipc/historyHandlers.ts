import { errorMessage } from '../../shared/errors'
import { answer, answerSync, listen } from '../messaging/channels'
import { histories } from '../settingsStore'

/** Each account's history, which the main window and the floating button read and the main window changes. */
export function setupHistoryHandlers(): void {
  const { readHistory: read, writeHistory: write } = histories
  // Left by a process that was killed. No window has asked for a history yet.
  histories.storeChanges()

  answer('get-transcription-history', (_event, accountId) => read(accountId))
  answerSync(
    'get-transcription-history-sync',
    (_event, accountId) => {
      try {
        return histories.isHistoryLocked(accountId) ? null : read(accountId)
      } catch (error) {
        console.error('The history cannot be read at the moment:', errorMessage(error))
        return null
      }
    },
    () => [],
  )
  answer('set-transcription-history', (_event, accountId, history) => ({ success: write(accountId, history) }))
  answer('change-transcription-history', (_event, accountId, changes) => ({
    success: histories.changeHistory(accountId, changes),
  }))
  answer('clear-transcription-history', (_event, accountId) => ({
    success: histories.clearHistory(accountId),
  }))

  const ignore = () => {}
  listen(
    'add-transcription-to-history',
    (_event, accountId, entry) => write(accountId, [entry, ...read(accountId)]),
    ignore,
  )
  listen(
    'delete-transcription-from-history',
    (_event, accountId, timestamp) =>
      write(
        accountId,
        read(accountId).filter((entry) => entry.timestamp !== timestamp),
      ),
    ignore,
  )
}
