/*
 * Offers downloads of the finished transcripts and commands that clear the file list. The finished
 * items are reduced to text and file name, which the export builders receive once a format is
 * chosen. Clearing goes through fileQueue, and what is shown depends on the finished count, the
 * total and whether the queue is busy.
 */
import { useLayoutEffect } from 'react'
import { useTranslation } from 'react-i18next'
import { twMerge } from 'tailwind-merge'
import { fileQueue } from '../../../services/fileTranscription/fileQueue'
import type { FileQueueItem } from '../../../services/fileTranscription/queueItem'
import { buildCombinedTranscripts, buildTranscriptsZip } from '../../../services/fileTranscription/transcriptExport'
import { useBriefly } from '../../hooks/useBriefly'
import { Button } from '../ui/Button'
import { focusPageStart } from '../ui/useReturnFocus'
import { TranscriptExportMenu } from './TranscriptExportMenu'

/** How long a click meant for Stop or Continue may arrive after the list has moved. */
const LATE_CLICK_MS = 1000

interface FileListActionsProps {
  finished: FileQueueItem[]
  total: number
  isBusy: boolean
}

export function FileListActions({ finished, total, isBusy }: FileListActionsProps) {
  const { t } = useTranslation('fileTranscription', { keyPrefix: 'queue' })
  const transcripts = finished.map(({ transcript, name }) => ({ text: transcript, fileName: name }))

  // When the queue ends, these buttons move up into the place of Stop.
  const [hasMoved, setMoved] = useBriefly(LATE_CLICK_MS)
  // The cleanup runs when isBusy turns false, before the browser paints, so the buttons already
  // ignore the pointer in the first frame that shows them in their new place.
  useLayoutEffect(() => {
    if (isBusy) return () => setMoved(true)
  }, [isBusy, setMoved])

  // The command is called bare, so a queue method passed here must not rely on this. The clicked
  // button can vanish with the list, hence the new place for the focus.
  function clear(command: () => void) {
    command()
    focusPageStart()
  }

  // With 2 of 3 finished, both downloads and Clear finished appear. With 2 of 2, Clear finished is
  // left out, as Clear all would do the same.
  return (
    <div className={twMerge('-ml-3 flex flex-wrap items-center gap-1', hasMoved && 'pointer-events-none')}>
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
        <Button variant="ghost" size="sm" onClick={() => clear(fileQueue.clearFinished)}>
          {t('clearFinished')}
        </Button>
      )}
      {!isBusy && (
        <Button variant="ghost" size="sm" onClick={() => clear(fileQueue.clearAll)}>
          {t('clearAll')}
        </Button>
      )}
    </div>
  )
}
