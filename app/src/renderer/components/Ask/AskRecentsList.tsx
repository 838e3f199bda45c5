/*
 * Draws the recent conversations as a column of buttons: one that starts a new conversation, then
 * one row for each item. The parent hands in the items, their load status and the id of the open
 * session, so nothing is loaded here. A click on a row sends only that item's timestamp through
 * the desktop API. Arrow keys pressed on any of the buttons bubble up to the nav, where a single
 * handler moves the focus.
 */
import { SquarePen } from 'lucide-react'
import type { KeyboardEvent } from 'react'
import { useTranslation } from 'react-i18next'
import type { AskRecentItem } from '../../../shared/ask'
import { uiLocale } from '../../i18n/uiLocale'
import { formatRecentActivityTime } from './formatRecentActivityTime'
import type { RecentList } from './useAskRecents'

interface AskRecentsListProps extends RecentList {
  /**
   * Null, undefined or an empty id marks no row as current, even where an item's own sessionId is
   * null.
   */
  currentSessionId?: string | null
  onNewConversation: () => void
}

const rowClasses = 'flex w-full shrink-0 rounded-lg px-2.5 text-start transition-colors hover:bg-marked'

export function AskRecentsList({ items, status, currentSessionId, onNewConversation }: AskRecentsListProps) {
  const { t } = useTranslation('settings')
  // The status picks one of the three texts. A ready list with items yields undefined, which
  // leaves the status paragraph out.
  const note = {
    loading: t('askWindow.recentLoading'),
    unavailable: t('askWindow.recentUnavailable'),
    ready: items.length ? undefined : t('askWindow.recentEmpty'),
  }[status]
  return (
    <nav
      aria-label={t('askTooltips.recentConversations')}
      className="flex min-h-0 flex-1 animate-fade-in flex-col gap-0.5 overflow-y-auto p-1.5"
      onKeyDown={moveFocus}
    >
      <button type="button" className={`${rowClasses} h-9 items-center gap-2 font-medium`} onClick={onNewConversation}>
        <SquarePen className="size-4 text-accent-text" />
        {t('askWindow.newConversation')}
      </button>
      <h2 className="px-2.5 pt-2 pb-1 text-xs font-medium text-muted">{t('askWindow.recentTitle')}</h2>
      {note && (
        <p role="status" className="px-2.5 pb-2 text-[0.8125rem] text-muted">
          {note}
        </p>
      )}
      {items.map((item) => (
        <RecentRow
          key={item.timestamp}
          item={item}
          isCurrent={Boolean(currentSessionId) && item.sessionId === currentSessionId}
        />
      ))}
    </nav>
  )
}

function RecentRow({ item, isCurrent }: { item: AskRecentItem; isCurrent: boolean }) {
  const { t } = useTranslation('settings')
  const { kind, title, turnCount, lastActivityAt, timestamp } = item
  const tags = { conversation: undefined, rewrite: t('askWindow.recentRewrite'), failed: t('askWindow.recentFailed') }
  // Being current outranks the kind: a failed item that is also open gets the "current" tag in the
  // accent colour, not the danger colour.
  const tag = isCurrent ? t('askWindow.recentCurrent') : tags[kind]
  const tagColour = isCurrent ? 'text-accent-text' : kind === 'failed' ? 'text-danger-text' : undefined
  return (
    <button
      type="button"
      aria-current={isCurrent}
      className={`${rowClasses} flex-col py-1.5 aria-current:bg-accent/10`}
      onClick={() => window.desktopAPI.askWindow.openRecent(timestamp)}
    >
      <span className="w-full truncate">{title || t('askWindow.recentUntitled')}</span>
      <span className="w-full truncate text-xs text-muted">
        {tag && (
          <>
            <span className={tagColour}>{tag}</span>
            {' · '}
          </>
        )}
        {formatRecentActivityTime(lastActivityAt, uiLocale())}
        {turnCount > 1 && ` · ${t('askWindow.recentQuestions', { count: turnCount })}`}
      </span>
    </button>
  )
}

function moveFocus(event: KeyboardEvent<HTMLElement>): void {
  // Keys other than the two arrows yield undefined and keep their normal behaviour.
  const step = { ArrowDown: 1, ArrowUp: -1 }[event.key]
  if (!step) return
  const buttons = [...event.currentTarget.querySelectorAll('button')]
  // The focus does not wrap. ArrowUp on the first button looks up index -1 and ArrowDown on the
  // last looks up one past the end; both give undefined.
  const next = buttons[buttons.indexOf(event.target as HTMLButtonElement) + step]
  if (!next) return
  // Runs only when the focus really moves, so at either end the arrow key can still scroll the
  // list.
  event.preventDefault()
  next.focus()
}
