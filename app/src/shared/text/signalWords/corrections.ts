/*
 * Holds, for each language, the words with which a speaker takes back what was just said. The
 * table is plain data, and the field a word sits in tells how much punctuation it needs around it:
 * none for a phrase, some for a marker, and both sides for a bare "no". Code that reads the table
 * has to apply these conditions itself.
 */
import type { WordList } from '../wordList'

/**
 * Each row of `CORRECTION_WORDS` fills in `markers`, while the other fields may be absent and must
 * be checked before they go to `alternatives`, which needs a string. `interjections` is useful
 * only next to `negations`, as in `en`, `de` and `ru`.
 */
interface CorrectionWords {
  /** Words for "no", which count when set off by punctuation on both sides: "Monday, no, Tuesday". */
  negations?: WordList
  /** Interjections that may precede such a "no". */
  interjections?: WordList
  /** Phrases that signal a correction anywhere in the text. */
  phrases?: WordList
  /** Words that signal a correction only when set off by punctuation. */
  markers?: WordList
}

/**
 * The keys are language codes, so `no` is the Norwegian row and not the English word. The `string`
 * key type hides gaps: `guessTextLanguage` can return `ja`, which has no row here and gives
 * undefined. Entries are lower case, so finding "Scratch that" takes a case-insensitive pattern.
 * Punctuation belongs to its entry: `correction,` does not match without the comma.
 */
export const CORRECTION_WORDS: Record<string, CorrectionWords> = {
  en: {
    negations: 'no',
    interjections: 'oh',
    phrases: 'scratch that|no wait|no, wait|or rather|correction,',
    markers: 'i mean|actually|sorry|rather|make that|wait',
  },
  de: {
    negations: 'nein',
    interjections: 'ach',
    phrases: 'nein, warte|nein warte|besser gesagt|oder besser',
    markers: 'ich meine|moment|quatsch|korrektur|beziehungsweise|eher',
  },
  fr: {
    negations: 'non',
    phrases: 'ou plutôt',
    markers: 'pardon|je veux dire|enfin|plutôt',
  },
  es: {
    phrases: 'mejor dicho',
    markers: 'perdón|digo|quiero decir|más bien',
  },
  it: {
    phrases: 'o meglio',
    markers: 'anzi|volevo dire|cioè|scusa',
  },
  pt: {
    negations: 'não',
    phrases: 'ou melhor',
    markers: 'quer dizer|aliás|desculpa',
  },
  ca: {
    markers: 'vull dir|millor dit|perdó',
  },
  nl: {
    negations: 'nee',
    phrases: 'of liever',
    markers: 'ik bedoel',
  },
  da: {
    markers: 'jeg mener|eller rettere|undskyld',
  },
  no: {
    negations: 'nei',
    markers: 'eller snarere|unnskyld',
  },
  sv: {
    negations: 'nej',
    markers: 'jag menar|eller snarare|förlåt',
  },
  ru: {
    negations: 'нет',
    interjections: 'ой|ах',
    phrases: 'нет, лучше|нет лучше|ой, нет|ой нет|нет, подожди|нет подожди|нет, стоп|вернее сказать|точнее говоря',
    markers: 'точнее|вернее|то есть|в смысле|подожди|стоп|извини|прости|я имею в виду',
  },
  uk: {
    negations: 'ні',
    markers: 'точніше|вірніше|тобто|вибач|я маю на увазі',
  },
  bg: {
    negations: 'не',
    markers: 'по-точно|тоест|искам да кажа|извинявай',
  },
  sr: {
    markers: 'заправо|односно|мислим',
  },
  hr: {
    markers: 'zapravo|to jest|odnosno|mislim',
  },
  sl: {
    markers: 'pravzaprav|oziroma',
  },
  pl: {
    negations: 'nie',
    markers: 'to znaczy|a raczej|przepraszam',
  },
  cs: {
    negations: 'ne',
    markers: 'vlastně|nebo spíš|chci říct',
  },
  sk: {
    markers: 'pardón|vlastne|alebo skôr|chcem povedať',
  },
  ro: {
    negations: 'nu',
    phrases: 'mai bine zis',
    markers: 'de fapt|vreau să zic|scuze',
  },
  hu: {
    negations: 'nem',
    markers: 'illetve|vagyis|pontosabban|mármint|bocsánat',
  },
  fi: {
    negations: 'ei|eikun',
    markers: 'tai siis|tarkoitan|anteeksi',
  },
  et: {
    markers: 'õigemini|tähendab|vabandust',
  },
  lv: {
    negations: 'nē',
    markers: 'pareizāk|tas ir|atvainojos',
  },
  lt: {
    markers: 'tiksliau|tai yra|atsiprašau',
  },
  tr: {
    negations: 'hayır',
    markers: 'pardon|daha doğrusu|yani',
  },
  el: {
    negations: 'όχι',
    markers: 'εννοώ|μάλλον|συγγνώμη',
  },
}
