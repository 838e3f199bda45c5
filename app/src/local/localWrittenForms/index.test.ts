import { expect, test } from 'vitest'
import { applyLocalWrittenForms } from '.'

test.each([
  ['a-b-c and Д-О-М', 'abc and ДОМ'],
  ['A B\u00a0C\tD.', 'ABCD.'],
  ['A B C Dog', 'ABC Dog'],
  ['AB C D E', 'AB CDE'],
  ['A B C\nD E F', 'ABC\nDEF'],

  ['1, 2,  3\t4', '1234'],
  ['0123 4 5 6 7', '0123 4567'],
  ['012, 3, 4', '012 34'],
  ['0 1 2 3', '0 123'],
  ['12 3 4 5 6', '12 3456'],
  ['1 2 3 4 5,6', '1234 5,6'],
  ['1 2 3 4\n\n5 6 7 8 km', '1234\n\n5678 km'],

  ['ПЛЮС 7 912 3456789', '+7 912 3456789'],
  ['plus 1, 2, 3, 4, 5, 6, 7', '+1234567'],

  ['Write to ANNA AT Example DOT COM. Thanks.', 'Write to anna@example.com. Thanks.'],
  ['Hello. Anna at example dot com', 'Hello. anna@example.com'],
  ['anna . berg at example. com', 'anna.berg@example.com'],
  ['an Anna Unterstrich Berg ät my Bindestrich firm Punkt at', 'an anna_berg@my-firm.at'],
  ['jean tiret bas paul arobase pays tiret bas point fr', 'jean_paul@pays-bas.fr'],
  ['jean tiret bas point paul arobase example point fr', 'jean-bas.paul@example.fr'],
  ['Иван нижнее подчёркивание П собака mail точка ru', 'иван_п@mail.ru'],
  ['ole snabel  a mail dot example dot co dot uk dot', 'ole@mail.example.co.uk dot'],
  ['anna at example dot com. it works', 'anna@example.com. it works'],
  ['A B C at example dot org or x-y-z at example dot net', 'abc@example.org or xyz@example.net'],
])('writes "%s" as "%s"', (spoken, written) => {
  expect(applyLocalWrittenForms(spoken)).toBe(written)
})

test.each([
  ...['', 'A-B', 'x-ray', 'a-b-c-de', 'A-B-C1', 'a b c', 'A  B  C'],
  ...['3 4 5', '0 1', '12, 3, 4, 5 und 6', '3. 4. 2025', '09:30 1 2', '1,2,3,4', '1 2 3 4:00', '1 2 3 4km'],
  ...['2 plus 3', 'plus 123456', 'surplus 1234567', 'plus 1\u00a0000\u00a0000'],
  'Look at this. It works.',
  'look at this. it works',
  'I think at this point it makes sense.',
  'everyone should at some point be able to vote',
  'so at that point it was too late',
  'jeg tror at bl.a. de som bor der kommer',
  'jeg tror at dette punkt de fleste kender',
  'we worked at the dot com company',
  'she bought it at example dot com',
  'Find us at example dot com or sign up at example dot org.',
  'He works at Booking.com and she at Amazon.de.',
  'I I I I think so.',
  'We meet at 5. No problem.',
  'I am at home dot. Ok.',
  'anna at example dot community',
  'anna at müller dot de',
  'anna at\nexample dot com',
  '@anna at example dot com',
])('leaves "%s" alone', (text) => {
  expect(applyLocalWrittenForms(text)).toBe(text)
})
