/*
 * Tests the menu's settings against the real settings services, with only the desktop bridge's
 * `sendSettingsUpdate` mocked. Each test picks a service mode with `start`, changes settings
 * through the `choose...` functions or the plain `save...` ones, and reads the outcome back with
 * `readPromptChoices`. The broadcasts to other windows are checked through `updates`, which
 * empties the mock's record, so every read covers only what happened since the one before.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { openTestPage } from '../../../testing/testPages'
import { type ProviderMode, setProviderMode } from '../../services/providers'
import { getByokProvider } from '../../services/settings/advancedSettings'
import { saveAgentMode, saveDictationStyleMode } from '../../services/settings/formattingSettings'
import { getStoredPrompts, saveEnableGpt, savePrompts } from '../../services/settings/gptSettings'
import { getLanguage } from '../../services/settings/languageSettings'
import { chooseDictationPrompt } from '../../services/settings/promptSelection'
import {
  canChooseStyle,
  chooseLanguage,
  chooseModel,
  chooseStyle,
  readPromptChoices,
  settleConflicts,
  switchAgentMode,
} from './promptChoices'

const sendSettingsUpdate = vi.fn()
/**
 * `splice(0)` returns the recorded calls and removes them in the same step.
 */
const updates = () => sendSettingsUpdate.mock.calls.splice(0)

/**
 * The first read of the prompts stores the defaults, so it is done here and its messages are
 * dropped. Otherwise they could show up in a test's first `updates()`.
 */
function start(mode: ProviderMode) {
  setProviderMode(mode)
  getStoredPrompts()
  updates()
}
/** Returns the current prompt, style and agent mode settings. */
const wording = () => {
  const { promptsEnabled, styleMode, agentMode } = readPromptChoices()
  // Settings that are off are filtered out, so an empty list means that prompt, style and agent
  // mode are all off.
  return [promptsEnabled && 'prompt', styleMode, agentMode && 'agent'].filter(Boolean)
}

beforeEach(() => {
  openTestPage({ desktopAPI: { sendSettingsUpdate } })
})
afterEach(() => {
  vi.clearAllMocks()
  vi.unstubAllGlobals()
})

it('lets the latest of prompt, style and agent mode win, and notifies the other windows', () => {
  start('cloud')
  chooseStyle('formal')
  expect([wording(), updates()]).toEqual([['formal'], [['dictationStyleMode', 'formal']]])
  // Choosing a prompt clears the style set above and enables prompts. The messages are compared in
  // the order they are sent.
  chooseDictationPrompt('default')
  expect([wording(), updates()]).toEqual([
    ['prompt'],
    [
      ['prompts', expect.anything()],
      ['dictationStyleMode', null],
      ['enableGpt', true],
    ],
  ])
  // Agent mode is saved before the prompt is turned off. That second step happens only because a
  // prompt is on at this point.
  switchAgentMode(true)
  expect([wording(), updates()]).toEqual([
    ['agent'],
    [
      ['agentMode', true],
      ['enableGpt', false],
    ],
  ])
})

it.each([
  ['cloud', ['formal']],
  ['local', ['prompt']],
] as const)('resolves a prompt and a style chosen in two windows at once: in %s mode %o', (mode, kept) => {
  // The plain `save...` functions do not exclude each other as the `choose...` ones do, so both
  // settings are on until `settleConflicts` runs. It then keeps the style in cloud mode and the
  // prompt in Local mode.
  start(mode)
  saveEnableGpt(true)
  saveDictationStyleMode('formal')
  settleConflicts()
  expect(wording()).toEqual(kept)
})

describe('with own keys', () => {
  beforeEach(() => start('bring-your-key'))

  // The provider is looked up from the model's transcription entry. A style is available only if
  // the model also has a style entry, which `gpt-transcribe` lacks.
  it.each([
    ['gpt-transcribe', 'openai', false],
    ['gemini-3.5-flash-lite', 'gemini', true],
  ])('%s needs a key for %s; style available: %s', (model, provider, style) => {
    chooseModel(model)
    const choices = readPromptChoices()
    expect([choices.preferredModel, getByokProvider(), canChooseStyle(choices)]).toEqual([model, provider, style])
  })

  it('turns off a style and agent mode that the model does not support', () => {
    chooseModel('gpt-transcribe')
    saveAgentMode(true)
    saveDictationStyleMode('casual')
    // No prompt is on here, so this is not the conflict between prompt and style: the model alone
    // rules out both settings, and nothing is left.
    settleConflicts()
    expect(wording()).toEqual([])
  })
})

it('sets the spoken language in Local mode, and the target language in the others', () => {
  start('local')
  chooseLanguage('de')
  // The spoken language is stored apart from the target language, which stays "auto", and it is
  // not recorded as recent.
  expect([readPromptChoices(), getLanguage()]).toMatchObject([
    { selectedLanguage: 'de', recentLanguageCodes: [] },
    'auto',
  ])
  // This also drops the message about the spoken language, so the last check sees only the one for
  // "fr".
  start('cloud')
  expect(readPromptChoices().selectedLanguage).toBe('auto')
  chooseLanguage('fr')
  expect(readPromptChoices()).toMatchObject({ selectedLanguage: 'fr', recentLanguageCodes: ['fr'] })
  expect(updates()).toEqual([['language', 'fr']])
})

it('shows the prompts that the user has not hidden', () => {
  start('cloud')
  const [first] = getStoredPrompts()
  // Hides the first stored prompt and keeps the others as they are, so the two remaining names
  // must come back in their stored order.
  savePrompts(getStoredPrompts().map((prompt) => ({ ...prompt, isVisible: prompt.id !== first?.id })))
  expect(readPromptChoices().prompts.map(({ name }) => name)).toEqual(['Professional Writer', 'Grammar Correction'])
})
