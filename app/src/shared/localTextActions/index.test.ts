/*
 * Covers the way of an Ask request from routing to the finished answer. The first group routes an
 * input, builds the model's messages from the route and compares them, along with the limits and
 * the grammar. The second group skips the model: it passes a made-up output to
 * `finishActionResult` with a route and a selection, and checks the cleaned text and its validity.
 * No state is shared between the tests.
 */
import { describe, expect, test } from 'vitest'
import { buildActionRequest, buildLocalChatRequest, finishActionResult, type LocalActionInput, routeAction } from '.'

const preset = (input: LocalActionInput, selection = 'some text') => buildActionRequest(routeAction(input), selection)
const contents = ({ messages }: { messages: { content: string }[] }) => messages.map(({ content }) => content)

describe('requests', () => {
  // Without a button the words are not searched for a preset: "translate" and "German" leave the
  // action at "chat" and the target language at null. The command is only trimmed.
  test('free text is a chat even when it names a preset', () => {
    expect(routeAction({ command: ' translate this email into German ' })).toEqual({
      action: 'chat',
      command: 'translate this email into German',
      speechLanguage: 'auto',
      targetLanguage: null,
    })
  })

  // "constructor" is a property that plain objects inherit, so a bare lookup by button name could
  // find it. The input with only a command routes to a chat without error, so there it is the
  // preset builder that refuses. The two length cases are one character over their limits of 1,000
  // and 6,000.
  test.each<[LocalActionInput, string, string]>([
    [{ button: 'erase' }, 'text', 'Unknown action'],
    [{ button: 'chat' }, 'text', 'Unknown action'],
    [{ button: 'constructor' }, 'text', 'Unknown action'],
    [{ command: 'hello' }, 'text', 'Unknown action'],
    [{ button: 'custom', command: 'a'.repeat(1001) }, 'text', 'command-too-long'],
    [{ button: 'translate', targetLanguage: 'el' }, 'text', 'unsupported-language'],
    [{ button: 'translate' }, 'text', 'choose-language'],
    [{ button: 'fix' }, ' \n', 'no-selection'],
    [{ button: 'fix' }, 'a'.repeat(6001), 'selection-too-long'],
  ])('refusal %#', (input, selection, code) => {
    expect(() => preset(input, selection)).toThrow(new Error(code))
  })

  test('a chat carries the last five exchanges and each selection once', () => {
    // Of eight turns, Q4 to Q8 remain. Turn 8 has the same selection as the new question, so "new"
    // appears only in the last message, while "old" stays with turn 5.
    const turns = [1, 2, 3, 4, 5, 6, 7, 8].map((n) => ({
      question: `Q${n}`,
      answer: `A${n}`,
      selection: { 5: 'old', 8: 'new' }[n],
    }))
    const request = buildLocalChatRequest('Why?', 'new', turns)
    // The slice drops the system message.
    expect(contents(request).slice(1)).toEqual([
      ...['Q4', 'A4', 'Q5\n\nSelected text (reference):\nold', 'A5', 'Q6', 'A6', 'Q7', 'A7', 'Q8', 'A8'],
      'Why?\n\nSelected text (reference):\nnew',
    ])
    expect(request).toMatchObject({ maxTokens: 768, trimHistory: true })
  })

  test('an earlier preset without a question is described by its route', () => {
    const route = routeAction({ button: 'translate', targetLanguage: 'de' })
    const request = buildLocalChatRequest('Shorter', '', [{ question: '', answer: 'Hallo', route }])
    // The selection is empty, so no reference block follows the description.
    expect(contents(request)[1]).toBe('Translate the selected text into German')
  })

  test('an e-mail is written in the target language, with the example only for English', () => {
    // The target language wins over the spoken one, and the selection is trimmed.
    const german = preset({ button: 'email', speechLanguage: 'ru', targetLanguage: 'de', command: 'be polite' }, ' hi ')
    expect(contents(german)).toEqual([
      expect.stringContaining('written in German.'),
      'Instruction: be polite\n\nText:\nhi',
    ])
    expect(german).toEqual({ messages: german.messages, maxTokens: 300, temperature: 0 })
    // Four messages are the system message, the two of the example and the request. With German as
    // the target the example is gone, although the speech is English.
    expect(preset({ button: 'email', speechLanguage: 'en' }).messages).toHaveLength(4)
    expect(preset({ button: 'email', speechLanguage: 'en', targetLanguage: 'de' }).messages).toHaveLength(2)
  })

  test.each([
    ['auto', 'the original language of the text'],
    ['no', 'Norwegian'],
    ['["ru"]', '["ru"]'],
  ])('a correction of speech in %s stays in that language', (speechLanguage, name) => {
    // The German target must have no effect on a correction. A value that is no language code,
    // such as '["ru"]', appears in the prompt as it is.
    const [system] = contents(preset({ button: 'fix', speechLanguage, targetLanguage: 'de' }))
    expect(system).toContain(`You correct dictated text in ${name}.`)
  })

  test('only a list is bound by a grammar', () => {
    // The first \n is a real line break between the two rules; the raw part keeps its backslashes,
    // which the grammar reads itself.
    expect(preset({ button: 'list' }).grammar).toBe(`root ::= item+\n${String.raw`item ::= "- " [^\n]+ "\n"`}`)
    expect(preset({ button: 'custom' }).grammar).toBeUndefined()
  })
})

describe('answers', () => {
  const finish = (button: string, output: string, selection = 'hi', command = '') =>
    finishActionResult(routeAction({ button, command }), selection, output)

  // The source has 100 characters, so a correction or an e-mail needs at least 0.3 × 100 = 30. A
  // translation may be shorter, but a blank answer fails for every action.
  test.each([
    ['fix', 'a'.repeat(29), false],
    ['fix', 'a'.repeat(30), true],
    ['email', 'Hi.', false],
    ['translate', 'Ja', true],
    ['custom', ' \n', false],
  ])('%s answering "%s" to 100 characters is valid: %s', (button, output, valid) => {
    expect(finish(button, output, 'a'.repeat(100))).toMatchObject({ valid, error: valid ? null : 'model-failed' })
  })

  test('list items lose their periods', () => {
    // Only periods at the end of a line go, so "1.5" keeps its point.
    expect(finish('list', '- Milk.\n - 1.5 kg bread。\n').text).toBe('- Milk\n- 1.5 kg bread')
  })

  // Mixes line endings, label spellings and letter case, all of which the label matching has to
  // tolerate.
  const scaffold = 'Greeting line:\r\nHi Sam,\n\nBody :\n\nSee you at nine.\n\nclosing:\nThanks\n[Sender Name]'

  test('an e-mail loses a leaked template', () => {
    expect(finish('email', scaffold).text).toBe('Hi Sam,\n\nSee you at nine.\n\nThanks')
    // A command that mentions a sender name makes the placeholder wanted, so it stays while the
    // labels still go.
    expect(finish('email', scaffold, 'hi', 'leave a sender name placeholder').text).toMatch(/\[Sender Name\]$/)
  })

  // Labels are removed only from an e-mail that has all three in order and whose selection lacks
  // them.
  test.each([
    ['the user selected that template', 'email', scaffold, scaffold],
    ['the action is another one', 'fix', scaffold, 'hi'],
    ['the template is partial', 'email', 'Body:\nSee you at nine.', 'hi'],
  ])('labels stay when %s', (_, button, output, selection) => {
    expect(finish(button, output, selection).text).toMatch(/Body ?:/)
  })
})
