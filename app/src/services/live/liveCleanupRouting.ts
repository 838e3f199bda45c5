/** How the glossary and the live provider affect the cleanup of a live transcript. */
import type { LiveProviderId } from '../../shared/liveTranscription'
import { IS_DEVELOPMENT_RUNTIME } from '../config'
import type { LiveCleanupDecision, LiveCleanupPolicy } from './assemblyAiLiveCleanupPolicy'

/** This provider name makes the service use a different model for Amazon's transcripts. */
const AWS_GEMINI_CLEANUP_PROVIDER = 'aws-gemini'

export const getLiveCleanupRequestProvider = (
  provider: LiveProviderId,
  { isDevelopment = IS_DEVELOPMENT_RUNTIME } = {},
): string => (isDevelopment && provider === 'aws' ? AWS_GEMINI_CLEANUP_PROVIDER : provider)

/** These providers receive the terms when a run starts, so the glossary alone does not require a cleanup. */
const PROVIDERS_WITH_NATIVE_GLOSSARY: LiveProviderId[] = ['soniox']

interface GlossaryInput {
  liveProvider: LiveProviderId
  glossaryTermCount: number
  hasText: boolean
  policy?: LiveCleanupPolicy
  styleMode?: string
  agentMode?: boolean
}

/** Forces a cleanup when there are glossary terms that the live provider did not receive. */
export function requireLiveGlossaryCleanup(
  decision: LiveCleanupDecision,
  { liveProvider, glossaryTermCount, hasText, policy = 'auto', styleMode = '', agentMode = false }: GlossaryInput,
): LiveCleanupDecision {
  const isRequired =
    policy !== 'never' &&
    !PROVIDERS_WITH_NATIVE_GLOSSARY.includes(liveProvider) &&
    glossaryTermCount > 0 &&
    hasText &&
    styleMode.toLowerCase() !== 'raw' &&
    !agentMode
  return isRequired && !decision.run ? withReason(decision, 'live_glossary') : decision
}

/** Returns the decision with `run` set and the reason code appended. */
export const withReason = (decision: LiveCleanupDecision, code: string): LiveCleanupDecision => ({
  ...decision,
  run: true,
  reason: [decision.reason, code].filter(Boolean).join(','),
})
