/*
 * Holds the onboarding questions with their codes and sends the user's answers to the backend.
 * Codes that do not belong to the question are dropped first, then the platform and app version
 * are added and the backend function is called with the session loaded.
 */
import { ensureSupabaseSessionHydrated } from './supabaseClient'

/** Options in display order. The backend's `save_onboarding_survey_answer` accepts exactly these codes. */
export const SURVEY_QUESTIONS = {
  acquisition_source: {
    multiple: false,
    options: [
      'youtube',
      'tiktok_instagram',
      'x_twitter',
      'reddit',
      'linkedin',
      'search',
      'ai_assistant',
      'friend',
      'other',
    ],
  },
  primary_use: { multiple: true, options: ['messaging', 'email', 'docs', 'ai_prompts', 'code', 'other'] },
} as const

export type SurveyQuestion = keyof typeof SURVEY_QUESTIONS

/** Returns whether the backend stored the answer. Never rejects: the survey must not hold up the onboarding. */
export async function saveOnboardingSurveyAnswer(question: SurveyQuestion, codes: readonly string[]): Promise<boolean> {
  // An unknown question gives an empty list, so the call ends with false below.
  const options: readonly string[] = SURVEY_QUESTIONS[question]?.options ?? []
  // For `primary_use`, ['code', 'youtube', 'email'] becomes ['code', 'email'].
  const answers = codes.filter((code) => options.includes(code))
  if (!answers.length) return false
  try {
    // Each lookup catches its own failure, so one that rejects yields null and does not discard
    // the other.
    const [platform, version] = await Promise.all([
      window.desktopAPI?.getPlatform().catch(() => null),
      window.desktopAPI?.getAppVersion().catch(() => null),
    ])
    const client = await ensureSupabaseSessionHydrated()
    const { error } = await client.rpc('save_onboarding_survey_answer', {
      p_question: question,
      p_answers: answers,
      p_platform: platform ?? null,
      p_app_version: version ?? null,
    })
    // The client returns a backend error as a value; throwing it sends both kinds of failure
    // through the same catch.
    if (error) throw error
    return true
  } catch (error) {
    console.warn('Onboarding survey answer not saved', error)
    return false
  }
}
