/*
 * Holds a tip dialog with three illustrated steps, from the microphone button through its menu to
 * the list of prompts, and the hook that decides when it opens. The hook owns the open flag and
 * returns the handlers; the dialog has no state and only reports which way the user left it. A
 * confirmation is stored as a setting, whereas a postponement is kept in a module variable shared
 * by all uses of the hook.
 */
import { useEffect, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { DEFAULT_PROMPTS } from '../../../services/settings/defaultPrompts'
import { onOff, setting } from '../../../services/settings/setting'
import { isMac } from '../../../shared/operatingSystem'
import { MicrophoneFloatingButton } from '../../microphone/MicrophoneFloatingButton'
import { PromptMainMenu } from '../../promptDropdown/PromptMainMenu'
import { PromptsSubmenu } from '../../promptDropdown/PromptsSubmenu'
import { InertPreview, Pointer, PreviewFrame, TutorialStep } from '../Onboarding/TutorialStep'
import { Button } from '../ui/Button'
import { Dialog, DialogContent, DialogDescription, DialogFooter, DialogTitle } from '../ui/Dialog'

/**
 * Stored per account. Without a stored value the fallback counts the tip as not yet confirmed.
 */
const tipDone = setting({ key: 'local_prompt_tip_done', scope: 'account', stored: 'json', fallback: false, ...onOff })
/** "Later" holds until the page is reloaded. */
let isPostponed = false

/** The tip opens by itself when it becomes relevant, until the user has confirmed it. */
export function useLocalPromptTip(isRelevant: boolean) {
  const [open, setOpen] = useState(false)
  // Runs on mount and whenever the relevance changes. It only ever opens the tip; losing relevance
  // does not close it.
  useEffect(() => {
    if (isRelevant && !isPostponed && !tipDone.get()) setOpen(true)
  }, [isRelevant])
  return {
    open,
    // Ignores both the stored confirmation and the postponement, so the tip can be opened by hand
    // at any time.
    show: () => setOpen(true),
    onGotIt() {
      tipDone.save(true)
      setOpen(false)
    },
    onLater() {
      // Component state would be lost when the user leaves the tab, and the tip would open again
      // on return.
      isPostponed = true
      setOpen(false)
    },
  }
}

interface LocalPromptTipDialogProps {
  open: boolean
  onGotIt: () => void
  onLater: () => void
}

/**
 * Escape and other ways of dismissing the dialog arrive through onOpenChange and count as "Later".
 * Only the "Got it" button ends the tip for good.
 */
export function LocalPromptTipDialog({ open, onGotIt, onLater }: LocalPromptTipDialogProps) {
  const { t } = useTranslation('settings', { keyPrefix: 'localPromptTip' })
  return (
    <Dialog open={open} onOpenChange={onLater}>
      <DialogContent className="max-w-xl">
        <DialogTitle>{t('title')}</DialogTitle>
        <LocalPromptTipPreview />
        <DialogDescription>{t('body')}</DialogDescription>
        <DialogFooter>
          <Button variant="ghost" onClick={onLater}>
            {t('later')}
          </Button>
          <Button onClick={onGotIt}>{t('gotIt')}</Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  )
}

/**
 * Made once from the default prompts, so the preview does not show the user's own. The ids only
 * need to be unique within the preview.
 */
const PREVIEW_PROMPTS = DEFAULT_PROMPTS.map(({ name }, index) => ({ id: `preview-${index}`, name, isActive: false }))

/**
 * Draws the steps with the app's own button and menu components, so a change to those shows here
 * too. Their handlers do nothing, because the preview is not meant to be operated.
 */
function LocalPromptTipPreview() {
  const { t } = useTranslation('settings', { keyPrefix: 'localPromptTip' })
  return (
    <div className="grid gap-2">
      <ol className="grid gap-2">
        <TutorialStep number={1} text={t('step1')} stageHeight={64}>
          <InertPreview>
            <MicrophoneFloatingButton isHovered />
            <Pointer className="top-5 left-1/2" />
          </InertPreview>
        </TutorialStep>
        <TutorialStep number={2} text={t('step2')} stageHeight={112}>
          <InertPreview>
            <PreviewFrame>
              <PromptMainMenu providerMode="local" prompts={PREVIEW_PROMPTS} onOpenSubmenu={() => {}} />
            </PreviewFrame>
            <Pointer className="top-6 left-28" />
          </InertPreview>
        </TutorialStep>
        <TutorialStep number={3} text={t('step3')} stageHeight={148}>
          <InertPreview>
            <PreviewFrame className="py-0">
              <PromptsSubmenu promptsEnabled prompts={PREVIEW_PROMPTS} maxHeight={92} onPromptSelect={() => {}} />
            </PreviewFrame>
          </InertPreview>
        </TutorialStep>
      </ol>
      <p className="text-xs text-muted sm:text-right">{t(isMac ? 'previewNoteMac' : 'previewNoteWindows')}</p>
    </div>
  )
}
