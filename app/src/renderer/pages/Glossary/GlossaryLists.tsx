/*
 * Draws the two glossary lists, or an empty state with its own add button when there is nothing to
 * show. Rows display shortened terms, but their edit and delete callbacks pass on the full term,
 * which the page needs to find the entry.
 */
import { ArrowRight, BookA, Plus, Replace } from 'lucide-react'
import { memo } from 'react'
import { useTranslation } from 'react-i18next'
import { excerpt } from '../../../utils/cutText'
import { Button } from '../../components/ui/Button'
import { EditableRow } from '../../components/ui/EditableRow'
import { EmptyState } from '../../components/ui/EmptyState'

/** Pass stable functions: the lists can be long, so they are memoised. */
interface ListActions {
  /**
   * Used only by the empty state. The page has its own add button for a list with entries.
   */
  onAdd: () => void
  onEdit: (term: string) => void
  onDelete: (term: string) => void
}

/**
 * `memo` compares props by identity, so a new `terms` array renders the list again even with equal
 * contents.
 */
export const SmartGlossaryList = memo(({ terms, onAdd, onEdit, onDelete }: ListActions & { terms: string[] }) => {
  const { t } = useTranslation('glossary')
  if (!terms.length) {
    return (
      <EmptyState icon={BookA} title={t('list.smartEmptyTitle')} description={t('list.smartEmpty')}>
        <Button size="sm" onClick={onAdd}>
          <Plus />
          {t('page.actions.addTerm')}
        </Button>
      </EmptyState>
    )
  }
  // Terms become strings before the `Set` removes repeats, because two rows with the same React
  // key would clash. `[1, '1']` gives one row.
  return (
    <ul className="divide-y">
      {[...new Set(terms.map(String))].map((term) => (
        <EditableRow
          key={term}
          edit={{ label: t('list.editTermAria', { term: excerpt(term) }), onClick: () => onEdit(term) }}
          remove={{ label: t('list.deleteTermAria', { term: excerpt(term) }), onClick: () => onDelete(term) }}
        >
          {excerpt(term)}
        </EditableRow>
      ))}
    </ul>
  )
})

export const ManualReplacementList = memo(
  ({ replacements, onAdd, onEdit, onDelete }: ListActions & { replacements: Record<string, string> }) => {
    const { t } = useTranslation('glossary')
    // Object order applies: keys that are whole numbers come first, the others in the order they
    // were added.
    const entries = Object.entries(replacements)
    if (!entries.length) {
      return (
        <EmptyState icon={Replace} title={t('list.manualEmptyTitle')} description={t('list.manualEmpty')}>
          <Button size="sm" onClick={onAdd}>
            <Plus />
            {t('page.actions.addReplacement')}
          </Button>
        </EmptyState>
      )
    }
    // The replacement keeps its line breaks and is cut by CSS after three lines. `String` covers a
    // stored value that is not a string, since React cannot render a plain object.
    return (
      <ul className="divide-y">
        {entries.map(([term, replacement]) => (
          <EditableRow
            key={term}
            edit={{ label: t('list.editReplacementAria', { term: excerpt(term) }), onClick: () => onEdit(term) }}
            remove={{ label: t('list.deleteReplacementAria', { term: excerpt(term) }), onClick: () => onDelete(term) }}
          >
            <div className="grid grid-cols-[2fr_auto_3fr] items-center gap-4">
              <span className="text-muted">{excerpt(term)}</span>
              <ArrowRight className="size-3.5 text-muted" />
              <span className="line-clamp-3 whitespace-pre-wrap">{String(replacement)}</span>
            </div>
          </EditableRow>
        ))}
      </ul>
    )
  },
)
