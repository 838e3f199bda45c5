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

export const PLUS_WORDS: WordList = 'plus|плюс|más|mas|plusz'

export const AT_WORDS: WordList = `at|ät|ätt|arobase|arobas|arroba|chiocciola|apenstaartje|apestaart|snabel-a|snabel a|
  krøllalfa|alfakrøll|miukumauku|małpa|malpa|zavináč|zavinac|majmunčić|kukac|arond|a rond|a còng|собака|эт|равлик|ет|
  кльомба|маймунка`

export const DOT_WORDS: WordList = `dot|punkt|punktum|point|punto|ponto|punt|prik|piste|nokta|kropka|tečka|tecka|bodka|
  točka|tocka|pont|punct|chấm|точка|крапка`

export const HYPHEN_WORDS: WordList = `dash|hyphen|minus|bindestrich|bindenstrich|strich|tiret|trait d'union|
  trait d’union|moins|guion|guión|menos|trattino|meno|hífen|hifen|traço|traco|streepje|koppelteken|min|bindestreck|streck|
  bindestrek|strek|bindestreg|streg|viiva|tavuviiva|miinus|sidekriips|kriips|myślnik|łącznik|pomlčka|spojovník|mínus|
  crtica|kötőjel|mínusz|cratimă|cratima|liniuță|liniuta|tire|kısa çizgi|gạch ngang|gạch nối|тире|дефис|минус|дефіс|мінус`

export const UNDERSCORE_WORDS: WordList = `underscore|under score|unterstrich|tiret bas|guion bajo|guión bajo|
  trattino basso|underline|sublinhado|traço baixo|liggend streepje|laag streepje|understreck|understrek|understreg|
  alaviiva|alakriips|podkreślnik|podkreślenie|podłoga|podtržítko|podčiarkovník|podvlaka|alulvonás|alt çizgi|gạch dưới|
  нижнее подчёркивание|нижнее подчеркивание|подчёркивание|подчеркивание|нижнє підкреслення|підкреслення|долна черта`

/** The labels that a spoken address may end with. */
export const TOP_LEVEL: WordList = `com|net|org|de|at|ch|ru|ua|by|kz|fr|be|es|it|pt|br|nl|pl|dk|se|no|fi|ee|cz|sk|hr|hu|
  ro|bg|tr|vn|eu|uk|us|ca|au|io|ai|co|me|app|dev|info|biz|edu|gov|tv|xyz|online|site|email|mail`

/** Those that are no word in any language. */
export const CLEAR_TOP_LEVEL: WordList = 'com|net|org|ch|ru|ua|kz|fr|nl|pl|dk|cz|hu|vn|uk|biz|edu|gov|xyz'

/** Those of the languages in which "at" is also an ordinary word. */
export const DOT_WORDS_AFTER_ORDINARY_AT: WordList = 'dot|point|punktum|prik'

/** Words before an ordinary "at" that name no mailbox: "Contact us at", "Sign up at", "Tickets at". */
export const ORDINARY_WORDS: WordList = `it|them|this|that|one|me|you|him|her|us|he|she|we|they|someone|somebody|anyone|
  everyone|people|here|now|online|on|up|in|is|are|was|were|live|lives|wrong|look|looking|work|works|shop|buy|order|read|
  watch|register|apply|subscribe|more|available|tickets|news|prices|hotels|flights|yesterday|today|tomorrow|mig|meg|ham|
  hende|henne|os|oss|dem|om`

const ENGLISH_DETERMINERS: WordList =
  'a|the|this|that|these|those|some|any|every|each|my|our|your|his|her|its|their|one'

/** Words that may follow an ordinary "at" but are no domain. */
export const DETERMINERS: WordList = `${ENGLISH_DETERMINERS}|det|dette|den|denne|et|en|de|vi|jeg`

/** An ordinary noun or verb follows: "the news at", "I shop at". */
export const BEFORE_ORDINARY_WORDS: WordList = `${ENGLISH_DETERMINERS}|more|i|you|he|she|we|they|jeg|vi|han|hun|har`

/** After one of these, "an" is the German word. */
export const GERMAN_WORDS: WordList = 'der|die|das|den|eine|es|ich|du|sie|sich|und|bitte|geht|schick|schreib'

/** A mailbox may follow: "the address anna at". */
export const BEFORE_MAILBOX: WordList = 'address|email|mail'
