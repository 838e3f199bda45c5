/*
 * Shows the start of the transcription history in day groups, with a dialog for one entry's full
 * text. The history hook supplies the entries, and useTranscriptActions supplies the handlers
 * along with what is playing, regenerating, leaving or open. Both the rows and the dialog receive
 * these, so they agree about an entry. Timestamps serve as identity throughout, for React keys as
 * well as for each of those comparisons, so two entries must not share one.
 */
import { Mic } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { useNavigate } from 'react-router'
import { Button } from '../../components/ui/Button'
import { Card } from '../../components/ui/Card'
import { EmptyState } from '../../components/ui/EmptyState'
import { HelpPopover } from '../../components/ui/HelpPopover'
import { leavingRowProps } from '../../hooks/useRowExit'
import { useTranscriptionHistory } from '../../hooks/useTranscriptionHistory'
import { RecentTranscriptRow } from './RecentTranscriptRow'
import { groupRecentTranscripts } from './recentTranscripts'
import { TranscriptDialog } from './TranscriptDialog'
import { useTranscriptActions } from './useTranscriptActions'

/**
 * Applied before grouping, so the limit covers all groups together and the last one may be cut
 * short.
 */
const MOST_ROWS = 50

export function RecentTranscriptsList() {
  const { t } = useTranslation('homeRecentTranscripts')
  const navigate = useNavigate()
  const entries = useTranscriptionHistory().entries.slice(0, MOST_ROWS)
  // The dialog stays mounted while details has a target and takes isOpen separately, so it still
  // has its entry to draw when isOpen turns false.
  const { handlers, details, leaving, playing, regenerating, isBusy } = useTranscriptActions()

  // The empty state needs no length check: every() is true for an empty list, and also when each
  // remaining entry is leaving, so it can appear while the last rows are still on their way out.
  return (
    // Takes the height that the window has left, so that the page itself need not scroll.
    <section aria-labelledby="recent-transcripts" className="flex min-h-56 grow basis-0 flex-col gap-2.5">
      <div className="flex items-center gap-1.5">
        <h2 id="recent-transcripts" className="text-base font-semibold tracking-tight">
          {t('title')}
        </h2>
        <HelpPopover label={t('title')} docs="core/history" side="right">
          <ul>
            <li>{t('tooltip.step1')}</li>
            <li>{t('tooltip.step2')}</li>
            <li>{t('tooltip.step3')}</li>
          </ul>
        </HelpPopover>
        <Button variant="outline" size="sm" className="ml-auto" onClick={() => navigate('/history')}>
          {t('openHistory')}
        </Button>
      </div>

      <Card className="max-h-[480px] scroll-pt-8 divide-y overflow-y-auto">
        {entries.every(({ timestamp }) => leaving.has(timestamp)) && (
          <EmptyState icon={Mic} title={t('emptyState')} className="py-10" />
        )}
        {groupRecentTranscripts(entries).map(({ key, compact, items }) => {
          // Holds each item's exit index, or undefined for one that stays. The group with its
          // heading leaves only when none stays: [0, 1] gives it exit 0, while [0, undefined]
          // keeps it. Testing for undefined matters because 0 is a real index.
          const exits = items.map(({ timestamp }) => leaving.get(timestamp))
          return (
            <div key={key} className="app-row" {...leavingRowProps(exits.includes(undefined) ? undefined : exits[0])}>
              <h3 className="sticky top-0 z-1 bg-surface px-5 pt-3 pb-1.5 text-xs font-medium text-muted">
                {t(`groups.${key}`)}
              </h3>
              <ul className="divide-y">
                {items.map((entry, index) => (
                  <RecentTranscriptRow
                    key={entry.timestamp}
                    entry={entry}
                    compact={compact}
                    isPlaying={playing === entry.timestamp}
                    isRegenerating={regenerating === entry.timestamp}
                    isBusy={isBusy}
                    leavingIndex={exits[index]}
                    handlers={handlers}
                  />
                ))}
              </ul>
            </div>
          )
        })}
      </Card>

      {details.target && (
        <TranscriptDialog
          open={details.isOpen}
          onClose={details.close}
          entry={details.target}
          isPlaying={playing === details.target.timestamp}
          isRegenerating={regenerating === details.target.timestamp}
          isBusy={isBusy}
          handlers={handlers}
        />
      )}
    </section>
  )
}
