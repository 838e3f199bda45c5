/** Very common words and typical letters of one language, as regular expression fragments. */
export interface LanguageHints {
  /**
   * Bare alternatives without a group or word boundaries: a pattern must add both, or short
   * entries such as "a" and "o" match inside other words. Entries are lower-case with straight
   * apostrophes. Languages share many of them; Danish and Norwegian differ in just five, such as
   * "af" and "av".
   */
  words: string
  /**
   * Missing for English, Danish and Norwegian. It is a fragment, not always a character class: the
   * Dutch "ij" is a sequence and would match a single "i" or "j" inside brackets. A letter can
   * belong to several languages, as "ä" does here.
   */
  letters?: string
}

/** Turkish letters are the only ones matched case-sensitively, because "İ" indicates Turkish and "i" does not. */
export const LATIN_HINTS: Record<string, LanguageHints> = {
  en: { words: "the|and|is|are|of|to|you|it|that|with|for|this|was|what|can|i'm|don't|have" },
  de: {
    words: 'und|ich|der|die|das|ist|nicht|mit|wir|sie|ein|eine|auf|für|zu|auch|es|kannst|bitte',
    letters: '[äöüß]',
  },
  fr: {
    words: "le|la|les|et|est|une|des|du|que|pas|je|vous|nous|pour|avec|dans|qui|c'est|j'ai|tu|ce|mais",
    letters: '[èêàçùœ]',
  },
  es: { words: 'el|los|las|y|es|que|una|por|para|con|del|al|muy|pero|está|tengo|qué|cómo|puedes|lo', letters: '[ñ¿¡]' },
  it: { words: "il|gli|le|e|è|che|di|per|non|sono|una|con|mi|ti|questo|perché|come|puoi|c'è|anche", letters: '[ìò]' },
  pt: { words: 'o|os|as|e|é|que|não|um|uma|você|está|eu|isso|com|para|mas|muito|tem|do|da', letters: '[ãõ]' },
  nl: { words: 'het|een|en|niet|ik|je|dat|van|op|met|zijn|we|wij|er|ook|maar|wat|kun|jij', letters: 'ij' },
  da: { words: 'og|er|det|at|jeg|ikke|på|med|til|har|den|som|vi|af|hvad|nu|meget|noget|kan' },
  no: { words: 'og|er|det|at|jeg|ikke|på|med|til|har|den|som|vi|av|hva|nå|veldig|noe|kan' },
  sv: { words: 'och|är|det|att|jag|inte|på|med|till|har|den|som|vi|av|vad|nu|mycket|något|kan', letters: '[ä]' },
  pl: { words: 'i|w|nie|się|na|to|że|jest|z|do|jak|po|co|mam|czy|ale', letters: '[ąęłńśźż]' },
  cs: { words: 'a|je|se|na|to|že|v|není|jsem|jak|co|ale|já|ty|můžeš|proč', letters: '[ěřůč]' },
  sk: { words: 'a|je|sa|na|to|že|v|nie|som|ako|čo|ale|ja|ty|môžeš|prečo', letters: '[ľĺŕôä]' },
  hr: { words: 'i|je|se|na|to|da|u|nije|sam|kako|što|ali|ja|ti|možeš|zašto', letters: '[đćč]' },
  ro: { words: 'și|este|în|nu|că|pe|cu|la|un|o|ce|dar|eu|tu|poți|de', letters: '[ășțâî]' },
  hu: { words: 'és|a|az|hogy|nem|van|egy|is|meg|de|én|te|mit|miért|tudod', letters: '[őű]' },
  fi: { words: 'ja|on|ei|se|että|mutta|minä|sinä|mitä|miksi|onko|voitko|kanssa', letters: '[äö]' },
  et: { words: 'ja|on|ei|see|et|aga|mina|sina|mida|miks|kas|kuidas', letters: '[õ]' },
  tr: { words: 've|bir|bu|da|de|ne|için|ben|sen|mi|mı|var|yok|çok', letters: '[ğışİ]' },
  vi: {
    words: 'và|là|của|không|có|tôi|bạn|này|được|những',
    letters: '[ăđơưạảấầẩẫậắằẳẵặẹẻẽếềểễệỉịọỏốồổỗộớờởỡợụủứừửữựỳỵỷỹ]',
  },
}

/**
 * Needs a group and look-arounds with `\p{L}` for whole words, because `\b` in JavaScript knows
 * only ASCII word characters and finds no boundary between a space and a Cyrillic letter.
 */
export const RU_WORDS =
  'что|это|как|мне|сейчас|я|ты|он|она|мы|вы|они|где|когда|почему|очень|здесь|был|была|есть|нет|уже|вот|можно|можешь|его|её|если|только|тоже|всё|все'

/**
 * Shares no entry with `RU_WORDS`, which keeps the two lists distinct, so check both before adding
 * a word. "но", "много" and "ли" are also Russian words, so a match on one of them alone is weak
 * evidence.
 */
export const BG_WORDS =
  'това|какво|къде|защо|съм|си|ще|са|е|ли|кога|много|сега|тук|аз|ти|той|тя|нещо|нищо|който|която|които|но|обаче'
