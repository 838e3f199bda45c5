/*
 * Holds the words that help to tell a spoken list from ordinary prose. Some fields speak for a
 * list, such as ordinals, list names, headings and actions in sequence. Others speak against it,
 * because a comma also sets off asides and clauses: in "well, if it rains, we stay" the commas
 * separate no items. The table only supplies words; counting, comma and colon checks are left to
 * the code that reads it.
 */
import type { WordList } from '../wordList'

/**
 * `ordinals` is an array, unlike the other fields, so that variants of one ordinal can be told
 * from different ordinals: "first" and "firstly" fall into the same entry, "first" and "second"
 * into two. The index is not the value of the ordinal: in `en`, `number one` has index 3, after
 * `third` at index 2. Each entry is itself a `WordList` and may hold several variants separated by
 * "|".
 */
interface ListWords {
  /** One entry per ordinal, listing its variants. Danish and Norwegian share theirs, as do Croatian and Serbian. */
  ordinals?: readonly WordList[]
  /** Phrases that name a list. */
  names?: WordList
  /** Words that announce a list when a colon follows. */
  headings?: WordList
  /** Words that appear between commas but are not list items. */
  asides?: WordList
  /** Words that start a clause; a clause is not a list item either. */
  clauseOpeners?: WordList
  /** Action verbs, and the words that put actions in sequence. */
  actions?: WordList
  /**
   * Filled in for the same languages as `actions`. A word may also be in `clauseOpeners`, as
   * "then" is in `en` and "dann" in `de`, so the two fields can give opposite hints about the same
   * word, and a change to one does not reach the other.
   */
  sequence?: WordList
}

/**
 * Long lists are template literals, and a line may break only after a "|". `alternatives` deletes
 * the break with the spaces around it, so "like|", a break and "you know" become `like|you know`;
 * without the "|" they would fuse into `likeyou know`. A "|" at the very end would add an empty
 * alternative that matches anywhere. Short entries such as `а` in `ru` need word boundaries in the
 * pattern, or they match inside longer words. The `no` row has no `ordinals`: the Norwegian form
 * `for det andre` is in the `da` row, so a lookup under `no` alone misses it.
 */
