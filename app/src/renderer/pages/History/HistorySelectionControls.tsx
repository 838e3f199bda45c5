/*
 * Draws the bar above the history list, whose buttons depend on whether anything is selected. The
 * parent owns the selection and passes in the count and callbacks; the bar itself keeps only a
 * reference for moving the focus.
 */
import { Download, Trash2 } from 'lucide-react'
import { useRef } from 'react'
import { useTranslation } from 'react-i18next'
import { Button } from '../../components/ui/Button'

interface HistorySelectionControlsProps {
  selectedCount: number
  /**
   * Changes only the label of the first button; the click calls the same callback either way.
   */
  isAllSelected: boolean
  onToggleAll: () => void
  onExport: () => void
  onDeleteSelected: () => void
  onClearAll: () => void
}

export function HistorySelectionControls({
  selectedCount,
  isAllSelected,
  onToggleAll,
  onExport,
  onDeleteSelected,
  onClearAll,
}: HistorySelectionControlsProps) {
  const { t } = useTranslation('history', { keyPrefix: 'controls' })
  // Points to the one button that is present with and without a selection, which makes it a
  // reliable place for the focus.
  const toggleAll = useRef<HTMLButtonElement>(null)

  function exportSelected() {
    onExport()
    // The export empties the selection, which removes this button.
    toggleAll.current?.focus()
  }

  // The status element stays mounted while its text comes and goes, so screen readers can announce
  // a new count. Its automatic left margin pushes the clear button to the far end.
  return (
    <div className="sticky top-0 z-10 flex flex-wrap items-center gap-1 border-b bg-surface p-2">
      <Button ref={toggleAll} variant="ghost" size="sm" onClick={onToggleAll}>
        {t(isAllSelected ? 'deselectAll' : 'selectAll')}
      </Button>
      {selectedCount > 0 && (
        <>
          <Button variant="ghost" size="sm" onClick={exportSelected}>
            <Download />
            {t('downloadSelected')}
          </Button>
          <Button variant="ghost" size="sm" className="text-danger-text" onClick={onDeleteSelected}>
            <Trash2 />
            {t('deleteSelected')}
          </Button>
        </>
      )}
      <span role="status" className="ml-auto px-2 text-[0.8125rem] text-muted tabular-nums">
        {selectedCount > 0 && t('selectedCount', { count: selectedCount })}
      </span>
      {/* An export empties the selection, so this must not appear where "Delete selected" was. */}
      {selectedCount === 0 && (
        <Button variant="ghost" size="sm" className="text-muted hover:text-danger-text" onClick={onClearAll}>
          <Trash2 />
          {t('clearAllHistory')}
        </Button>
      )}
    </div>
  )
}
