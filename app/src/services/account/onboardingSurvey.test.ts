/*
 * Sends survey answers through the client to a test backend, checks the stored row, then cuts the
 * connection to see that a failure becomes false.
 */
import { afterAll, expect, it, vi } from 'vitest'
import { createAccount, createSession } from '../../../testing/accounts'
import { openTestDevice, startTestBackend } from '../../../testing/testBackend'

const servers = await startTestBackend()
afterAll(() => servers.stop())

it('stores the known codes of an answer, and reports every failure as false', async () => {
  const warn = vi.spyOn(console, 'warn').mockReturnValue()
  const device = openTestDevice(servers, {
    getPlatform: async () => 'darwin',
    // A rejected version lookup must not lose the answer: the row below has a null `app_version`.
    getAppVersion: () => Promise.reject(new Error('no answer')),
  })
  device.kept.session = await createSession(servers, await createAccount(servers))
  const { SURVEY_QUESTIONS, saveOnboardingSurveyAnswer } = await import('./onboardingSurvey')

  // Passing the complete list shows that the backend accepts these codes.
  expect(await saveOnboardingSurveyAnswer('acquisition_source', SURVEY_QUESTIONS.acquisition_source.options)).toBe(true)
  expect(await saveOnboardingSurveyAnswer('primary_use', ['code', 'youtube', 'email'])).toBe(true)
  // 'youtube' belongs to the other question, so nothing remains to send. It returns false without
  // a warning, and the row saved before stays unchanged.
  expect(await saveOnboardingSurveyAnswer('primary_use', ['youtube'])).toBe(false)
  expect(warn).not.toHaveBeenCalledWith('Onboarding survey answer not saved', expect.anything())
  const { rows } = await servers.backend.database.query(
    `select answers, platform, app_version from onboarding_survey_answers where question = 'primary_use'`,
  )
  expect(rows).toEqual([{ answers: ['code', 'email'], platform: 'darwin', app_version: null }])

  servers.disconnect()
  expect(await saveOnboardingSurveyAnswer('primary_use', ['docs'])).toBe(false)
})
