/*
 * Exercises the prompt library together with the settings that react to it: provider mode, style,
 * agent mode and the choice in the menus. Each case gets a new page and a frozen clock, which
 * makes the time-based ids predictable. Two spies record what the other windows are told. Reading
 * the library also fills and repairs it, so even the helpers that look up a name or an id can
 * write to storage.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { openTestPage, type TestPage } from '../../../testing/testPages'
import { setProviderMode } from '../providers'
import { DEFAULT_PROMPTS, LEGACY_DEFAULT_PROMPT_CONTENTS } from './defaultPrompts'
import { getAgentMode, getDictationStyleMode, saveAgentMode, saveDictationStyleMode } from './formattingSettings'
import * as gpt from './gptSettings'
import { chooseDictationPrompt, getChosenPromptId } from './promptSelection'

const NOW = 1_700_000_000_000
const BUILT_IN = DEFAULT_PROMPTS.map(({ name }) => name)

let page: TestPage
/**
 * Created once for all cases, so their recorded calls must be cleared after each one.
 */
const sendSettingsUpdate = vi.fn()
const sendPromptsChanged = vi.fn()

beforeEach(() => {
  vi.useFakeTimers({ now: NOW })
  page = openTestPage({ desktopAPI: { sendSettingsUpdate, sendPromptsChanged } })
})
afterEach(() => {
  vi.clearAllMocks()
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
  vi.useRealTimers()
})

/**
 * Account-scoped items are stored under the 'anon::' prefix here. An absent item reads as null.
 */
const stored = (key: string) => JSON.parse(page.localStorage.getItem(`anon::${key}`) ?? 'null')
/**
 * Takes unknown values so that a case can store items that the Prompt type forbids.
 */
const keep = (...prompts: unknown[]) => gpt.savePrompts(prompts as gpt.Prompt[])
const names = () => gpt.getStoredPrompts().map(({ name }) => name)
/**
 * Empty when no prompt has the name; the menu cases rely on that to pass 'default' through as it
 * is.
 */
const idOf = (name: string) => gpt.getStoredPrompts().find((prompt) => prompt.name === name)?.id ?? ''
/**
 * Shortens a relayed prompt list to 'list', so that comparisons show only which keys were sent and
 * in what order.
 */
const updates = () => sendSettingsUpdate.mock.calls.map(([key, value]) => [key, Array.isArray(value) ? 'list' : value])

describe('the library', () => {
  it('starts with the built-in prompts, and notifies the other windows', () => {
    const prompts = gpt.getStoredPrompts()
    // The ids count up from the current time, one for each index, so three prompts made at once
    // still differ.
    expect(prompts).toEqual(
      DEFAULT_PROMPTS.map((prompt, index) => ({ id: `${NOW + index}`, ...prompt, isActive: false })),
    )
    expect([stored('prompts'), getChosenPromptId()]).toEqual([prompts, 'off'])
    expect(sendSettingsUpdate.mock.calls).toEqual([['prompts', prompts]])
    expect(sendPromptsChanged).toHaveBeenCalledOnce()
  })

  it('appends a deleted or renamed built-in prompt again', () => {
    gpt.deletePrompt(idOf('Work Email'))
    expect(names()).toEqual([...BUILT_IN.slice(1), 'Work Email'])
    gpt.updatePrompt(idOf('Work Email'), { name: 'Mine' })
    // The renamed prompt keeps its place, and the missing built-in returns at the end as a new
    // prompt.
    expect(names()).toEqual([...BUILT_IN.slice(1), 'Mine', 'Work Email'])
    // The loop runs over the list as read once, so built-ins that come back meanwhile are not
    // deleted again.
    for (const { id } of gpt.getStoredPrompts()) gpt.deletePrompt(id)
    expect(new Set(names())).toEqual(new Set(BUILT_IN))
  })

  it('repairs what earlier versions stored', () => {
    // Takes the map's first entry, so 'work email' must stay first there.
    const [workEmail] = LEGACY_DEFAULT_PROMPT_CONTENTS.values()
    keep(
      { id: '1', name: 'Bulleted List', content: 'retired' },
      { id: '1', name: ' work email ', content: `${workEmail}\n`, isActive: true, shortcut: 'w' },
      { id: '1', name: 'bulleted list', content: 'own' },
      { id: '2', name: 'bulleted list ', content: ' own' },
      { name: 'Grammar Correction', content: 'edited' },
      null,
    )
    // The first survivor keeps id '1'. The next one repeats that id and the third has none, so
    // they get new ids, as does the built-in that was added. Old built-in text is upgraded despite
    // its trailing line break, while name, active flag and shortcut stay. Edited text is left
    // alone.
    expect(gpt.getStoredPrompts()).toEqual([
      { id: '1', name: ' work email ', content: DEFAULT_PROMPTS[0]?.content, isActive: true, shortcut: 'w' },
      { id: `${NOW + 1}`, name: 'bulleted list', content: 'own' },
      { id: `${NOW + 2}`, name: 'Grammar Correction', content: 'edited' },
      expect.objectContaining({ id: `${NOW}`, name: 'Professional Writer' }),
    ])
    const once = page.localStorage.getItem('anon::prompts')
    sendSettingsUpdate.mockClear()
    gpt.getStoredPrompts()
    // A second read must find nothing to repair: the stored text is identical and no message goes
    // out.
    expect([page.localStorage.getItem('anon::prompts'), updates()]).toEqual([once, []])
  })

  it('gives unique ids to prompts added in the same millisecond', () => {
    const ids = [1, 2, 3].map(() => gpt.addPrompt({ content: 'x' }).id)
    expect(new Set([...ids, ...gpt.getStoredPrompts().map(({ id }) => id)]).size).toBeGreaterThanOrEqual(4)
    // With the clock standing still, a counter is appended to the time to keep the ids apart.
    expect(ids).toEqual([`${NOW}`, `${NOW}-1`, `${NOW}-2`])
    expect(gpt.updatePrompt('nobody', { name: 'x' })).toBeNull()
  })
})

