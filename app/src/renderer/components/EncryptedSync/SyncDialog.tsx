/*
 * Renders the sync dialog as one form per step. The flow names the step, STEPS maps it to a
 * component, and that component fills StepForm with its texts and the flow action to run on
 * submit. The outcome comes back through the flow as another step, a closed dialog or a failure
 * shown above the buttons. Ticks and text kept in a step are lost on leaving it, while
 * includeHistory and the recovery key live in the flow and outlast a change of step.
 */
import { Check, Copy } from 'lucide-react'
import { type FormEvent, type ReactNode, useState } from 'react'
import { Button } from '../ui/Button'
import { CheckboxField } from '../ui/CheckboxField'
import { Dialog, DialogContent, DialogDescription, DialogFooter, DialogHeader, DialogTitle } from '../ui/Dialog'
import { IconButton } from '../ui/IconButton'
import { Input } from '../ui/Input'
import type { SyncFlow } from './useSyncFlow'
import { useSyncTexts } from './useSyncTexts'

/**
 * Each name is also the end of a translation key: 'lostKey' is shown as t('consent.lostKey'). A
 * new point needs its text under `consent`.
 */
const CONSENT_POINTS = ['what', 'serverCannotRead', 'recoveryKey', 'lostKey', 'notSynced'] as const

/**
 * Needs an entry for every SyncStep, or the lookup in SyncDialog no longer type-checks. As each
 * step is a component of its own, React mounts it afresh: going from 'connect' to 'reset' and back
 * empties the key field.
 */
const STEPS = {
  consent: ConsentStep,
  'recovery-key': RecoveryKeyStep,
  connect: ConnectStep,
  reset: ResetStep,
  'turn-off': TurnOffStep,
}

interface StepProps {
  flow: SyncFlow
}

export function SyncDialog({ flow }: StepProps) {
  const Step = flow.step && STEPS[flow.step]
  // The recovery key is shown once: from the moment it is being made, only "Done" closes the dialog.
  const holdsKey = flow.step === 'recovery-key' || (flow.step === 'consent' && flow.isBusy)
  // `open` is controlled by the flow, so without a handler Escape or a click outside changes
  // nothing. There is no gap between the two cases of holdsKey: turnOn moves to 'recovery-key'
  // before `run` clears isBusy.
  return (
    <Dialog open={flow.isOpen} onOpenChange={holdsKey ? undefined : flow.close}>
      <DialogContent>{Step && <Step flow={flow} />}</DialogContent>
    </Dialog>
  )
}

interface StepFormProps extends StepProps {
  title: string
  description: string
  submitText: string
  /**
   * For steps that need a tick or some input first. Steps that leave it out can be submitted at
   * once.
   */
  canSubmit?: boolean
  destructive?: boolean
  onSubmit: () => void
  /** The button before the submit button. */
  leave?: ReactNode
  children?: ReactNode
}

/**
 * The frame shared by all steps. Disabling the submit button also covers the Enter key, since
 * browsers do not submit a form implicitly while its default button is disabled.
 */
function StepForm(props: StepFormProps) {
  const { flow, title, description, submitText, canSubmit = true, destructive, onSubmit, leave, children } = props
  const { errorText } = useSyncTexts()
  function submit(event: FormEvent) {
    event.preventDefault()
    // The form can still be submitted while it fades out.
    if (flow.isOpen) onSubmit()
  }
  return (
    <form onSubmit={submit} className="grid gap-4">
      <DialogHeader>
        <DialogTitle>{title}</DialogTitle>
        <DialogDescription>{description}</DialogDescription>
      </DialogHeader>
      {children}
      {flow.failure && (
        <p role="alert" className="text-[0.8125rem] text-danger-text">
          {errorText(flow.failure)}
        </p>
      )}
      <DialogFooter className="mt-1">
        {leave}
        <Button type="submit" variant={destructive ? 'destructive' : 'default'} disabled={!canSubmit || flow.isBusy}>
          {submitText}
        </Button>
      </DialogFooter>
    </form>
  )
}

/**
 * Closing the dialog does not stop an action that has started, so the button is disabled while one
 * runs.
 */
function CancelButton({ flow }: StepProps) {
  const { t } = useSyncTexts()
  return (
    <Button variant="outline" disabled={flow.isBusy} onClick={flow.close}>
      {t('cancel')}
    </Button>
  )
}

/**
 * Used by both 'consent' and 'connect'. The choice is kept in the flow, so one made in 'connect'
 * still holds after a reset has led on to 'consent'.
 */
function IncludeHistory({ flow }: StepProps) {
  const { t } = useSyncTexts()
  return (
    <CheckboxField checked={flow.includeHistory} onChange={flow.setIncludeHistory}>
      {t('includeHistory')}
    </CheckboxField>
  )
}

