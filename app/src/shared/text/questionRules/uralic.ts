/*
 * Defines the question patterns of Hungarian, Finnish and Estonian. The first two mark a question
 * with a suffix on the verb, which needs a hand-written pattern; the third puts a separate word
 * first, so a list is enough. Only Hungarian has `ask` phrases, and so only it needs `answers` to
 * cancel them.
 */
import { answers, end, leaders, orNot, type QuestionRules, reply, start } from './patterns'

/**
 * "Nem" is a leader, an answer and a tag, so "köszönöm, nem" must be listed as a statement. "Lehet
 * hogy" and "van egy" likewise narrow the `ask` words "lehet" and "van".
 */
export const hungarian: QuestionRules = {
  leaders: leaders(`
    és|de|szóval|hát|oké|ok|figyelj|figyeljen|mondd|mondja|kérlek|kérem|bocs|bocsánat|szia|jó|igen|nem`),
  strong: [
    // The suffix "-e" on the first or second word: "Tudod-e", "Meg tudod-e".
    /^(?:\p{L}+\s+)?\p{L}+-e(?!\p{L})/iu,
    end('ugye|nem|igaz|jó|oké|ok|rendben'),
    orNot('vagy nem', 'hogy|tudom|akár'),
  ],
  wh: start(`
    ki|kik|kit|kinek|mit|mik|minek|hol|hova|hová|honnan|mikor|miért|hogyan|hány|hányan|mennyi|melyik|milyen|
    mekkora|meddig`),
  ask: start(`
    tudnál|tudnád|tudnátok|tudná|tudod|tudja|tudjátok|lehet|meg tudod|meg tudná|el tudod|el tudná|van|vannak|
    szeretnél|szeretnéd|akarsz|akarod|jössz|jönnek`),
  answers: answers('igen|nem'),
  // "Ki" is also "out".
  statements: [
    reply('köszönöm|köszi|rendben|szuper|értem|persze|természetesen|remek|pontosan'),
    start('ki kell|ki tudom|ki fogom|ki szeretném|lehet hogy|van egy|milyen jó|milyen szép|köszönöm, nem'),
  ],
}

/**
 * "Tuletko" matches as "Tule", "t", "ko". "Viikko" fails because "k" is not an accepted letter
 * before the suffix, while "jatko" would pass and is stopped by the lookbehind. Forms in "-nko",
 * such as "voinko", are outside the general ending and are listed whole.
 */
export const finnish: QuestionRules = {
  leaders: leaders('ja|mutta|no|okei|ok|kuule|kuulkaa|sano|sanokaa|kiitos|anteeksi|hei|moi|joo|kyllä|ei'),
  strong: [
    // The suffix "-ko" on the first or second word, excluding nouns with the same ending: "viikko", "jatko".
    /^(?:\p{L}+\s+)?(?:onkos?|enkö|voinko|saanko|olenko|käykö|eikös|oletkos|\p{L}+(?:[ti]|tte|mme|aa|ee|ii|oo|uu|yy|ää|öö)k[oö](?<!jatko|katko|meksiko))(?!\p{L})/iu,
    end('eikö|vai|eikös|okei|ok', 'vai mitä'),
    orNot('vai ei', 'tiedä|väliä|riippumatta'),
  ],
  wh: start(`
    kuka|ketkä|kenet|kenen|kenelle|mikä|mitkä|mitä|missä|mistä|mihin|milloin|miksi|miten|kuinka|montako|
    paljonko|kumpi|millainen|minkä`),
  statements: [
    reply('selvä|hienoa|hyvä|tietenkin|ymmärrän|aivan|loistavaa'),
    // "Katsotaan onko tilaa".
    start('katsotaan|kerro|tarkista|kysy|selvitä|mietin'),
    start('mikä ihana|kuinka ihanaa|mitä enemmän|miten vain|milloin vain|kuka tietää|minkä tahansa'),
  ],
}

/**
 * "Tea" in `orNot` cancels the cue in "Ma ei tea, kas ta tuleb või mitte". "Eks" needs a comma
 * before it, "eks ole" does not.
 */
export const estonian: QuestionRules = {
  leaders: leaders('ja|aga|nii|okei|ok|kuule|kuulge|ütle|öelge|palun|vabandust|vabandage|tere|jah|ei'),
  strong: [start('kas|kas sa|kas te|ega'), end('eks|okei|ok', 'eks ole'), orNot('või mitte', 'tea|sõltumata')],
  wh: start(`
    kes|keda|kellele|mis|mida|millega|kus|kuhu|kust|millal|miks|kuidas|kui palju|mitu|milline|missugune|kumb`),
  statements: [
    reply('aitäh|tänan|selge|suurepärane|muidugi|arusaadav|täpselt'),
    start('kes teab|kus iganes|kuidas soovid|mida varem|mida rohkem|mis puutub'),
  ],
}
