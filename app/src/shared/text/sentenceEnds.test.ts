/*
 * Checks the decision about one marked dot at a time, first where the sentence goes on and then
 * where it ends, with examples in many languages mixed because the function is not told the
 * language.
 */
import { expect, test } from 'vitest'
import { dotContinuesSentence } from './sentenceEnds'

/** The marked dot is written "¦". */
const continues = (marked: string) => dotContinuesSentence(marked.replace('¦', '.'), marked.indexOf('¦'))

test.each([
  'I asked Mr¦ Smith',
  'at 5 p.m¦ tomorrow',
  'No¦ 5 Baker Street',
  'since Dec¦ 24',
  '(or Acme Inc¦) is late',
  'George W¦ Bush',
  'Dr¦ med. Huber',
  'Ca¦ 20 Leute',
  'z¦ B. Äpfel',
  'z. B¦ Äpfel',
  'am 1¦ und 2. Mai',
  'am 1. und 2¦ Mai',
  'Montag, 3¦ Mai',
  'der 2¦ Weltkrieg',
  "j'ai vu M¦ Dupont",
  'al Sr¦ García',
  'il Sig¦ Rossi',
  'por ex¦ amanhã',
  'aan dhr¦ Jansen',
  'kl¦ 15',
  't.ex¦ Anna',
  'np¦ Kraków',
  'např¦ Praha',
  'esim¦ Helsinki',
  'и т¦ д. и т. п.',
  'ул¦ Ленина',
])('the sentence goes on in "%s"', (text) => {
  expect(continues(text)).toBe(true)
})

// Several examples mirror the list above: "p.m" before "Tomorrow" differs only in the capital.
// "Ask Dr" ends because nothing follows the dot.
test.each([
  'We are done¦ Then we left',
  'at 5 p.m¦ Tomorrow',
  'milk, eggs, etc¦ Then',
  'She said no¦ Then',
  'Never mind¦ We can wait',
  'I am 25¦ Can I join',
  'So do I¦ We all do',
  'Lo que es¦ Y ya',
  'Vil du være med¦ Vi går',
  'Я ем рис¦ Потом чай',
  'Ask Dr¦',
])('the sentence ends in "%s"', (text) => {
  expect(continues(text)).toBe(false)
})
