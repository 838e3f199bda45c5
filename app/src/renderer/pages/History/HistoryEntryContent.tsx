/*
 * Draws the body of one history entry and folds whatever is too long to show at once. The entry's
 * data picks the form: conversation turns come first, then a transcribed file, then plain text or
 * the question asked. File and plain text share one folding paragraph, while a conversation folds
 * to a two-line summary. Each folding component keeps its own expanded flag, starting at false,
 * and hands it to a stateless button that asks for the opposite value.
 */
import { ChevronDown, FileAudio, Sparkles } from 'lucide-react'
import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { twMerge } from 'tailwind-merge'
import { textOrQuestion } from '../../../shared/askHistory'
import type { AskTurn, HistoryEntry } from '../../../shared/historyEntry'
import { Button } from '../../components/ui/Button'

/** Longer texts start folded. */
const LONG_ASK_TEXT = 280
const LONG_FILE_TEXT = 400
const LONG_DICTATION = 1000

const headingClasses =
  'flex items-center gap-1.5 text-[0.8125rem] font-medium [&>svg]:size-3.5 [&>svg]:shrink-0 [&>svg]:text-accent-text'

/**
 * The order of the checks matters: an entry with at least one turn is drawn as a conversation
 * whatever its kind, and an empty turns array falls through to the other forms. Without any text,
 * a cancelled entry draws nothing, and every other status gets a dash.
 */
export function HistoryEntryContent({ entry }: { entry: HistoryEntry }) {
  const turns = entry.contextConversation?.turns
  if (Array.isArray(turns) && turns.length) return <HistoryAskConversation turns={turns} />
  if (entry.kind === 'file') return <HistoryFileEntry entry={entry} />
  const text = textOrQuestion(entry)
  if (text) return <FoldingText text={text} limit={LONG_DICTATION} />
  return entry.status === 'cancelled' ? null : <p className="text-muted">—</p>
}

function HistoryFileEntry({ entry: { file, text } }: { entry: HistoryEntry }) {
  const { t } = useTranslation('history', { keyPrefix: 'item' })
  // Rounds to whole minutes, so 1830 seconds is 30.5 and shows as 31. A missing duration, or one
  // under 30 seconds, gives 0 and the duration is left out.
  const minutes = Math.round((file?.durationSeconds ?? 0) / 60)
  return (
    <>
      <h2 className={headingClasses}>
        <FileAudio />
        <span title={file?.name} className="truncate">
          {t('fileEntry', { name: file?.name ?? '' })}
        </span>
        {minutes > 0 && <span className="shrink-0 font-normal text-muted">· {t('fileDuration', { minutes })}</span>}
      </h2>
      <FoldingText text={text ?? ''} limit={LONG_FILE_TEXT} />
    </>
  )
}

function FoldingText({ text, limit }: { text: string; limit: number }) {
  const { t } = useTranslation('history', { keyPrefix: 'item' })
  const [isExpanded, setExpanded] = useState(false)
  // The limit itself still counts as short: with a limit of 400, a text of 400 characters gets no
  // button and one of 401 does. Length is counted in characters, but the folded paragraph is cut
  // by lines, at four.
  const isLong = text.length > limit
  return (
    <>
      <p className={twMerge('whitespace-pre-wrap select-text', isLong && !isExpanded && 'line-clamp-4')}>{text}</p>
      {isLong && (
        <FoldButton
          isExpanded={isExpanded}
          onChange={setExpanded}
          label={t(isExpanded ? 'hideFullText' : 'showFullText')}
        />
      )}
    </>
  )
}

function HistoryAskConversation({ turns }: { turns: AskTurn[] }) {
  const { t } = useTranslation('history', { keyPrefix: 'item' })
  const [isExpanded, setExpanded] = useState(false)
  const lastAnswer = turns.at(-1)?.answer ?? ''
  const question = turns[0]?.question ?? ''
  // Two or more turns always fold, however short. A single turn folds only when its question or
  // answer exceeds 280 characters; the length of its selection is not counted. Folded, the first
  // question stands above the last answer, so the turns between them are hidden.
  const isLong = turns.length > 1 || Math.max(question.length, lastAnswer.length) > LONG_ASK_TEXT
  return (
    <>
      <h2 className={headingClasses}>
        <Sparkles />
        {t('askConversation', { count: turns.length })}
      </h2>
      {isLong && !isExpanded ? (
        <div className="flex flex-col gap-1 select-text">
          <p className="truncate font-medium">{question}</p>
          <p className="line-clamp-2">{lastAnswer}</p>
        </div>
      ) : (
        <HistoryAskTurns turns={turns} />
      )}
      {isLong && (
        <FoldButton
          isExpanded={isExpanded}
          onChange={setExpanded}
          label={t(isExpanded ? 'hideConversation' : 'showConversation')}
        />
      )}
    </>
  )
}

function HistoryAskTurns({ turns }: { turns: AskTurn[] }) {
  const { t } = useTranslation('history', { keyPrefix: 'item' })
  // A turn without an id is keyed by its time and question, so two such turns must not share both.
  return turns.map(({ id, at, question, selection, answer }) => (
    <div
      key={id ?? `${at}-${question}`}
      className="flex flex-col gap-1 whitespace-pre-wrap select-text not-first-of-type:border-t not-first-of-type:pt-2"
    >
      <p className="font-medium">{question}</p>
      {selection && (
        <p className="line-clamp-2 text-[0.8125rem] text-muted">
          {t('selectionLabel')}: {selection}
        </p>
      )}
      <p>{answer}</p>
    </div>
  ))
}

interface FoldButtonProps {
  label: string
  isExpanded: boolean
  onChange: (isExpanded: boolean) => void
}

/**
 * Holds no state: a click only reports the opposite of isExpanded, and the parent has to pass the
 * new value back for the label, arrow and aria-expanded to change.
 */
const FoldButton = ({ label, isExpanded, onChange }: FoldButtonProps) => (
  <Button
    variant="link"
    size="sm"
    aria-expanded={isExpanded}
    onClick={() => onChange(!isExpanded)}
    className="-mx-1.5 -my-0.5 h-6 gap-1 self-start px-1.5"
  >
    {label}
    <ChevronDown className={twMerge('transition-transform', isExpanded && 'rotate-180')} />
  </Button>
)
