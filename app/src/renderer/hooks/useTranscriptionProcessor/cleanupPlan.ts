import { shouldCleanupAssemblyAiLiveTranscript } from '../../../services/live/assemblyAiLiveCleanupPolicy'
import { getAssemblyAiLiveCleanupPolicy } from '../../../services/live/assemblyAiLiveSettings'
import { requireLiveGlossaryCleanup, withReason } from '../../../services/live/liveCleanupRouting'
import type { ArtifactSanitizerResult } from '../../../services/live/whisperArtifactSanitizer'
import { getLiveSttGlossaryTerms } from '../../../services/settings/glossarySettings'
import { getActivePrompt, getActivePromptName, getEnableGpt } from '../../../services/settings/gptSettings'
import type { LiveProviderId } from '../../../shared/liveTranscription'
import type { DictationSettings } from './dictationSettings'
import type { LiveTranscript } from './liveTranscript'

/** Their transcripts are too raw to be pasted as they are. */
const PROVIDERS_OF_RAW_TEXT: LiveProviderId[] = ['aws', 'whisperlivekit', 'gemini']

/** What was mended before. */
export interface Repairs {
  artifacts: ArtifactSanitizerResult
  /** The text comes from the whole clip, written down word for word. */
  isRechecked: boolean
}

/** Whether a language model is to tidy the text, and what it has to know. */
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
  const isOpen = () => policy !== 'never' && !decision.run
  if (isRechecked && policy !== 'never' && !agentMode) {
    decision = withReason({ ...decision, reason: 'batch_fallback_raw' }, decision.reason)
  }
  if (prompt && isOpen()) decision = withReason(decision, 'active_prompt')
  if (PROVIDERS_OF_RAW_TEXT.includes(liveProvider) && !agentMode && isOpen()) {
    decision = withReason(decision, 'provider_required_cleanup')
  }
  const glossary = { liveProvider, glossaryTermCount: glossaryTerms.length, hasText: true }
  decision = requireLiveGlossaryCleanup(decision, { ...glossary, policy, styleMode, agentMode })
  return { decision, prompt, glossaryTerms }
}

/** The cloud knows the Default prompt. */
function findPrompt() {
  const prompt = getEnableGpt() ? getActivePrompt() : null
  return prompt?.trim() ? { prompt, promptName: getActivePromptName() } : undefined
}

/** The browser compiles the long word lists at their first and second use, a tenth of a second each: not while somebody waits. */
export function warmUpCleanupDecision(): void {
  for (const text of ['The first text.', 'The second text.']) shouldCleanupAssemblyAiLiveTranscript({ text })
}
