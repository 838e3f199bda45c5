/*
 * Holds the words that make a text look like an email, grouped by the part of the message where
 * they occur: salutation, closing request or farewell. Salutations are split in two because some
 * are also ordinary words, and the position in the text is what separates the two uses. The
 * strings hold no position, so the code that reads them must check it.
 */
import type { WordList } from '../wordList'

/**
 * A word that is common inside sentences belongs in `openings`, not in `greetings`. German
 * `lieber` also means "rather": in "Ich komme lieber morgen" it is not at the start, so it does
 * not count, whereas as a greeting it would.
 */
interface EmailWords {
  /** Greetings that count anywhere in the text. */
  greetings?: WordList
  /** Greetings that count only at the start of the text. */
  openings?: WordList
  /**
   * Farewells and thanks. Several also occur in running text, as in "thanks for the file", so a
   * match alone does not prove that a message ends there.
   */
  signOffs?: WordList
  /** Closing requests for an answer. */
  requests?: WordList
}

/**
 * Each row has `signOffs`, but `greetings` and `requests` are filled in only for `en`, `de`, `fr`,
 * `es` and `ru`. Gendered forms need their own entries, such as `prezado|prezada`. Alternation
 * tries entries from left to right, so `best` comes before `best regards`, and the pattern around
 * the list decides which of them is matched.
 */
export const EMAIL_WORDS: Record<string, EmailWords> = {
  en: {
    greetings: 'dear|hi|hello|hey',
    signOffs: 'best|best regards|kind regards|regards|thanks|thank you',
    requests: 'let me know|please let me know',
  },
  de: {
    greetings: 'hallo|guten tag',
    openings: 'sehr geehrte|sehr geehrter|liebe|lieber',
    signOffs: 'viele grüße|mit freundlichen grüßen|liebe grüße|beste grüße',
    requests: 'gib mir bescheid|lass mich wissen',
  },
  fr: {
    greetings: 'bonjour|salut',
    openings: 'cher|chère',
    signOffs: 'cordialement|merci|bien à vous',
    requests: 'dites-moi|dis-moi',
  },
  es: {
    greetings: 'hola',
    openings: 'estimado|estimada|buenos días',
    signOffs: 'gracias|un saludo|saludos',
    requests: 'dime|avísame',
  },
  it: {
    openings: 'ciao|buongiorno|buonasera|gentile|caro|cara',
    signOffs: 'cordiali saluti|un saluto|distinti saluti|grazie',
  },
  pt: {
    openings: 'olá|bom dia|boa tarde|prezado|prezada',
    signOffs: 'atenciosamente|cumprimentos|obrigado|obrigada|abraço',
  },
  nl: {
    openings: 'hoi|beste|goedemorgen|goedemiddag|geachte',
    signOffs: 'met vriendelijke groet|groeten|bedankt',
  },
  da: {
    openings: 'god dag|godmorgen|kære',
    signOffs: 'tak',
  },
  no: {
    openings: 'god morgen|kjære',
    signOffs: 'hilsen|takk',
  },
  sv: {
    openings: 'hej|hallå|god morgon|kära',
    signOffs: 'hälsningar|vänligen|tack',
  },
  ru: {
    greetings: 'привет|здравствуйте|добрый день',
    openings: 'уважаемый|уважаемая|доброе утро|добрый вечер',
    signOffs: 'с уважением|спасибо|всего доброго|всего хорошего',
    requests: 'дай знать|дайте знать|сообщи|сообщите',
  },
  uk: {
    openings: 'привіт|добрий день|доброго дня|шановний|шановна|вітаю',
    signOffs: 'з повагою|дякую',
  },
  bg: {
    openings: 'здравей|здравейте|добър ден|уважаеми',
    signOffs: 'поздрави|благодаря',
  },
  hr: {
    openings: 'bok|pozdrav|dobar dan|poštovani|poštovana|dragi|draga',
    signOffs: 'lijep pozdrav|srdačan pozdrav|hvala',
  },
  pl: {
    openings: 'cześć|dzień dobry|szanowny|szanowna',
    signOffs: 'pozdrawiam|z poważaniem|dziękuję',
  },
  cs: {
    openings: 'ahoj|dobrý den|vážený|vážená',
    signOffs: 's pozdravem|děkuji|díky',
  },
  sk: {
    openings: 'dobrý deň',
    signOffs: 's pozdravom|ďakujem',
  },
  ro: {
    openings: 'bună|bună ziua|salut|stimate|stimată',
    signOffs: 'cu stimă|toate cele bune|mulțumesc',
  },
  hu: {
    openings: 'szia|sziasztok|kedves|tisztelt|jó napot',
    signOffs: 'üdvözlettel|üdv|köszönöm|köszi',
  },
  fi: {
    openings: 'hei|moi|terve|hyvää päivää',
    signOffs: 'terveisin|kiitos',
  },
  et: {
    openings: 'tere|lugupeetud',
    signOffs: 'lugupidamisega|tervitades|aitäh|tänan',
  },
  tr: {
    openings: 'merhaba|selam|sayın|günaydın|iyi günler',
    signOffs: 'saygılarımla|teşekkürler|selamlar',
  },
}
