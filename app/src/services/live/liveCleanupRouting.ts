/** How the user's terms and the provider of a live transcript bear on its cleanup. */
import type { LiveProviderId } from '../../shared/liveTranscription'
import { IS_DEVELOPMENT_RUNTIME } from '../config'
import type { LiveCleanupDecision, LiveCleanupPolicy } from './assemblyAiLiveCleanupPolicy'

/** The service cleans up Amazon's transcripts with another model when this name is given. */
const AWS_GEMINI_CLEANUP_PROVIDER = 'aws-gemini'

export const getLiveCleanupRequestProvider = (
  provider: LiveProviderId,
  { isDevelopment = IS_DEVELOPMENT_RUNTIME } = {},
): string => (isDevelopment && provider === 'aws' ? AWS_GEMINI_CLEANUP_PROVIDER : provider)

/** It gets the terms when a run opens, so that they need no cleanup of their own. */
const PROVIDERS_WITH_NATIVE_GLOSSARY: LiveProviderId[] = ['soniox']

interface GlossaryQuestion {
  liveProvider: LiveProviderId
  glossaryTermCount: number
  hasText: boolean
  policy?: LiveCleanupPolicy
  styleMode?: string
  agentMode?: boolean
}

/** Lets a transcript be cleaned up for the user's terms alone when its provider did not know them. */
export function requireLiveGlossaryCleanup(
  decision: LiveCleanupDecision,
  { liveProvider, glossaryTermCount, hasText, policy = 'auto', styleMode = '', agentMode = false }: GlossaryQuestion,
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

/** The decision to run, for one more reason. */
export const withReason = (decision: LiveCleanupDecision, code: string): LiveCleanupDecision => ({
  ...decision,
  run: true,
  reason: [decision.reason, code].filter(Boolean).join(','),
})
