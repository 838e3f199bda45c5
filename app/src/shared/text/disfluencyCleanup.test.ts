/*
 * Fixes the exact output of three cleaners: the removal of the filler "um", the full transcript
 * cleanup and the collapsing of repeated phrases in one line. The tables mix texts that change
 * with texts that must come back untouched, since the same sounds can be words, units or parts of
 * addresses. `cleanupDisfluencies` runs the other two internally, so a change in either can also
 * break its table.
 */
import { describe, expect, it } from 'vitest'
import { cleanupDisfluencies, collapseRepeatedPhrasesInLine, removeFillerUm } from './disfluencyCleanup'

describe('removeFillerUm', () => {
  // With a comma on both sides the later one goes with the filler, so "ask, um, about" keeps one.
  // After the quoted "no" there is only a space before "um", so its comma stays and moves up to
  // the quote. An "Um." on its own line also takes the line breaks after it, because the result so
  // far ends in one; the "Um." after "Send it." takes spaces and tabs only, which keeps the break
  // before "Thanks". Acronyms are dropped before the search for German words, so "MIT" is not read
  // as "mit".
  it.each([
    ['en', 'So um I wanted to ask, um, about the budget.', 'So I wanted to ask, about the budget.'],
    ['en-US', 'Well um... maybe.', 'Well... maybe.'],
    ['ru', 'Ну, um, давай завтра.', 'Ну, давай завтра.'],
    ['fr', 'Um, ça marche.', 'Ça marche.'],
    ['en', 'Fine. Um, um, let us go.', 'Fine. Let us go.'],
    ['en', 'We need: um .env and um, .NET', 'We need: .env and, .NET'],
    ['en', 'He said "um, no" and then “Um, maybe” (um, twice).', 'He said "no" and then “Maybe” (twice).'],
    ['en', 'He said "no" um, twice.', 'He said "no", twice.'],
    ['en', 'um', ''],
    ['en', 'Um.', ''],
    ['en', 'Um. Send it today.', 'Send it today.'],
    ['en', 'Is it late? Um, um! send it. Um?', 'Is it late? Send it.'],
    ['en', 'Dear Ada,\n\nUm.\n\nSend it. Um.\nThanks', 'Dear Ada,\n\nSend it.\nThanks'],
    ['en', 'Um .env is missing, um.', '.env is missing.'],
    ['en', 'Ask UM about umbrella, ummah and um’s.', 'Ask UM about umbrella, ummah and um’s.'],
    ['en', 'Um-hmm, that works.', 'Um-hmm, that works.'],
    ['de', 'Um, um drei.', 'Um, um drei.'],
    ['pt_BR', 'Um, um dia.', 'Um, um dia.'],
    ['is', 'Við tölum um veðrið.', 'Við tölum um veðrið.'],
    ['en', 'See you, um, there. Wir treffen uns um drei.', 'See you, there. Wir treffen uns um drei.'],
    ['en', 'I was, um, at MIT.', 'I was, at MIT.'],
  ])('with %s: %j', (language, text, expected) => {
    expect(removeFillerUm(text, language)).toBe(expected)
  })

  // A pause is required here, so "Um, um then" loses its first "um" and the second is capitalised
  // as the new start. "das" and "ç" mark a whole text as one where "um" may be a word. "Quero um,
  // por favor." has no such sign; it is kept because the text is guessed to be foreign and the
  // "um" does not open a sentence.
  it.each([
    ['So um I wanted', 'So um I wanted'],
    ['so um, then', 'so, then'],
    ['Um… then we left', 'Then we left'],
    ['um-hum', 'um-hum'],
    ['Um, um, then', 'Then'],
    ['Um, um then', 'Um then'],
    ['Um, das ist gut', 'Um, das ist gut'],
    ['Um, ça marche', 'Um, ça marche'],
    ['I was at MIT, um, once', 'I was at MIT, once'],
    ['Quero um, por favor.', 'Quero um, por favor.'],
    ['Preciso de um, talvez dois.', 'Preciso de um, talvez dois.'],
  ])('removes "um" only before a pause when the language is unknown: %j', (text, expected) => {
    // "auto" has four letters and fails the check for a code of two or three, so it must give the
    // same result as no language.
    expect(removeFillerUm(text, 'auto')).toBe(expected)
    expect(removeFillerUm(text)).toBe(expected)
  })
})

