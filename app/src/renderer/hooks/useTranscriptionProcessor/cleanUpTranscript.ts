import {
  isHighValueCleanupReason,
  type LiveCleanupDecision,
  shouldCleanupAssemblyAiLiveTranscript,
} from '../../../services/live/assemblyAiLiveCleanupPolicy'
import { getAssemblyAiLiveCleanupPolicy } from '../../../services/live/assemblyAiLiveSettings'
import {
  getLiveCleanupRequestProvider,
  requireLiveGlossaryCleanup,
  withReason,
} from '../../../services/live/liveCleanupRouting'
import type { ArtifactSanitizerResult } from '../../../services/live/whisperArtifactSanitizer'
import { getLiveSttGlossaryTerms } from '../../../services/settings/glossarySettings'
import { getActivePrompt, getActivePromptName, getEnableGpt } from '../../../services/settings/gptSettings'
import { getLanguageHints } from '../../../services/settings/languageSettings'
import type { LiveProviderId } from '../../../shared/liveTranscription'
import { countWords } from '../../../shared/text/phrases'
import type { Failure } from './liveFallback'
import {
  type Circumstances,
  type FinishedTranscript,
  getLiveProviderDisplayName,
  type LiveTranscript,
} from './liveTranscript'

/** How long the user waits for a cleanup without which the text reads badly, and for any other. */
const PATIENCE_MS = { highValue: 12_000, other: 3500 }

/** Their transcripts are too raw to be pasted as they are. */
const PROVIDERS_OF_RAW_TEXT: LiveProviderId[] = ['aws', 'whisperlivekit', 'gemini']

/** Has a language model of the cloud tidy the text where that is worth the wait. Without its answer the text stays as it is. */
export async function cleanUpTranscript(
  text: string,
  artifacts: ArtifactSanitizerResult,
  transcript: LiveTranscript,
  circumstances: Circumstances,
): Promise<FinishedTranscript> {
  const { run, settings, timing } = circumstances
  const { provider, result } = transcript
  const glossaryTerms = getLiveSttGlossaryTerms()
  const prompt = settings.agentMode ? undefined : findPrompt()
  const decision = decide(text, { artifacts, transcript, circumstances, glossaryTerms, hasPrompt: Boolean(prompt) })
  const { reason } = decision
  const logTiming = (event: string, figures: object) =>
    window.desktopAPI.logLiveTiming(event, { runId: result.metrics.sessionId, provider, reason, ...figures })
  console.log('[LIVE renderer] cleanup decision', { provider, promptPresent: Boolean(prompt), ...decision })
  logTiming('CLEANUP_DECISION', { run: decision.run, hasText: true, textLength: text.length, words: decision.words })
  if (!decision.run) {
    timing.transformKind = 'skipped'
    return { text, neuralGlossaryApplied: false }
  }

  run.show({ shortcutInfo: `Cleaning ${getLiveProviderDisplayName(provider)} transcript...` })
  const timeoutMs = isHighValueCleanupReason(reason) ? PATIENCE_MS.highValue : PATIENCE_MS.other
  timing.transformStartedAt = performance.now()
  logTiming('CLEANUP_STARTED', { words: decision.words })
  try {
    const answer = await run.cleanUpText(text, {
      styleMode: settings.styleMode,
      ...prompt,
      timeoutMs,
      signal: run.signal,
      inputTurns: result.liveMetadata?.turnCount,
      languageHints: getLanguageHints(),
      glossaryTerms,
      provider: getLiveCleanupRequestProvider(provider),
      structureHint: { list: decision.listDetected, email: decision.emailDetected },
    })
    timing.transformKind = 'cleanup'
    timing.transformModel = answer.modelUsed ?? answer.debug?.modelUsed
    const { latencyMs: cleanupMs, serverLatencyMs, transportLatencyMs, completionTokens } = answer
    const figures = { cleanupMs, serverLatencyMs, transportLatencyMs, completionTokens, words: countWords(answer.text) }
    console.log('[LIVE renderer] cleanup complete', { provider, ...figures, modelUsed: timing.transformModel })
    logTiming('CLEANUP_COMPLETED', figures)
    return answer.text?.trim()
      ? { text: answer.text, neuralGlossaryApplied: glossaryTerms.length > 0 }
      : { text, neuralGlossaryApplied: false }
  } catch (error) {
    const { name, code, status, message } = error as Error & Failure
    console.warn('[LIVE renderer] cleanup failed; using raw live transcript', { provider, name, code, status, message })
    logTiming('CLEANUP_FAILED', { cleanupMs: Math.round(performance.now() - timing.transformStartedAt) })
    return { text, neuralGlossaryApplied: false }
  } finally {
    timing.transformFinishedAt = performance.now()
  }
}

/** The Default prompt is applied without being sent. */
function findPrompt() {
  const prompt = getEnableGpt() ? getActivePrompt() : null
  return prompt?.trim() ? { prompt, promptName: getActivePromptName() } : undefined
}

interface Question {
  artifacts: ArtifactSanitizerResult
  transcript: LiveTranscript
  circumstances: Circumstances
  glossaryTerms: string[]
  hasPrompt: boolean
}

function decide(text: string, question: Question): LiveCleanupDecision {
  const { artifacts, transcript, circumstances, glossaryTerms, hasPrompt } = question
  const { styleMode, agentMode, language } = circumstances.settings
  const { provider: liveProvider, result } = transcript
  const policy = getAssemblyAiLiveCleanupPolicy()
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
  if (hasPrompt && isOpen()) decision = withReason(decision, 'active_prompt')
  if (PROVIDERS_OF_RAW_TEXT.includes(liveProvider) && !agentMode && isOpen()) {
    decision = withReason(decision, 'provider_required_cleanup')
  }
  const glossary = { liveProvider, glossaryTermCount: glossaryTerms.length, hasText: true }
  return requireLiveGlossaryCleanup(decision, { ...glossary, policy, styleMode, agentMode })
}
