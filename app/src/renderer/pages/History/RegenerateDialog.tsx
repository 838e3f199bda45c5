/*
 * Asks how a history entry should be regenerated and then shows that the run is under way, both
 * inside one Dialog. The regeneration object passed in holds the state that decides what is
 * rendered: isOpen shows the dialog and isConfirmed swaps the question for the progress. The mode
 * and language being picked live in the question part alone and reach the run as arguments of
 * confirm.
 */
import { AudioLines, Languages } from 'lucide-react'
import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import type { HistoryRegenerateMode } from '../../../services/settings/historySettings'
import { Button } from '../../components/ui/Button'
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '../../components/ui/Dialog'
import { Spinner } from '../../components/ui/Spinner'
import { TranslationLanguageSelect } from './TranslationLanguageSelect'
import type { Regeneration } from './useRegeneration'

/** One dialog for the question and the progress, so that the focus returns to the row. */
export function RegenerateDialog({ regeneration }: { regeneration: Regeneration }) {
  // Once the run is confirmed, the Dialog has no onOpenChange to report to, so a dismissal cannot
  // end the progress view; it goes away when confirm calls close after the run.
  const { isOpen, isConfirmed, close } = regeneration
  return (
    <Dialog open={isOpen} onOpenChange={isConfirmed ? undefined : () => close()}>
      <DialogContent className="max-w-md">{isConfirmed ? <Progress /> : <Choices {...regeneration} />}</DialogContent>
    </Dialog>
  )
}

function Choices({ lastLanguage, close, confirm }: Regeneration) {
  const { t } = useTranslation('history', { keyPrefix: 'regenerateDialog' })
  const [mode, setMode] = useState<HistoryRegenerateMode>('fast')
  // Only the initial value: later changes of lastLanguage do not reach a mounted Choices.
  const [language, setLanguage] = useState(lastLanguage)
  // Makes the two buttons act as one choice: in mode 'fast', choice('fast') yields aria-pressed
  // true and choice('translate') false. The accent classes depend on that attribute, so removing
  // it would also hide the choice from sight.
  const choice = (value: HistoryRegenerateMode) => ({
    'aria-pressed': mode === value,
    variant: 'outline' as const,
    className: 'aria-pressed:border-accent aria-pressed:bg-accent/10 aria-pressed:text-accent-text',
    onClick: () => setMode(value),
  })
  // A translation needs a definite target, so the last button stays disabled while 'translate' is
  // paired with 'auto'. In 'fast' mode the language is passed as well, and confirm ignores it.
  return (
    <>
      <DialogHeader>
        <DialogTitle>{t('title')}</DialogTitle>
        <DialogDescription>{t('description')}</DialogDescription>
      </DialogHeader>
      <div className="grid grid-cols-2 gap-2">
        <Button {...choice('fast')}>
          <AudioLines />
          {t('transcribe')}
        </Button>
        <Button {...choice('translate')}>
          <Languages />
          {t('translate')}
        </Button>
      </div>
      {mode === 'translate' && <TranslationLanguageSelect value={language} onChange={setLanguage} />}
      <DialogFooter>
        <Button variant="outline" onClick={() => close()}>
          {t('cancel')}
        </Button>
        <Button disabled={mode === 'translate' && language === 'auto'} onClick={() => confirm(mode, language)}>
          {t('regenerate')}
        </Button>
      </DialogFooter>
    </>
  )
}

/**
 * Brings its own title and description, because those of the question leave together with Choices.
 */
function Progress() {
  const { t } = useTranslation('history', { keyPrefix: 'progressDialog' })
  return (
    <div role="status" className="flex flex-col items-center gap-1.5 py-4 text-center">
      <Spinner className="mb-3 size-7 text-accent-text" />
      <DialogTitle>{t('title')}</DialogTitle>
      <DialogDescription className="text-balance">{t('description')}</DialogDescription>
    </div>
  )
}
