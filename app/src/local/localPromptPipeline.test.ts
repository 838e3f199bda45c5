/*
 * Covers the two halves of the local rewrite: which instruction is captured from the settings, and
 * how a request to the text model ends. The fake models hold each request until the test answers
 * or refuses it, which leaves room to abort or change the mode in between. Setup selects Local
 * mode because the capture functions and the rewrite throw outside it.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { createTestLocalModels, type TestLocalModels } from '../../testing/testLocalModels'
import { openTestPage } from '../../testing/testPages'
import { setProviderMode } from '../services/providers'
import { saveDictationStyleMode } from '../services/settings/formattingSettings'
import * as prompts from '../services/settings/gptSettings'
import { saveLocalSpeechLanguage } from '../services/settings/languageSettings'
import { applyLocalPrompt, captureLocalCleanupFilter, captureLocalPrompt } from './localPromptPipeline'

let models: TestLocalModels
beforeEach(() => {
  models = createTestLocalModels()
  openTestPage({ desktopAPI: models })
  setProviderMode('local')
})
afterEach(() => vi.unstubAllGlobals())

describe('the instruction', () => {
  function choose(content: string) {
    prompts.savePrompts([{ id: 'own', name: 'Own', content, isActive: false, isVisible: true }])
    prompts.setActivePrompt('own')
  }

  // Each row gives the setting to change, the instruction expected and whether the cleanup filter
  // applies. The filter needs the unedited Default prompt, so an edited or a saved one turns it
  // off.
  test.each<[string, () => unknown, string, boolean]>([
    ['the Default prompt', () => {}, prompts.DEFAULT_GPT_PROMPT, true],
    ['the filter off', () => prompts.saveLocalCleanupFilterEnabled(false), prompts.DEFAULT_GPT_PROMPT, false],
    ['an edited Default prompt', () => prompts.saveGptPrompt('Edited.'), 'Edited.', false],
    ['a saved prompt', () => choose('Saved.'), 'Saved.', false],
    ['a stale Formal style', () => saveDictationStyleMode('formal'), prompts.DEFAULT_GPT_PROMPT, true],
  ])('with prompts on and %s', (_, arrange, instruction, isFiltered) => {
    // Prompts are switched on before the row's own change. That is why the Formal style in the
    // last row has no effect: a prompt wins over a style.
    prompts.saveEnableGpt(true)
    arrange()
    expect(captureLocalPrompt()).toBe(instruction)
    expect(captureLocalCleanupFilter() !== null).toBe(isFiltered)
  })

  test('with prompts off, exists only for the Formal style, with a hint for a fixed language', () => {
    saveDictationStyleMode('casual')
    expect(captureLocalPrompt()).toBeNull()
    saveDictationStyleMode('formal')
    expect(captureLocalPrompt()).toMatch(/English output\.\n\nCleanup rules:.*\n\nStyle: FORMAL/s)
    // The code is saved with spaces and in upper case, and must still be recognised as Russian.
    saveLocalSpeechLanguage(' RU ')
    expect(captureLocalPrompt()).toMatch(/output\.\nRecognition language hint: Russian\. [^\n]+\n\nCleanup rules:/)
    // The filter stays null here because it requires prompts to be on, whatever the style.
    expect(captureLocalCleanupFilter()).toBeNull()
  })
})

describe('the rewrite', () => {
  // Turns a rejection into a plain value, so a test can start the rewrite, make it fail later and
  // then inspect the error without an unhandled rejection.
  const rewrite = (signal?: AbortSignal) =>
    applyLocalPrompt('hello', { prompt: 'Be brief.', signal }).catch((error) => error)

  test("keeps the dictation's paragraphs", async () => {
    const result = applyLocalPrompt('first part\n\nsecond part', { prompt: 'Be brief.' })
    // The input paragraphs have 10 and 11 characters and the answer has 24, so the target is 10/21
    // × 24 ≈ 11.4. The only sentence start, at 12, becomes the break.
    await models.answer('rewrite', { text: 'First part. Second part.', modelId: 'tiny' })
    expect(await result).toMatchObject({ text: 'First part.\n\nSecond part.', applied: true, modelId: 'tiny' })
  })

  test('sends nothing without an instruction or text, when too long, or outside Local mode', async () => {
    // With no options the instruction is captured from the settings, and it is null here because
    // prompts are off and no style asks for one.
    expect(await applyLocalPrompt('hello')).toEqual({ text: 'hello', applied: false })
    expect(await applyLocalPrompt(' ', { prompt: 'Be brief.' })).toEqual({ text: ' ', applied: false })
    await expect(applyLocalPrompt('hello', { prompt: 'a'.repeat(8001) })).rejects.toThrow('local-prompt-too-long')
    // The switch comes last because each call checks the mode first, which would hide the other
    // outcomes.
    setProviderMode('cloud')
    expect(await rewrite()).toMatchObject({ code: 'local-prompt-mode-changed' })
    expect(models.sent).toEqual([])
  })

  // Known service codes get the `local-prompt-` prefix, a code that already has it passes through
  // unchanged, and any other message becomes `local-prompt-failed`.
  test.each([
    ['model-missing', 'local-prompt-model-missing'],
    ['model-checksum', 'local-prompt-model-checksum'],
    ['selection-too-long', 'local-prompt-selection-too-long'],
    ['cancelled', 'local-prompt-cancelled'],
    ['local-prompt-truncated', 'local-prompt-truncated'],
    ['native failure', 'local-prompt-failed'],
  ])('reads "%s" from the main process as %s, and does not retry', async (message, code) => {
    const result = rewrite()
    await models.refuse('rewrite', message)
    expect(await result).toMatchObject({ code, message: code })
    expect(models.sent).toEqual(['rewrite'])
  })

  test('drops an answer that arrives after Local mode was left', async () => {
    const result = rewrite()
    // The request is already out when the mode changes, so only the second mode check, made after
    // the answer, can catch this.
    setProviderMode('cloud')
    await models.answer('rewrite', { text: 'Hello.' })
    expect(await result).toMatchObject({ code: 'local-prompt-mode-changed' })
  })

  test('an abort cancels its own request and wins over a late answer', async () => {
    const cancellation = new AbortController()
    const result = rewrite(cancellation.signal)
    // The abort comes before the answer, and the fake still answers. The signal is checked again
    // after the wait, so the caller gets its reason, "stopped", and not the text.
    cancellation.abort('stopped')
    await models.answer('rewrite', { text: 'Hello.' })
    expect(await result).toBe('stopped')
    // The cancelled id must be the one the request was sent with, so that no other request is
    // stopped.
    expect(models.localLlm.cancelPrompt.mock.calls).toEqual([
      [models.localLlm.applyPrompt.mock.calls[0]?.[0].requestId],
    ])
  })
})
