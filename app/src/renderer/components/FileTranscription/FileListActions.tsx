import type { MouseEvent } from 'react'
import { useTranslation } from 'react-i18next'
import { fileQueue } from '../../../services/fileTranscription/fileQueue'
import type { FileQueueItem } from '../../../services/fileTranscription/queueItem'
import { buildCombinedTranscripts, buildTranscriptsZip } from '../../../services/fileTranscription/transcriptExport'
import { Button } from '../ui/Button'
import { focusPageStart } from '../ui/useReturnFocus'
import { TranscriptExportMenu } from './TranscriptExportMenu'

interface FileListActionsProps {
  finished: FileQueueItem[]
  total: number
  isBusy: boolean
}

export function FileListActions({ finished, total, isBusy }: FileListActionsProps) {
  const { t } = useTranslation('fileTranscription', { keyPrefix: 'queue' })
  const transcripts = finished.map(({ transcript, name }) => ({ text: transcript, fileName: name }))

  function clear(event: MouseEvent, command: () => void) {
    // After Stop these buttons move up into its place, where the second click of a double click would hit them.
    if (event.detail > 1) return
    command()
    focusPageStart()
  }

  return (
    <div className="-ml-3 flex flex-wrap items-center gap-1">
      {finished.length >= 2 && (
        <TranscriptExportMenu
          variant="ghost"
          label={t('downloadAll')}
          groups={[
            { id: 'zip', label: t('downloadSeparate'), build: (format) => buildTranscriptsZip(transcripts, format) },
            {
              id: 'combined',
              label: t('downloadCombined'),
              build: (format) => buildCombinedTranscripts(transcripts, format, { title: t('combinedTitle') }),
            },
          ]}
        />
      )}
      {finished.length > 0 && finished.length < total && (
        <Button variant="ghost" size="sm" onClick={(event) => clear(event, fileQueue.clearFinished)}>
          {t('clearFinished')}
        </Button>
      )}
      {!isBusy && (
        <Button variant="ghost" size="sm" onClick={(event) => clear(event, fileQueue.clearAll)}>
          {t('clearAll')}
        </Button>
      )}
    </div>
  )
}
