/*
 * Shows the collapsible section where the user decides whether data is kept and starts a backup,
 * an import or a deletion. The switch reads and writes through the settings form, while the
 * buttons only open dialogs through `localData`. Progress and result come back as `running` and
 * `status`, which change the button labels, dim the buttons and fill the alert. Both live in the
 * caller's hook, so collapsing the section does not lose them.
 */
import { ChevronDown, CircleCheck, Download, Trash2, TriangleAlert, Upload } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { hasUserProvidedApiKey, hasUserProvidedGeminiApiKey } from '../../../../services/settings'
import { Alert } from '../../../components/ui/Alert'
import { Button } from '../../../components/ui/Button'
import { Card } from '../../../components/ui/Card'
import { Collapsible, CollapsibleContent, CollapsibleTrigger } from '../../../components/ui/Collapsible'
import { HelpPopover } from '../../../components/ui/HelpPopover'
import { TechnicalDetails } from '../../../components/ui/TechnicalDetails'
import { useSetting } from '../../../hooks/useSetting'
import { SwitchRow } from '../SwitchRow'
import type { SettingsForm } from '../useSettingsForm'
import type { StorageStatus } from './operations'
import type { LocalDataManagement } from './useLocalDataManagement'

/**
 * Takes the form and the local data hook from outside and keeps just the open state itself.
 */
export function LocalDataSection({ form, localData }: { form: SettingsForm; localData: LocalDataManagement }) {
  const { t } = useTranslation('settings')
  // A button marked with `aria-disabled` still receives clicks. It is `openDialog` that ignores
  // them while an operation runs, so the buttons need no check of their own.
  const { running, status, openDialog } = localData
  const [isOpen, setOpen] = useState(false)
  useEffect(() => {
    // Opens the section when an operation starts and again when its result arrives, so a result is
    // seen even if the user collapsed the section in between. It never closes the section: when
    // both values are empty, the user's choice stands.
    if (running || status) setOpen(true)
  }, [running, status])
  // The form values include changes that are not saved yet, so the key check follows a newly
  // chosen provider at once.
  const isGemini = form.values.byokProvider === 'gemini'
  // Choosing the function inside a single hook call keeps the number of hooks equal on every
  // render. Two conditional calls would break React's hook order.
  const hasUserKey = useSetting(isGemini ? hasUserProvidedGeminiApiKey : hasUserProvidedApiKey)
  // Not `disabled`, which would drop the keyboard focus that the closing dialog gives back.
  const whileRunning = { 'aria-disabled': Boolean(running), className: 'aria-disabled:opacity-50', size: 'sm' } as const

  // The locked hint under the switch appears only if the user has chosen to bring a key and has
  // none for the selected provider. The label of each button changes only for its own operation,
  // while all three are dimmed during any of them.
  return (
    <Collapsible open={isOpen} onOpenChange={setOpen}>
      <h2 className="text-base font-semibold tracking-tight">
        <CollapsibleTrigger className="group flex min-h-6 items-center gap-1.5 rounded-md">
          {t('account.localData.title')}
          <ChevronDown className="size-4 text-muted transition-transform group-data-[state=open]:rotate-180" />
        </CollapsibleTrigger>
      </h2>
      <CollapsibleContent>
        <Card className="mt-2.5 divide-y px-5 *:py-4">
          <SwitchRow
            id="persistent-storage"
            label={t('basic.storage.keepLabel')}
            description={
              !hasUserKey && form.providerMode === 'bring-your-key' && <i>{t('basic.storage.lockedHint')}</i>
            }
            checked={form.values.enablePersistentStorage}
            onChange={(enablePersistentStorage) => form.change({ enablePersistentStorage })}
          >
            <HelpPopover label={t('account.localData.keepHelp')}>
              <p>{t('basic.storage.desc')}</p>
              <p>{t('basic.storage.keepTip')}</p>
            </HelpPopover>
          </SwitchRow>
          <div className="flex flex-wrap items-center gap-2">
            <Button variant="outline" {...whileRunning} onClick={() => openDialog('backup')}>
              <Download />
              {t(running === 'backup' ? 'basic.storage.preparing' : 'basic.storage.download')}
            </Button>
            <Button variant="outline" {...whileRunning} onClick={() => openDialog('import')}>
              <Upload />
              {t(running === 'import' ? 'basic.storage.uploading' : 'basic.storage.upload')}
            </Button>
            <HelpPopover label={t('account.localData.backupHelp')}>{t('basic.storage.downloadHint')}</HelpPopover>
          </div>
          <div className="grid justify-items-start gap-4">
            <Button variant="destructive" {...whileRunning} onClick={() => openDialog('delete')}>
              <Trash2 />
              {t(running === 'delete' ? 'basic.storage.deleting' : 'basic.storage.delete')}
            </Button>
            {status && <StatusAlert {...status} />}
          </div>
        </Card>
      </CollapsibleContent>
    </Collapsible>
  )
}

/**
 * Each operation clears the status before it starts, so this component unmounts and mounts again
 * for the next result.
 */
function StatusAlert({ severity, message, details }: StorageStatus) {
  // The scroll effect runs on mount only, which is enough because of that remount. `void` keeps
  // the effect from returning a value that React would take for a cleanup function, and `nearest`
  // leaves the page still when the alert is already in view.
  const alert = useRef<HTMLDivElement>(null)
  // The section is at the bottom of the page, so the result often appears below the window's edge.
  useEffect(() => void alert.current?.scrollIntoView({ block: 'nearest' }), [])
  // "error" is the one severity whose alert variant has another name. The others are passed
  // through unchanged.
  return (
    <Alert ref={alert} variant={severity === 'error' ? 'destructive' : severity} className="scroll-mb-8">
      {severity === 'success' ? <CircleCheck /> : <TriangleAlert />}
      <div className="grid gap-1 wrap-anywhere">
        <p>{message}</p>
        {details && <TechnicalDetails>{details}</TechnicalDetails>}
      </div>
    </Alert>
  )
}
