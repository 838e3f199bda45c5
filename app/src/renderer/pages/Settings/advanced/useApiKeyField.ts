/*
 * Manages a provider's API key from typing to verification. Typed text lives in a draft that hides
 * the stored key until it has been saved. Committing, testing and deleting go through one save
 * path, which turns a failure into an error result, and a test starts verifying after the save has
 * succeeded. Refs carry what must be current across renders: the save in progress and the key
 * under test.
 */
import { useRef, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { logAnalyticsEvent } from '../../../../services/analytics'
import { verifyGeminiKey, verifyOpenAiKey } from '../../../../services/apiKeyHealth'
import { type ByokProvider, saveApiKey, saveGeminiApiKey } from '../../../../services/settings'
import { useStoredApiKey } from '../../../hooks/useStoredApiKey'

export const OWN_KEY_PROVIDERS = {
  openai: { name: 'OpenAI', placeholder: 'sk-...', save: saveApiKey, verify: verifyOpenAiKey },
  gemini: { name: 'Google Gemini', placeholder: 'AQ...', save: saveGeminiApiKey, verify: verifyGeminiKey },
}

export type ApiKeyField = ReturnType<typeof useApiKeyField>

/** The text of a provider's key field, and storing, testing and deleting that key. */
export function useApiKeyField(provider: ByokProvider) {
  const { t } = useTranslation('settings', { keyPrefix: 'advanced.status' })
  const { name, save, verify } = OWN_KEY_PROVIDERS[provider]
  const stored = useStoredApiKey(provider)
  // Undefined means that nothing is being edited and the stored key shows. An empty string is a
  // real draft: the user has emptied the field.
  const [draft, setDraft] = useState<string>()
  const [result, setResult] = useState<{ status: 'loading' | 'success' | 'warning' | 'error'; message: string }>()
  const saving = useRef<{ key: string; done: Promise<void> }>(undefined)
  /** The field stays editable during a test, whose result must not be shown for a newer key. */
  const testedKey = useRef<string>(undefined)
  const text = draft ?? stored
  const key = text.trim()

  /** A click on the test button also takes the focus from the field, so both can ask for the same key. */
  function persist(key: string): Promise<void> {
    // Leaving the field by a click on test runs `commit` first and `test` second; the second call
    // finds the same key here and waits for the first save instead of starting another.
    if (saving.current?.key === key) return saving.current.done
    const done = save(key)
      .then(() => {
        // Drops the draft if it is still what was saved. If 'abc' was saved and the field
        // meanwhile reads 'abcd', the newer text stays.
        setDraft((typed) => (typed?.trim() === key ? undefined : typed))
        // `stored` is the value from the render that made this call, so it is still the key from
        // before this save. Testing an unchanged key thus logs no change.
        if (key === stored) return
        void logAnalyticsEvent(key ? 'byok_key_added' : 'settings_changed', {
          source: 'settings',
          provider,
          setting: `${provider}_api_key`,
          has_key: key !== '',
        })
      })
      .finally(() => {
        saving.current = undefined
      })
    // Runs before the `finally` above, whose callback cannot start until the current code has
    // finished.
    saving.current = { key, done }
    return done
  }

  async function persistOrReport(key: string, failure: string): Promise<boolean> {
    try {
      await persist(key)
      return true
    } catch (error) {
      console.error(`AdvancedSettingsPanel: Failed to persist the ${name} API key`, error)
      setResult({ status: 'error', message: failure })
      return false
    }
  }

  return {
    text,
    hasKey: key !== '',
    result,
    setText: setDraft,

    /** An emptied field deletes nothing: it shows the stored key again. */
    async commit(): Promise<void> {
      // Surrounding spaces count as no change, since `key` is trimmed.
      if (!key || key === stored) return setDraft(undefined)
      // Disowns a running test, so its late answer is dropped when it compares keys.
      testedKey.current = undefined
      setResult(undefined)
      await persistOrReport(key, t('saveFailed'))
    },

    async test(): Promise<void> {
      testedKey.current = key
      setResult({ status: 'loading', message: t('testing', { provider: name }) })
      if (!(await persistOrReport(key, t('saveBeforeTestFailed')))) return
      const { ok, isRejected, message } = await verify(key)
      // Neither accepted nor rejected means the check was inconclusive: that is shown as a warning
      // and not logged. Logging comes before the comparison below, so a verdict on a replaced key
      // still counts.
      if (ok || isRejected) {
        void logAnalyticsEvent(ok ? 'byok_key_verified' : 'byok_key_invalid', { source: 'settings', provider })
      }
      if (testedKey.current !== key) return
      if (ok) setResult({ status: 'success', message: t('valid') })
      else if (isRejected) setResult({ status: 'error', message: t('rejected', { message }) })
      else setResult({ status: 'warning', message: t('unchecked', { provider: name }) })
    },

    async clear(): Promise<void> {
      // A failed deletion keeps the draft and leaves the error message standing.
      if (!(await persistOrReport('', t('deleteFailed')))) return
      setDraft(undefined)
      setResult(undefined)
    },
  }
}
