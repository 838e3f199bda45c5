/** Spoken names of symbols, in all languages at once: the text's language is often unknown. */
import { entries, type WordList } from '../../shared/text/wordList'

/** Line breaks are left out, so that nothing is joined across lines. */
export const SPACE = '[ \\t\\u00a0]'

/** The entries as the alternatives of a pattern, longest first, so that a phrase wins over its first word. */
export const anyEntry = (list: WordList): string =>
  `(?:${entries(list)
    .sort((a, b) => b.length - a.length)
    .join('|')
    .replaceAll(' ', `${SPACE}+`)})`

const without = (list: WordList, excluded: WordList): WordList =>
  entries(list)
    .filter((entry) => !entries(excluded).includes(entry))
    .join('|')

export const PLUS_WORDS: WordList = 'plus|плюс|más|mas|plusz'

export const AT_WORDS: WordList = `at|ät|ätt|arobase|arobas|arroba|chiocciola|apenstaartje|apestaart|snabel-a|snabel a|
  krøllalfa|alfakrøll|miukumauku|małpa|malpa|zavináč|zavinac|majmunčić|kukac|arond|a rond|a còng|собака|эт|равлик|ет|
  кльомба|маймунка`

export const CLEAR_AT_WORDS: WordList = without(AT_WORDS, 'at')

export const DOT_WORDS: WordList = `dot|punkt|punktum|point|punto|ponto|punt|prik|piste|nokta|kropka|tečka|tecka|bodka|
  točka|tocka|pont|punct|chấm|точка|крапка`

/** Those of the languages in which "at" is no word. "Point" is one in English. */
export const CLEAR_DOT_WORDS: WordList = without(DOT_WORDS, 'dot|point|punktum|prik')

export const HYPHEN_WORDS: WordList = `dash|hyphen|minus|bindestrich|bindenstrich|strich|tiret|trait d'union|
  trait d’union|moins|guion|guión|menos|trattino|meno|hífen|hifen|traço|traco|streepje|koppelteken|min|bindestreck|streck|
  bindestrek|strek|bindestreg|streg|viiva|tavuviiva|miinus|sidekriips|kriips|myślnik|łącznik|pomlčka|spojovník|mínus|
  crtica|kötőjel|mínusz|cratimă|cratima|liniuță|liniuta|tire|kısa çizgi|gạch ngang|gạch nối|тире|дефис|минус|дефіс|мінус`

export const UNDERSCORE_WORDS: WordList = `underscore|under score|unterstrich|tiret bas|guion bajo|guión bajo|
  trattino basso|underline|sublinhado|traço baixo|liggend streepje|laag streepje|understreck|understrek|understreg|
  alaviiva|alakriips|podkreślnik|podkreślenie|podłoga|podtržítko|podčiarkovník|podvlaka|alulvonás|alt çizgi|gạch dưới|
  нижнее подчёркивание|нижнее подчеркивание|подчёркивание|подчеркивание|нижнє підкреслення|підкреслення|долна черта`

/** Those that are no ordinary words in English: "five min walk at". */
export const CLEAR_SEPARATORS: WordList = without(`${DOT_WORDS}|${HYPHEN_WORDS}|${UNDERSCORE_WORDS}`, 'point|min|tire')

/** The labels that a spoken address may end with. */
export const TOP_LEVEL: WordList = `com|net|org|de|at|ch|ru|ua|by|kz|fr|be|es|it|pt|br|nl|pl|dk|se|no|fi|ee|cz|sk|hr|hu|
  ro|bg|tr|vn|eu|uk|us|ca|au|io|ai|co|me|app|dev|info|biz|edu|gov|tv|xyz|online|site|email|mail`

/** Those that are no word in any language. */
export const CLEAR_TOP_LEVEL: WordList = 'com|net|org|ch|ru|ua|kz|fr|nl|pl|dk|cz|hu|vn|uk|biz|edu|gov|xyz'

/** Words before an ordinary "at" that name no mailbox: "Contact us at", "Log in at". */
export const NO_MAILBOX: WordList = `it|them|this|that|one|me|you|him|her|us|he|she|we|they|someone|somebody|anyone|
  everyone|people|here|now|online|up|in|mail|email|account|inbox|form|page|address|details|look|looked|looking|live|listed|
  published|wrong|yesterday|today|tomorrow|mig|meg|ham|hende|henne|os|oss|dem|om`

/** First words of sentences about a website: "Look at", "Tickets at". */
export const WEBSITE_OPENERS: WordList = `look|see|visit|shop|buy|order|book|read|watch|ask|apply|register|subscribe|join|
  more|available|tickets|news|prices|reviews|deals|offers|hotels|flights|recipes`

/** Words that stand right before an address: "Contact anna at", "Email: anna at". All may have endings. */
export const INTRODUCTIONS: WordList = 'mail|email|mejl|e-post|contact|kontakt|cc|invite|in touch with|a line at'

/**
 * Beginnings of words that introduce an address, and the words that then stand right before it: "Send the form to".
 * Only for the languages in which people say "at". They are kept apart because "wrote an article" is no German "an".
 */
export const INTRODUCTIONS_BY_LANGUAGE: Record<string, { words: WordList; links: WordList }> = {
  en: {
    words: `mail|email|address|contact|login|username|write|written|wrote|send|sent|reach|repl|forward|message|invit|
      pay|paid|transfer|submit|report`,
    links: 'to|is|be|at|from|under',
  },
  de: { words: 'mail|email|adress|kontakt|schreib|schick|sende|antwort|erreich', links: 'an|ist|lautet|unter|von' },
  nl: { words: 'mail|email|adres|contact|schrijf|stuur|bereik', links: 'naar|is|op|van' },
  scandinavian: {
    words: 'mail|email|mejl|e-post|epost|adress|kontakt|skriv|send|skick|nå',
    links: 'til|till|er|är|på|fra|från',
  },
  hr: { words: 'mail|email|adres|kontakt', links: 'je|na' },
  et: { words: 'meil|e-post|aadress', links: 'on' },
}

/** Domains that people rarely mention except in an address. */
export const MAIL_SERVICES: WordList = 'gmail|googlemail|hotmail|protonmail|proton|mail|icloud|outlook|gmx'

/** Between two addresses. */
export const JOINERS: WordList = 'or|and|oder|und|eller|og|och|of|en'

/** No name of a mailbox follows them: "my calendar at outlook dot com". */
export const ENGLISH_DETERMINERS: WordList = `a|an|the|this|that|these|those|some|any|every|each|my|our|your|his|her|its|
  their`

/** English and Scandinavian words that may follow an ordinary "at" but are no domain. */
export const DETERMINERS: WordList = `${ENGLISH_DETERMINERS}|det|dette|den|denne|et|en|de|vi|jeg`

/** "Point" is French before these, and an ordinary English word before others: "at some point it", "at this point we". */
export const FRENCH_TOP_LEVEL: WordList = 'com|net|org|fr|ch'
