/*
 * Shows a finished transcript in an editable field, with copy and download beside it. Each
 * keystroke goes to fileQueue.setTranscript and comes back through the item, so copying and
 * exporting use the current text even before it is committed. Committing happens on blur and again
 * when the component goes away, so commitTranscript has to cope with a second call that brings no
 * change.
 */
import { Check, Copy } from 'lucide-react'
import { useEffect, useId } from 'react'
import { useTranslation } from 'react-i18next'
import { toast } from 'sonner'
import { fileQueue } from '../../../services/fileTranscription/fileQueue'
import type { FileQueueItem } from '../../../services/fileTranscription/queueItem'
import { buildTranscriptExport } from '../../../services/fileTranscription/transcriptExport'
import { useBriefly } from '../../hooks/useBriefly'
import { Button } from '../ui/Button'
import { Label } from '../ui/Label'
import { Textarea } from '../ui/Textarea'
import { TranscriptExportMenu } from './TranscriptExportMenu'

const COPIED_MS = 2000

/** The text of a finished file. An edit is written to History when the field is left. */
export function FileTranscript({ item: { id, name, transcript } }: { item: FileQueueItem }) {
  const { t } = useTranslation('fileTranscription', { keyPrefix: 'result' })
  const fieldId = useId()
  const [isCopied, setCopied] = useBriefly(COPIED_MS)
  // A field that disappears with the focus in it raises no blur event.
  useEffect(() => () => fileQueue.commitTranscript(id), [id])

  // The button changes to its copied state only after the clipboard has taken the text. If the
  // write is rejected, a toast says so and the button stays as it was.
  async function copy() {
    try {
      await navigator.clipboard.writeText(transcript)
      setCopied(true)
    } catch {
      toast.error(t('copyFailed'))
    }
  }

  return (
    <div className="grid gap-2">
      <div className="flex flex-wrap items-center gap-2">
        <Label htmlFor={fieldId} className="mr-auto">
          {t('title')}
        </Label>
        <Button variant="outline" size="sm" onClick={copy}>
          {isCopied ? <Check /> : <Copy />}
          {t(isCopied ? 'copied' : 'copy')}
        </Button>
        <TranscriptExportMenu
          label={t('download')}
          groups={[{ id: 'single', build: (format) => buildTranscriptExport(transcript, name, format) }]}
        />
      </div>
      <Textarea
        id={fieldId}
        value={transcript}
        onChange={({ target }) => fileQueue.setTranscript(id, target.value)}
        onBlur={() => fileQueue.commitTranscript(id)}
        className="field-sizing-content max-h-72 leading-relaxed"
      />
    </div>
  )
}
