import { Plus, Upload } from 'lucide-react'
import { type DragEvent, useRef, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { twMerge } from 'tailwind-merge'
import type { FileRoute } from '../../../services/fileTranscription/queueItem'
import { SOURCE_EXTENSIONS } from '../../../shared/fileTranscription'

const FORMATS = { cloud: 'formatsCloud', local: 'formatsLocal', byok: 'formatsByok' } as const

interface FileDropZoneProps {
  route: FileRoute
  /** One line, for below the list. */
  compact: boolean
  onAddFiles: (files: File[]) => void
}

/** Dropped files of any type are passed on: their row then says why they cannot be read. */
export function FileDropZone({ route, compact, onAddFiles }: FileDropZoneProps) {
  const { t } = useTranslation('fileTranscription', { keyPrefix: 'dropzone' })
  const input = useRef<HTMLInputElement>(null)
  const [isDraggedOver, setDraggedOver] = useState(false)

  function acceptFiles(event: DragEvent) {
    if (!event.dataTransfer.types.includes('Files')) return
    event.preventDefault()
    event.dataTransfer.dropEffect = 'copy'
    setDraggedOver(true)
  }

  function drop(event: DragEvent) {
    event.preventDefault()
    setDraggedOver(false)
    onAddFiles([...event.dataTransfer.files])
  }

  return (
    <>
      <button
        type="button"
        onClick={() => input.current?.click()}
        onDragEnter={acceptFiles}
        onDragOver={acceptFiles}
        onDragLeave={() => setDraggedOver(false)}
        onDrop={drop}
        className={twMerge(
          // The children ignore the pointer, or moving over one would count as leaving the zone.
          'flex items-center justify-center rounded-xl border border-dashed border-muted/45 px-6 text-center transition-colors *:pointer-events-none hover:border-accent hover:bg-accent/4',
          compact ? 'flex-wrap gap-x-2 gap-y-1 py-5' : 'min-h-80 flex-col bg-surface py-12',
          isDraggedOver && 'border-accent bg-accent/8',
        )}
      >
        {compact ? (
          <Plus className="size-4 text-accent-text" />
        ) : (
          <span className="mb-4 grid size-11 place-content-center rounded-xl bg-accent/10 text-accent-text">
            <Upload className="size-5" />
          </span>
        )}
        <span className="font-medium">{t(isDraggedOver ? 'release' : compact ? 'addMore' : 'title')}</span>
        {!compact && <span className="mt-1 text-muted">{t('action')}</span>}
        {/* With an own key, the title has already said it. */}
        {(compact || route !== 'byok') && (
          <span className={`text-[0.8125rem] text-muted ${compact ? '' : 'mt-5'}`}>{t(FORMATS[route])}</span>
        )}
      </button>
      <input
        ref={input}
        type="file"
        multiple
        hidden
        accept={SOURCE_EXTENSIONS.join(',')}
        onChange={({ target }) => {
          onAddFiles([...(target.files ?? [])])
          // Otherwise choosing the same file again, after it was removed, would not be reported.
          target.value = ''
        }}
      />
    </>
  )
}
