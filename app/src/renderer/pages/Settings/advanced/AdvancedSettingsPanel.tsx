import type { SettingsForm } from '../useSettingsForm'
import { CloudTranscriptionMode } from './ModelPreferences'
import { OwnKeySettings } from './OwnKeySettings'

export function AdvancedSettingsPanel(form: SettingsForm) {
  return (
    <>
      {form.providerMode === 'cloud' && <CloudTranscriptionMode {...form} />}
      {form.providerMode === 'bring-your-key' && <OwnKeySettings {...form} />}
    </>
  )
}
