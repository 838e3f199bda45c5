/*
 * Shows a button whose menu offers the export formats for each group it is given. Choosing an item
 * calls that group's build function with the format, passes the bytes to the desktop bridge for
 * saving and reports the outcome in a toast. No file is built before an item is chosen.
 */
import { ChevronDown, Download } from 'lucide-react'
import { Fragment } from 'react'
import { useTranslation } from 'react-i18next'
import { toast } from 'sonner'
import {
  EXPORT_FORMATS,
  type ExportFile,
  type ExportFormat,
} from '../../../services/fileTranscription/transcriptExport'
import { isMac } from '../../../shared/operatingSystem'
import { Button, type ButtonLook } from '../ui/Button'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuGroup,
  DropdownMenuItem,
  DropdownMenuLabel,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '../ui/DropdownMenu'

interface ExportGroup {
  /**
   * Serves as the React key, so it must be unique within the list.
   */
  id: string
  label?: string
  build: (format: ExportFormat) => ExportFile
}

interface TranscriptExportMenuProps {
  label: string
  groups: ExportGroup[]
  variant?: ButtonLook['variant']
}

export function TranscriptExportMenu({ label, groups, variant = 'outline' }: TranscriptExportMenuProps) {
  const { t } = useTranslation('fileTranscription')

  async function save({ build }: ExportGroup, format: ExportFormat) {
    const { fileExport } = window.desktopAPI
    // The build runs inside the try as well, so an error there ends in the same failure toast as a
    // failed save.
    try {
      const { name, blob } = build(format)
      // A blob cannot cross the bridge.
      const outcome = await fileExport.save(name, await blob.arrayBuffer())
      // Checked first, so that a canceled save ends silently instead of counting as a failure.
      if ('canceled' in outcome) return
      if (!outcome.success) throw new Error(outcome.error || 'save failed')
      // Splitting at both kinds of slash gives `talk.txt` for `C:\Notes\talk.txt` as well as for
      // `/notes/talk.txt`.
      toast.success(t('export.saved', { name: outcome.filePath.split(/[/\\]/).at(-1) }), {
        action: {
          label: t(isMac ? 'export.showInFinder' : 'export.showInFolder'),
          onClick: () => void fileExport.showInFolder(outcome.filePath),
        },
      })
    } catch (error) {
      console.error('Failed to save transcript:', error)
      toast.error(t('export.failed'))
    }
  }

  return (
    <DropdownMenu>
      <DropdownMenuTrigger asChild>
        <Button variant={variant} size="sm">
          <Download />
          {label}
          <ChevronDown className="text-muted" />
        </Button>
      </DropdownMenuTrigger>
      <DropdownMenuContent align="end">
        {groups.map((group, index) => (
          <Fragment key={group.id}>
            {index > 0 && <DropdownMenuSeparator />}
            <DropdownMenuGroup aria-label={group.label}>
              {group.label && <DropdownMenuLabel>{group.label}</DropdownMenuLabel>}
              {EXPORT_FORMATS.map((format) => (
                <DropdownMenuItem key={format} onSelect={() => save(group, format)}>
                  {t(`result.formats.${format}`)}
                </DropdownMenuItem>
              ))}
            </DropdownMenuGroup>
          </Fragment>
        ))}
      </DropdownMenuContent>
    </DropdownMenu>
  )
}
