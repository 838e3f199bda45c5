/*
 * Runs raw transcripts through handleNewTranscript and compares the text that would be pasted.
 * Vocabulary and commands are saved through the settings functions first, because the steps read
 * them during the call. Manual replacements run before glossary terms, then come voice commands
 * with contractions, and the final period last, so one expected text can depend on several steps.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { openTestPage } from '../../testing/testPages'
import { saveCustomCommands, saveVoiceCommandPeriodRemoval } from './settings/commandsSettings'
import { saveCustomGlossary, saveSmartGlossary } from './settings/glossarySettings'
import { type FinalTextOptions, handleNewTranscript } from './textProcessor'

beforeEach(() => void openTestPage())
afterEach(() => void vi.unstubAllGlobals())

const casual: FinalTextOptions = { styleMode: 'casual' }

// A row with undefined as its expected text must come back unchanged. Casual style drops one last
// period, even before a closing bracket: (Yes.) becomes (Yes), while "no." keeps its period
// because more words follow.
it.each<[text: string, expected: string | undefined, options?: FinalTextOptions]>([
  ['', ''],
  ['', '', casual],
  ['  I AM here\n', "I'm here"],
  ['You are right, and you are early.', "You're right, and you're early."],
  ['Yes, I am. I know what you are.', 'Yes, I am. I know what you are.'],
  ['Tell me where I am now, and how you are doing.', 'Tell me where I am now, and how you are doing.'],
  ['As I am told, she is older than you are now.', 'As I am told, she is older than you are now.'],
  ['I am and you are but I am not.', "I am and you are but I'm not."],
  ['It was I am sure a show you are organising.', "It was I'm sure a show you're organising."],
  ['Why? I am here.', "Why? I'm here."],
  ['Hi am I? Siam i  am here', 'Hi am I? Siam i  am here'],
  ['I am writing to you because you are late.', undefined, { styleMode: 'formal' }],
  ['See you.', 'See you', casual],
  ['See you! Bye?', 'See you! Bye?', casual],
  ['He said "no." (Yes.)', 'He said "no." (Yes)', casual],
  ['«Да.»', '«Да.»', casual],
  ['Well...', 'Well...', casual],
  ['.', '', casual],
  [')]', ')]', casual],
])('finishes %j as %j', async (text, expected = text, options) => {
  expect(await handleNewTranscript(text, options)).toBe(expected)
})

it('applies replacements literally and in sequence, numeric keys first', async () => {
  // Object.entries lists integer-like keys first, so 2 becomes "two" before "two cows" is looked
  // for and turned into "herd". Cat passes through "dog" to "cow". Entries with an empty side are
  // skipped, which keeps "gone".
  saveCustomGlossary({
    btw: 'by the way',
    cat: 'dog',
    dog: 'cow',
    '(x)': '$& $$1',
    'two cows': 'herd',
    2: 'two',
    constructor: 'builder',
    ſ: 'z',
    '': 'nothing',
    gone: '',
  })
  expect(await handleNewTranscript('BTW the Cat is gone, 2 cows (X) constructor so')).toBe(
    'by the way the cow is gone, herd $& $$1 builder so',
  )
})

it('uses the given terms, the stored terms or none, depending on the options', async () => {
  saveSmartGlossary(['GitHub'])
  saveCustomGlossary({ hup: 'hub' })
  expect(await handleNewTranscript('on git hup')).toBe('on GitHub')
  expect(await handleNewTranscript('on git hup', { applyGlossary: false })).toBe('on git hub')
  // An empty list is not null, so it replaces the stored terms instead of falling back to them.
  expect(await handleNewTranscript('on git hup', { smartGlossary: [] })).toBe('on git hub')
  expect(await handleNewTranscript('on git hup', { smartGlossary: ['Git Hub'] })).toBe('on Git Hub')
})

it('drops the final period after a voice command unless period removal is off', async () => {
  saveCustomCommands({
    'my site': 'example.org',
    'shopping list': 'Buy:',
    'i am done': 'I am the owner.\nYou are welcome.\n',
  })
  expect(await handleNewTranscript('I am sure, I am done')).toBe("I'm sure, I am the owner.\nYou are welcome.\n")
  expect(await handleNewTranscript('See my site today.')).toBe('See example.org today')
  expect(await handleNewTranscript('See my site..', casual)).toBe('See example.org.')
  expect(await handleNewTranscript('See my cite.')).toBe('See my cite.')
  saveVoiceCommandPeriodRemoval(false)
  expect(await handleNewTranscript('See my site.')).toBe('See example.org.')
  // The period after a colon goes even with period removal off, because that step ignores the
  // setting.
  expect(await handleNewTranscript('Shopping list.')).toBe('Buy:')
})
