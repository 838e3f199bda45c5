/*
 * Checks the whole finishing of an on-device dictation, from filler removal to question marks, the
 * closing full stop and capitals. A missing or blank text must give an empty string.
 */
import { expect, it } from 'vitest'
import { cleanupLocalTranscript } from './localTranscriptCleanup'

it.each<[string | undefined, string | undefined, string]>([
  [undefined, undefined, ''],
  [undefined, ' \n ', ''],
  [undefined, 'ээ мм', ''],
  [undefined, 'эээ ну я думаю, мм, что uh это работает', 'Ну я думаю, что это работает.'],
  ['en', 'so um, ', 'So.'],
  ['ru', 'вот список:.', 'Вот список:'],
  ['en', 'here is the list: .', 'Here is the list:'],
  [undefined, 'also gut, wir machen das!', 'Also gut, wir machen das!'],
  ['en', 'is it ready?  we wait\u00a0 here', 'Is it ready? we wait here.'],
  ['auto', 'Um can you tell me that again', 'Can you tell me that again?'],
  ['auto', 'Quero um, por favor.', 'Quero um, por favor.'],
  [undefined, 'Um this is the first version', 'This is the first version.'],
  ['en', 'We are done. \n\n uh the next thing is lunch', 'We are done.\n\nThe next thing is lunch.'],
  ['en', 'write to\n\nanna@example.org today', 'Write to\n\nanna@example.org today.'],
  ['en', 'anna@example.org.', 'anna@example.org.'],
  ['en', 'first line\nsecond line', 'First line\nsecond line.'],
  ['en', 'You mean the U.S.?', 'You mean the U.S.?'],
  ['en', 'Bring fruit, e.g., apples, pears, etc., and water.', 'Bring fruit, e.g., apples, pears, etc., and water.'],
  ['en', 'Martin Luther King Jr., who spoke', 'Martin Luther King Jr., who spoke.'],
  ['de', 'Am 3., 4. und 5. Mai.', 'Am 3., 4. und 5. Mai.'],
  ['de', 'Es kostet ca. äh, fünf Euro.', 'Es kostet ca. fünf Euro.'],
  ['en', 'It starts at 5 p.m.. Come early.,', 'It starts at 5 p.m. Come early.'],
  ['tr', 'istanbul güzel', 'Istanbul güzel.'],
  ['es', 'dónde está la estación', '¿dónde está la estación?'],
  ['fr', 'est-ce que tu viens', 'Est-ce que tu viens\u00a0?'],
  ['zh', '今天很好', '今天很好.'],
  ['en', 'that is ½', 'That is ½.'],
  ['en', 'see the cafe\u0301', 'See the cafe\u0301'],
])('finishes a text with the language %s: %j', (language, text, expected) => {
  // With "auto" or no language, the guess steers filler removal alone; `punctuateQuestions` is not
  // given it.
  expect(cleanupLocalTranscript(text, { language })).toBe(expected)
})