function ConsentStep({ flow }: StepProps) {
  const { t } = useSyncTexts()
  // Starts unticked at each mount, so consent has to be given again after the dialog has moved to
  // another step.
  const [isUnderstood, setUnderstood] = useState(false)
  return (
    <StepForm
      flow={flow}
      title={t('consent.title')}
      description={t('consent.intro')}
      submitText={t('consent.confirm')}
      canSubmit={isUnderstood}
      onSubmit={flow.turnOn}
      leave={<CancelButton flow={flow} />}
    >
      <ul className="grid list-disc gap-1.5 pl-4 text-[0.8125rem] marker:text-muted">
        {CONSENT_POINTS.map((point) => (
          <li key={point}>{t(`consent.${point}`)}</li>
        ))}
      </ul>
      <div className="grid gap-2.5">
        <IncludeHistory flow={flow} />
        <CheckboxField checked={isUnderstood} onChange={setUnderstood}>
          {t('consent.understood')}
        </CheckboxField>
      </div>
    </StepForm>
  )
}

function RecoveryKeyStep({ flow }: StepProps) {
  const { t } = useSyncTexts()
  // Gates "Done", the one way out of this step. Submitting runs closeAndSync, which wipes the key
  // from the flow, so it cannot be shown again afterwards.
  const [isSaved, setSaved] = useState(false)
  const [isCopied, setCopied] = useState(false)
  // A refused clipboard is only logged. The icon then stays unchanged, and the key can still be
  // selected by hand and copied.
  const copy = () =>
    navigator.clipboard.writeText(flow.recoveryKey).then(
      () => setCopied(true),
      (error) => console.warn('[Sync] Copy failed', error),
    )
  return (
    <StepForm
      flow={flow}
      title={t('recovery.title')}
      description={t('recovery.description')}
      submitText={t('recovery.done')}
      canSubmit={isSaved}
      onSubmit={flow.closeAndSync}
    >
      <div className="flex items-center gap-2 rounded-xl border bg-marked py-3 pr-3 pl-4">
        <code className="grow text-center font-mono text-xl font-semibold tracking-wider select-all">
          {flow.recoveryKey}
        </code>
        <IconButton label={t('recovery.copy')} onClick={copy}>
          {isCopied ? <Check className="text-success-text" /> : <Copy />}
        </IconButton>
      </div>
      <p className="text-[0.8125rem] text-muted">{t('recovery.warning')}</p>
      <CheckboxField autoFocus checked={isSaved} onChange={setSaved}>
        {t('recovery.saved')}
      </CheckboxField>
    </StepForm>
  )
}

function ConnectStep({ flow }: StepProps) {
  const { t } = useSyncTexts()
  // Only a blank field blocks the submit: '   ' trims to '' and counts as empty. The key is passed
  // on as typed, and after a failed attempt the step stays mounted, so the text is still there to
  // correct.
  const [typedKey, setTypedKey] = useState('')
  return (
    <StepForm
      flow={flow}
      title={t('connect.title')}
      description={t('connect.description')}
      submitText={t('connect.confirm')}
      canSubmit={Boolean(typedKey.trim())}
      onSubmit={() => flow.connect(typedKey)}
      leave={<CancelButton flow={flow} />}
    >
      <Input
        autoFocus
        aria-label={t('connect.inputLabel')}
        placeholder="XXXX-XXXX-XXXX-XXXX"
        autoComplete="off"
        spellCheck={false}
        className="font-mono tracking-wider"
        value={typedKey}
        onChange={(event) => setTypedKey(event.target.value)}
      />
      <IncludeHistory flow={flow} />
      <Button
        variant="link"
        size="sm"
        className="h-auto w-fit px-0"
        disabled={flow.isBusy}
        onClick={() => flow.open('reset')}
      >
        {t('connect.lostKey')}
      </Button>
    </StepForm>
  )
}

/**
 * Reached from 'connect' when the recovery key is lost. The focus starts on the way back rather
 * than on the destructive button.
 */
function ResetStep({ flow }: StepProps) {
  const { t } = useSyncTexts()
  return (
    <StepForm
      flow={flow}
      title={t('reset.title')}
      description={t('reset.description')}
      submitText={t('reset.confirm')}
      destructive
      onSubmit={flow.reset}
      leave={
        <Button autoFocus variant="outline" disabled={flow.isBusy} onClick={() => flow.open('connect')}>
          {t('back')}
        </Button>
      }
    />
  )
}

function TurnOffStep({ flow }: StepProps) {
  const { t } = useSyncTexts()
  // Off at first, so turning sync off asks for the server data to be deleted only after an
  // explicit tick.
  const [deleteServerData, setDeleteServerData] = useState(false)
  return (
    <StepForm
      flow={flow}
      title={t('turnOffDialog.title')}
      description={t('turnOffDialog.description')}
      submitText={t('turnOffDialog.confirm')}
      destructive
      onSubmit={() => flow.turnOff(deleteServerData)}
      leave={<CancelButton flow={flow} />}
    >
      <CheckboxField checked={deleteServerData} onChange={setDeleteServerData}>
        {t('turnOffDialog.deleteServerData')}
      </CheckboxField>
    </StepForm>
  )
}