// Capitals are handed on before the sounds are removed: "Äh, j" becomes "J" in "Kommst du? Äh,
// ja.", and the "Ja" then stays as the answer.
describe('cleanupDisfluencies', () => {
  // The search for capitals does not go back over its own result: in "Uh, uh, so" it swaps "Uh, u"
  // for "U", and the new "Uh" escapes the lower-case filler pattern. "so umm" keeps its last word
  // because `UMM` refuses a match at the very end of the text, while "so umm." still has a full
  // stop after it. Three dots shrink to one, with a space added if a word follows directly:
  // "Wait...and" gives "Wait. and". The credit pattern takes at most three words after the verb,
  // so "четыре" survives.
  it.each([
    // Hesitations
    ['Um, can you explain it one more time?', 'Can you explain it one more time?'],
    ['Well um... maybe.', 'Well. maybe.'],
    ['ээ мм', ''],
    ['эээ ну я думаю, мм, что uh это работает', 'ну я думаю, что это работает'],
    ['Э, другое дело', 'Другое дело'],
    ['я думаю, э это', 'я думаю, это'],
    ['это э другое', 'это э другое'],
    ['ну ХМ ладно', 'ну ладно'],
    ['Uh, uh, so', 'Uh, so'],
    ['that is hmm fine', 'that is fine'],
    ['that is Hmm or hm fine', 'that is Hmm or hm fine'],
    ['so umm', 'so umm'],
    ['so umm.', 'so.'],
    ['so UMM then', 'so then'],
    ['uh-huh, mm-hmm, uh-oh, anna@uh.edu', 'uh-huh, mm-hmm, uh-oh, anna@uh.edu'],
    ['Das ist eh klar, weil eh alle da sind', 'Das ist eh klar, weil eh alle da sind'],
    ['that is eh fine. Nice, eh?', 'that is fine. Nice, eh?'],
    ['We left, uh. Then we ate.', 'We left. Then we ate.'],
    ['also gut, wir machen das!', 'also gut, wir machen das!'],
    ['also, ähm, ja, wir gehen', 'wir gehen'],
    ['äh Jahre später', 'Jahre später'],
    ['Kommst du? Äh, ja.', 'Kommst du? Ja.'],

    // Stutters and doubled letters
    ['I-I think so', 'I think so'],
    ["I-I'm sure b-b-but late", "I'm sure but late"],
    ['a-a э-э m-m-m yes', 'yes'],
    ['A-a yes', 'A-a yes'],
    ['aa Aa yes', 'yes'],
    ['World War II, AA', 'World War II, AA'],
    ['ее дом, її дім, 谢谢, www, cc', 'ее дом, її дім, 谢谢, www, cc'],
    ['5 mm and 5mm, 3 мм, N/mm², hh:mm', '5 mm and 5mm, 3 мм, N/mm², hh:mm'],

    // Contractions
    ["I' ll go, I’ ll stay", "I'll go, I'll stay"],
    ["дом' s", "дом' s"],

    // Subtitle credits
    ['Спасибо. Субтитры создавал DimaTorzok', 'Спасибо'],
    ['Субтитры сделал один два три четыре', 'четыре'],

    // Punctuation
    ['вот список:.', 'вот список:'],
    ['here is the list: .', 'here is the list:'],
    ['Note:...', 'Note:'],
    ['really?! yes… at 10:30,', 'really? yes… at 10:30'],
    ['Open the .env file. Java, .NET, about .5', 'Open the .env file. Java, .NET, about .5'],
    ['Wait...and then, std::map', 'Wait. and then, std:map'],
    ['no, no, no, no!', 'no'],

    // Line breaks
    ['one two \n\n  эээ three four', 'one two\n\nthree four'],
    ['One two.\n\nэээ, three four', 'One two.\n\nthree four'],
    ['One two.\n\n...three four', 'One two.\n\nthree four'],
    ['One.\n\n.\n\nTwo', 'One.\n\nTwo'],
    ['one\n\n\n\ntwo', 'one\n\n\n\ntwo'],
  ])('%j', (text, expected) => {
    // No language is passed, so the words of the text decide: "das" protects the "eh" in the
    // German sentence, while "that is eh fine" loses it.
    expect(cleanupDisfluencies(text)).toBe(expected)
  })
})

// The count and the kind of phrase both matter: three "no" stay but four become one, while "thank
// you" said three times becomes one, four times two and nine times five. Spoken numbers and the
// spelled "B A N A N A" stay, yet "I I I I" shrinks to "I".
it.each([
  ['no no no', 'no no no'],
  ['no no no no', 'no'],
  ['thank you thank you thank you', 'thank you'],
  ['thank you thank you thank you thank you', 'thank you thank you'],
  [Array(9).fill('thank you').join(' '), Array(5).fill('thank you').join(' ')],
  ['a b c d e f g h i a b c d e f g h i', 'a b c d e f g h i a b c d e f g h i'],
  ['Thank you. Thank you.', 'Thank you.'],
  ['We need the report. The report is late.', 'We need the report. The report is late.'],
  ['I like dogs. Cats like dogs. Cats are fine.', 'I like dogs. Cats like dogs. Cats are fine.'],
  ['06 12 34 12 34', '06 12 34 12 34'],
  ['four one five five five five zero one nine nine.', undefined],
  ['seis doce treinta y cuatro treinta y cuatro cincuenta', undefined],
  ['пятьдесят пять тридцать пять тридцать пять', undefined],
  ['trentacinque due trentacinque due, fünfundfünfzig drei fünfundfünfzig drei', undefined],
  ['five five five five, ten dot ten dot ten dot ten, otte to otte to', undefined],
  ['We went to to to to the station', 'We went to the station'],
  ['Move on to on to the next topic', 'Move on to the next topic'],
  ['Ich bin bin bin bin müde', 'Ich bin müde'],
  ['Il a un un un un problème', 'Il a un problème'],
  ['Vi spiser og og og og går hjem', 'Vi spiser og går hjem'],
  ['Il numero è zero sei sei sei sei due', undefined],
  ['version one point one point one now', undefined],
  ['B A N A N A', undefined],
  ['I I I I think, the five people the five people came', 'I think, the five people came'],
  ['I think, I think we went to the to the station', 'I think, we went to the station'],
  ['If it works, it works.', 'If it works, it works.'],
  ['What is done is done and we move on', 'What is done is done and we move on'],
  ['It got better and better and then from time to time to the sea', undefined],
  ['one\ttwo\u00a0?', 'one two ?'],
  [' one\t', ' one\t'],
])('collapses only accidental repetitions in %j', (line, expected = line) => {
  // A row with `undefined` as its second value falls back to `expected = line`, so it asserts that
  // the line comes back unchanged.
  expect(collapseRepeatedPhrasesInLine(line)).toBe(expected)
})
