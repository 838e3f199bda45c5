/*
 * Lists filler words by language for the cleanup gate, which builds case-insensitive patterns from
 * them. The keys matter as much as the words: the gate derives from them the languages in which a
 * dictation may skip the text model. Adding an entry therefore also allows skipping for that
 * language.
 */
import type { WordList } from '../shared/text/wordList'

export interface Fillers {
  /** Fillers wherever they stand. */
  anywhere?: WordList
  /** Ordinary words that are fillers only when pauses set them off. */
  paused: WordList
}

/** The entries are regular expression fragments. Hesitation sounds that the deterministic cleanup removes are not listed. */
export const LANGUAGE_FILLERS: Readonly<Record<string, Fillers>> = {
  en: { paused: 'like|you know|basically|well|so' },
  de: { anywhere: 'halt eben|sozusagen|quasi|äh+m?', paused: 'also|halt|na ja|naja|weißt du' },
  fr: { anywhere: 'euh+|heu+|ben', paused: 'genre|du coup|bah|enfin bref|tu vois|voilà|quoi|en fait|alors' },
  es: { anywhere: 'este\\.{3}|o sea|em+', paused: 'pues|bueno|en plan|sabes|vale|entonces|tipo' },
  it: { anywhere: 'ehm+|cioè', paused: 'tipo|allora|insomma|diciamo|boh|beh|ecco|praticamente' },
  pt: { anywhere: 'hã+|éé+|tipo assim', paused: 'tipo|né|então|pronto|sabes|sabe|quer dizer|bem|pá' },
  nl: { anywhere: 'ehm+|zeg maar', paused: 'nou|dus|weet je|gewoon|eigenlijk|zeg|toch' },
  sv: { anywhere: 'öh+m?|liksom|typ', paused: 'alltså|ju|asså|så att säga|du vet|ba' },
  no: { anywhere: 'øh+m?|liksom', paused: 'altså|på en måte|ikke sant|du vet|bare|typ|sånn' },
  da: { anywhere: 'øh+m?|ligesom', paused: 'altså|på en måde|ikke|du ved|bare|sådan' },
  fi: { anywhere: 'öö+|niinku|tota noin', paused: 'tota|siis|niin kuin|tavallaan|no|tiiätsä' },
  et: { anywhere: 'õõ+|nagu noh', paused: 'noh|nagu|põhimõtteliselt|ühesõnaga|tead' },
  pl: { anywhere: 'yyy+|eee+', paused: 'no|znaczy|jakby|wiesz|generalnie|w sumie|tak jakby' },
  cs: { anywhere: 'ehm+|jakoby', paused: 'no|prostě|jako|vlastně|víš|takže|jaksi' },
  sk: { anywhere: 'ehm+|akoby', paused: 'no|proste|ako|vlastne|vieš|takže|akože' },
  hu: { anywhere: 'őő+|izé', paused: 'hát|szóval|tehát|ugye|tudod|mondjuk|na' },
  ro: { anywhere: 'ăă+|îî+', paused: 'păi|deci|adică|gen|știi|practic|mă rog' },
  hr: { anywhere: 'ovaj\\.{3}|ono kao', paused: 'ovaj|znači|ono|kao|znaš|pa|dakle' },
  bg: { anywhere: 'ъъ+|така да се каже', paused: 'ами|значи|такова|нали|знаеш|демек|ей така' },
  ru: { anywhere: 'ну|типа|как бы|это самое', paused: 'короче|значит|вот|в общем' },
  uk: { anywhere: 'ну|типу|як би|е-е+', paused: 'коротше|значить|от|ось|загалом|знаєш' },
  tr: { anywhere: 'ıı+|şey', paused: 'yani|işte|hani|falan|ya|aslında' },
}
