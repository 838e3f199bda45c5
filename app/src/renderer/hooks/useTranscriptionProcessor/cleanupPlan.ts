import { shouldCleanupAssemblyAiLiveTranscript } from '../../../services/live/assemblyAiLiveCleanupPolicy'
import { getAssemblyAiLiveCleanupPolicy } from '../../../services/live/assemblyAiLiveSettings'
import { requireLiveGlossaryCleanup, withReason } from '../../../services/live/liveCleanupRouting'
import type { ArtifactSanitizerResult } from '../../../services/live/whisperArtifactSanitizer'
import { getLiveSttGlossaryTerms } from '../../../services/settings/glossarySettings'
import { getActivePrompt, getActivePromptName, getEnableGpt } from '../../../services/settings/gptSettings'
import type { LiveProviderId } from '../../../shared/liveTranscription'
import type { DictationSettings } from './dictationSettings'
import type { LiveTranscript } from './liveTranscript'

/** These providers' transcripts always need a cleanup. */
const PROVIDERS_OF_RAW_TEXT: LiveProviderId[] = ['aws', 'whisperlivekit', 'gemini']

/** The repairs made before the cleanup. */
export interface Repairs {
  artifacts: ArtifactSanitizerResult
  /** The text is a verbatim batch transcript of the clip. */
  isRechecked: boolean
}

/** Decides whether to run the cleanup, and with which prompt and glossary terms. */
export function planCleanup(
  text: string,
  { artifacts, isRechecked }: Repairs,
  { provider: liveProvider, result }: LiveTranscript,
  { styleMode, agentMode, language }: DictationSettings,
) {
  const policy = getAssemblyAiLiveCleanupPolicy()
  const prompt = agentMode ? undefined : findPrompt()
  const glossaryTerms = getLiveSttGlossaryTerms()

  let decision = shouldCleanupAssemblyAiLiveTranscript({
    text,
    styleMode,
    agentMode,
    targetLanguage: language,
    policy,
    liveMetadata: result.liveMetadata,
    artifactSanitizerResult: artifacts,
  })
  const isSkipped = () => policy !== 'never' && !decision.run
  if (isRechecked && policy !== 'never' && !agentMode) {
    decision = withReason({ ...decision, reason: 'batch_fallback_raw' }, decision.reason)
  }
  if (prompt && isSkipped()) decision = withReason(decision, 'active_prompt')
  if (PROVIDERS_OF_RAW_TEXT.includes(liveProvider) && !agentMode && isSkipped()) {
    decision = withReason(decision, 'provider_required_cleanup')
  }
  const glossary = { liveProvider, glossaryTermCount: glossaryTerms.length, hasText: true }
  decision = requireLiveGlossaryCleanup(decision, { ...glossary, policy, styleMode, agentMode })
  return { decision, prompt, glossaryTerms }
}

/** The Default prompt is not sent: the cloud already has it. */
function findPrompt() {
  const prompt = getEnableGpt() ? getActivePrompt() : null
  return prompt?.trim() ? { prompt, promptName: getActivePromptName() } : undefined
}

/** The browser compiles the long word lists on their first and second use, about 100 ms each time. Do that while idle. */
export function warmUpCleanupDecision(): void {
  for (const text of ['The first text.', 'The second text.']) shouldCleanupAssemblyAiLiveTranscript({ text })
}
