/*
 * Lays out one list item with its content on the left and up to two icon buttons on the right.
 * Each button appears when its action is given, and the action's `label` and `onClick` go straight
 * to `IconButton`. The tooltip is a short general word, while the label can name the row. Both
 * button columns keep their width even when empty, so the content is equally wide in each row.
 */
import { Pencil, Trash2 } from 'lucide-react'
import type { ComponentProps } from 'react'
import { useTranslation } from 'react-i18next'
import { twMerge } from 'tailwind-merge'
import { IconButton } from './IconButton'

interface RowAction {
  /** The accessible name, which should identify the row. */
  label: string
  onClick: () => void
}

interface EditableRowProps extends ComponentProps<'li'> {
  edit?: RowAction
  remove?: RowAction
}

/** A list row in a card, with edit and delete buttons. */
export function EditableRow({ edit, remove, className, children, ...props }: EditableRowProps) {
  const { t } = useTranslation('common')
  return (
    <li {...props} className={twMerge('flex items-center gap-4 py-2 pr-3 pl-5', className)}>
      <div className="min-w-0 flex-1 wrap-anywhere">{children}</div>
      <div className="grid shrink-0 grid-cols-[2rem_2rem] gap-0.5">
        {edit && (
          <IconButton {...edit} tooltip={t('edit')}>
            <Pencil />
          </IconButton>
        )}
        {remove && (
          <IconButton {...remove} tooltip={t('delete')} className="hover:text-danger-text">
            <Trash2 />
          </IconButton>
        )}
      </div>
    </li>
  )
}