describe('Local mode', () => {
  it('starts with the shared choice and is independent afterwards', () => {
    gpt.saveEnableGpt(true)
    gpt.setActivePrompt(idOf('Work Email'))
    setProviderMode('local')
    // Local mode has stored nothing of its own yet, so it shows the shared values.
    expect([gpt.getEnableGpt(), gpt.getActivePromptName()]).toEqual([true, 'Work Email'])
    gpt.saveEnableGpt(false)
    gpt.setActivePrompt(idOf('Grammar Correction'))
    expect(updates().at(-1)).toEqual(['localActivePromptId', idOf('Grammar Correction')])

    setProviderMode('bring-your-key')
    expect([gpt.getEnableGpt(), gpt.getActivePromptName()]).toEqual([true, 'Work Email'])
    gpt.setActivePrompt(null)
    setProviderMode('local')
    // Clearing the shared choice did not touch the local one, which is also remembered while
    // prompts are off in Local mode.
    expect([gpt.getActivePromptName(), gpt.getActivePrompt()]).toEqual([
      'Grammar Correction',
      DEFAULT_PROMPTS[2]?.content,
    ])
    gpt.saveEnableGpt(true)
    // Moves the clock so that the built-in added after the deletion gets a different id and cannot
    // pass for the deleted choice.
    vi.advanceTimersByTime(1000)
    gpt.deletePrompt(idOf('Grammar Correction'))
    expect([gpt.getActivePromptName(), getChosenPromptId()]).toEqual(['Default', 'default'])
  })

  it.each([
    ['local', undefined, [['dictationStyleMode', null]]],
    ['cloud', 'formal', []],
  ])('(%s) with prompts on keeps the style %s', (mode, style, sent) => {
    setProviderMode(mode)
    saveDictationStyleMode('formal', { broadcast: false })
    // The repeated true shows that turning on what is already on sends nothing more. In Local
    // mode, the style is cleared and announced just once.
    for (const isOn of [false, true, true]) gpt.saveEnableGpt(isOn)
    expect([getDictationStyleMode(), updates()]).toEqual([style, sent])
  })
})

describe('the choice in the menus', () => {
  it.each([
    ['default', 'cloud', 'enableGpt'],
    ['Work Email', 'cloud', 'enableGpt'],
    ['Work Email', 'local', 'localEnableGpt'],
  ])('of %s in %s mode turns off the style and agent mode', (name, mode, key) => {
    setProviderMode(mode)
    // 'default' is no library name, so the lookup gives an empty string and the name itself serves
    // as the id.
    const choice = idOf(name) || name
    saveAgentMode(true)
    saveDictationStyleMode('formal')
    expect(chooseDictationPrompt(choice)).toBe(true)
    expect([getChosenPromptId(), getAgentMode(), getDictationStyleMode()]).toEqual([choice, false, undefined])
    // The style and agent mode are switched off before prompts are switched on, and the key of
    // that last message depends on the provider mode.
    expect(updates().slice(-3)).toEqual([
      ['agentMode', false],
      ['dictationStyleMode', null],
      [key, true],
    ])
    expect(page.raised.at(-1)).toEqual(['settings-changed'])
  })

  it('of no prompt leaves everything else unchanged', () => {
    saveDictationStyleMode('formal')
    // False tells the caller that prompts are now off; it does not signal a failure.
    expect(chooseDictationPrompt('off')).toBe(false)
    expect([getDictationStyleMode(), updates().at(-1)]).toEqual(['formal', ['enableGpt', false]])
  })
})

it.each([
  ['no text', '', null, false],
  ['white space', ' \n', null, false],
  ['the built-in text', gpt.DEFAULT_GPT_PROMPT, null, false],
  ['an edit', ' Be brief. ', ' Be brief. ', true],
])('the Default prompt handles %s', (_what, text, kept, isEdited) => {
  // Stores an edit first, so that a null afterwards proves the removal. Blank or built-in text
  // removes the item, while a real edit is kept with its surrounding spaces.
  gpt.saveGptPrompt('before')
  gpt.saveGptPrompt(text)
  expect(page.localStorage.getItem('anon::default_prompt')).toBe(kept)
  expect([gpt.getGptPrompt(), gpt.isGptPromptEdited()]).toEqual([kept ?? gpt.DEFAULT_GPT_PROMPT, isEdited])
})

it('starts even if the stored list contains an invalid item', () => {
  keep(null, { id: '1', name: 'Polite', content: 'Be polite.' }, 7)
  gpt.cleanupDuplicatePrompts()
  // The clean-up drops the invalid items but, unlike reading the library, adds no built-in
  // prompts.
  expect(stored('prompts')).toEqual([{ id: '1', name: 'Polite', content: 'Be polite.' }])
})
