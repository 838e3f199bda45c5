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

test.each([
  'I read the news at bbc dot com.',
  'I read the news at bbc.com.',
  'She read the story at dailymail dot co dot uk.',
  'Prices at amazon dot com are lower.',
  'You can download version 2.0 at example dot com.',
  'We start the check-in at example dot com.',
  'Take the five min walk at example dot com.',
  'Look at example dot com.',
  'Tickets at example dot com or example dot org.',
  'Log in at gmail dot com.',
  'Contact us at example dot com.',
  'Use the contact form at example dot com.',
  'I got an email from someone at amazon dot com.',
  'I got an email about the deals at amazon dot com.',
  'Please email me when the price drops at amazon dot com.',
  'I wrote an article at medium dot com.',
  'I changed my password at gmail dot com.',
  'Send somebody to look at example dot com.',
  'The address is wrong at example dot com.',
  'We have good deals, hotels at booking dot com, flights at kayak dot com.',
  'Our sales at one point net of tax were higher.',
  'Jeg tror at dr punktum dk er nede.',
  'Hun sagde at vg.no hadde nyheten først.',
  'Han sendte en mail om at example punktum dk er lukket.',
  'Jeg har hørt at netflix prik com bliver dyrere.',
])('leaves the website in "%s" alone', (text) => {
  expect(applyLocalWrittenForms(text)).toBe(text)
})

test.each([
  ['Anna at example dot com.', 'anna@example.com.'],
  ['Anna Berg\nanna at example dot com\nLeeds', 'Anna Berg\nanna@example.com\nLeeds'],
  ['Ask Tim, tim at example dot com.', 'Ask Tim, tim@example.com.'],
  ['My email address is anna at example dot com.', 'My email address is anna@example.com.'],
  ['My address is bob at example.org and I live here.', 'My address is bob@example.org and I live here.'],
  ['You can email me at anna at example dot com.', 'You can email me at anna@example.com.'],
  ['Send the invoice to billing at example dot com, please.', 'Send the invoice to billing@example.com, please.'],
  ['Write to anna at example dot com or bob at example dot com.', 'Write to anna@example.com or bob@example.com.'],
  ['Contact support at example dot com about it.', 'Contact support@example.com about it.'],
  ['Get in touch with lisa at example dot com.', 'Get in touch with lisa@example.com.'],
  ['Drop me a line at peter at example dot com.', 'Drop me a line at peter@example.com.'],
  ['Add tom at gmail dot com to the list.', 'Add tom@gmail.com to the list.'],
  ['It is anna underscore berg at example dot com today.', 'It is anna_berg@example.com today.'],
  ['I know john.smith at example.com well.', 'I know john.smith@example.com well.'],
  ['Lade Anna at example Punkt de ein.', 'Lade anna@example.de ein.'],
  ['Schick die Rechnung an info at example.de weiter.', 'Schick die Rechnung an info@example.de weiter.'],
  ['Stuur het naar info at example.nl toe.', 'Stuur het naar info@example.nl toe.'],
  ['Skriv til ola at example punktum no i dag.', 'Skriv til ola@example.no i dag.'],
  ['Min mail er anna at example.dk nu.', 'Min mail er anna@example.dk nu.'],
  ['Minu e-post on anna at example.ee nüüd.', 'Minu e-post on anna@example.ee nüüd.'],
  ['Moj e-mail je ana at example.hr sada.', 'Moj e-mail je ana@example.hr sada.'],
  ['Invite jean arobase example point fr ici.', 'Invite jean@example.fr ici.'],
  ['Tu peux écrire à jean at laposte point net demain.', 'Tu peux écrire à jean@laposte.net demain.'],
  ['Zaproś anna małpa example.pl dzisiaj.', 'Zaproś anna@example.pl dzisiaj.'],
])('writes the address in "%s"', (spoken, written) => {
  expect(applyLocalWrittenForms(spoken)).toBe(written)
})