export const LIST_WORDS: Record<string, ListWords> = {
  en: {
    ordinals: ['first|firstly', 'second|secondly', 'third|thirdly', 'number one', 'number two'],
    names: 'bullet points|bulleted list|numbered list|shopping list|grocery list|to-do list|todo list',
    headings: 'list|plan|steps|tasks',
    asides: `
      well|so|actually|ok|okay|yes|no|of course|however|anyway|for example|honestly|basically|unfortunately|like|
      you know`,
    clauseOpeners: 'that|if|when|because|which|who|whom|whose|while|although|though|then|but|since|unless|where',
    actions: 'buy|call|send|check|order|write|fix|update|deploy|review',
    sequence: 'then|after that',
  },
  de: {
    ordinals: ['erstens', 'zweitens', 'drittens', 'viertens'],
    names: 'einkaufsliste|aufgabenliste|to-do-liste|stichpunkte|aufzählung',
    headings: 'liste|schritte|aufgaben|punkte',
    asides: `
      natürlich|also|übrigens|vielleicht|ja|nein|eigentlich|tatsächlich|leider|zum beispiel|na ja|ehrlich gesagt`,
    clauseOpeners: 'dass|wenn|weil|ob|damit|obwohl|als|dann|sondern|aber|denn|während|bevor|nachdem|sodass|wo|wie',
    actions: 'kaufen|anrufen|senden|prüfen|bestellen|schreiben',
    sequence: 'dann|danach',
  },
  fr: {
    ordinals: ['premièrement|premier point', 'deuxièmement|deuxième point', 'troisièmement'],
    names: 'liste de courses',
    asides: 'bien sûr|donc|alors|en fait|genre|du coup|bah|tu vois|voilà',
    clauseOpeners: 'que|qui|si|quand|parce|mais',
    actions: 'corriger|envoyer|vérifier',
    sequence: 'puis|ensuite',
  },
  es: {
    ordinals: ['primero|en primer lugar', 'segundo|en segundo lugar', 'tercero'],
    names: 'lista de la compra',
    asides: 'claro|bueno|pues|en plan|sabes|vale|entonces',
    clauseOpeners: 'porque|cuando|pero',
    actions: 'comprar|llamar|enviar|revisar',
    sequence: 'después|luego',
  },
  it: {
    ordinals: ['primo|in primo luogo', 'secondo|in secondo luogo', 'terzo'],
    names: 'lista della spesa',
    asides: 'certo|allora|insomma|tipo|diciamo|ecco|beh',
    clauseOpeners: 'perché|quando|ma|se|che',
  },
  pt: {
    ordinals: ['primeiro|em primeiro lugar', 'segundo|em segundo lugar', 'terceiro'],
    names: 'lista de compras',
    asides: 'né|então|pronto',
  },
  ca: {
    ordinals: ['primer|en primer lloc', 'segon|en segon lloc', 'tercer'],
  },
  nl: {
    ordinals: ['ten eerste', 'ten tweede', 'ten derde'],
    names: 'boodschappenlijst',
    asides: 'nou|dus|weet je|zeg maar',
  },
  da: {
    ordinals: ['for det første|først', 'for det andet|for det andre', 'for det tredje'],
    names: 'indkøbsliste',
    asides: 'altså|ligesom|du ved',
  },
  no: {
    names: 'handleliste',
    asides: 'du vet',
  },
  sv: {
    ordinals: ['för det första|först', 'för det andra', 'för det tredje'],
    names: 'handlingslista',
    asides: 'alltså|liksom|typ',
  },
  ru: {
    ordinals: ['первое|во-первых', 'второе|во-вторых', 'третье|в-третьих', 'номер один', 'номер два', 'номер три'],
    names: 'список покупок|список дел|список задач|по пунктам',
    headings: 'список|план|пункты|шаги|задачи',
    asides: `
      конечно|понятно|кстати|наверное|например|вообще|короче|естественно|впрочем|видимо|кажется|слушай|смотри|ну|да|
      нет|итак|значит|может быть|в общем|на самом деле|по сути|честно говоря|к сожалению|к счастью|типа`,
    clauseOpeners: `
      что|чтобы|если|то|когда|потому|поэтому|который|которая|которое|которые|которого|которой|которых|где|куда|как|
      хотя|пока|ли|чем|так|тогда|зато|однако|но|а`,
    actions: 'купить|позвонить|отправить|проверить|заказать|написать|поправить|обновить|созвониться',
    sequence: 'потом|затем|после этого',
  },
  uk: {
    ordinals: ['перше|по-перше', 'друге|по-друге', 'третє|по-третє'],
    names: 'список справ',
    asides: 'звичайно|мабуть|наприклад|типу|коротше|знаєш',
    clauseOpeners: 'що|якщо|коли|який|яка|які',
  },
  bg: {
    ordinals: ['първо', 'второ', 'трето'],
    names: 'списък за пазаруване',
    asides: 'ами|значи|нали|знаеш',
  },
  hr: {
    ordinals: ['kao prvo|prvo', 'kao drugo|drugo', 'kao treće|treće'],
    names: 'popis za kupovinu',
    asides: 'ovaj|znači|ono|kao|znaš|dakle',
  },
  sl: {
    ordinals: ['kot prvo', 'kot drugo', 'kot tretje'],
  },
  pl: {
    ordinals: ['po pierwsze', 'po drugie', 'po trzecie'],
    names: 'lista zakupów',
    asides: 'wiesz|znaczy|jakby',
  },
  cs: {
    ordinals: ['za prvé|zaprvé', 'za druhé|zadruhé', 'za třetí'],
    names: 'nákupní seznam',
    asides: 'prostě|jako|víš',
  },
  sk: {
    ordinals: ['po prvé', 'po druhé', 'po tretie'],
    names: 'nákupný zoznam',
    asides: 'proste|ako|vieš|akože',
  },
  ro: {
    ordinals: ['în primul rând', 'în al doilea rând', 'în al treilea rând'],
    names: 'lista de cumpărături',
    asides: 'păi|deci|adică|gen|știi',
  },
  hu: {
    ordinals: ['először', 'másodszor', 'harmadszor'],
    names: 'bevásárlólista',
    asides: 'hát|szóval|tehát|ugye|tudod',
  },
  fi: {
    ordinals: ['ensinnäkin|ensimmäiseksi', 'toiseksi', 'kolmanneksi'],
    names: 'ostoslista',
    asides: 'niinku|tota|siis',
  },
  et: {
    ordinals: ['esiteks', 'teiseks', 'kolmandaks'],
    names: 'ostunimekiri',
    asides: 'nagu|noh',
  },
  lv: {
    ordinals: ['pirmkārt', 'otrkārt', 'treškārt'],
  },
  lt: {
    ordinals: ['pirma', 'antra', 'trečia'],
  },
  tr: {
    ordinals: ['birincisi|birinci olarak', 'ikincisi|ikinci olarak', 'üçüncüsü'],
    names: 'alışveriş listesi',
    asides: 'şey|yani|işte|hani|falan',
  },
  el: {
    ordinals: ['πρώτον', 'δεύτερον', 'τρίτον'],
  },
}
