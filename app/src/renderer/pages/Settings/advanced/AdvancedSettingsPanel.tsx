/*
 * Picks the sections of the advanced settings by provider mode: the cloud gets its transcription
 * mode, an own key gets its settings followed by the local speech model, and local mode gets the
 * speech model and the text models.
 */
import { LocalSpeechModelSection } from '../../../components/LocalModels/LocalSpeechModelSection'
import { LocalTextModelsSection } from '../../../components/LocalModels/LocalTextModelsSection'
import type { SettingsForm } from '../useSettingsForm'
import { CloudTranscriptionMode } from './ModelPreferences'
import { OwnKeySettings } from './OwnKeySettings'

export function AdvancedSettingsPanel(form: SettingsForm) {
  return (
    <>
      {form.providerMode === 'cloud' && <CloudTranscriptionMode {...form} />}
      {form.providerMode === 'bring-your-key' && <OwnKeySettings {...form} />}
      {form.providerMode !== 'cloud' && <LocalSpeechModelSection isLocalActive={form.providerMode === 'local'} />}
      {form.providerMode === 'local' && <LocalTextModelsSection />}
    </>
  )
}
