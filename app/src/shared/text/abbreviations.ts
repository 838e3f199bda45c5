import type { WordList } from './wordList'

interface Abbreviations {
  /** These never end a sentence, because a name or the rest of the phrase follows. No language may use one as a word. */
  leading: WordList
  /** These count only before a number. Some are also words: "No. 5" but "She said no." */
  beforeNumber?: WordList
  /** These can also end a sentence. */
  others?: WordList
}

/**
 * Abbreviations with a dot, by language. Capitals count, except that one in lower case may open a sentence. Chains of
 * single letters ("p.m.", "z. B.") need no entry unless they never end a sentence.
 */
export const ABBREVIATIONS: Record<string, Abbreviations> = {
  en: {
    leading: 'Mr|Mrs|Ms|Messrs|Dr|Prof|St|Rev|Sgt|Capt|Lt|Col|Maj|Gov|Sen|Mt|Ft|vs|approx|cf|e.g|i.e',
    beforeNumber: 'no|nos|vol|ch|sec|fig|art|ext|apt|p|pp|Jan|Feb|Mar|Apr|Jun|Jul|Aug|Sep|Sept|Oct|Nov|Dec',
    others: 'No|etc|Inc|Ltd|Corp|Co|Jr|Bros|Ave|Blvd|Rd|dept|esp|incl|et al|Ph.D|Esq',
  },
  de: {
    leading: `Hr|Fr|Frl|Dr. med|Dr. jur|Dr. phil|rer. nat|Dipl|Ing|Mag|Nr|ca|bzw|ggf|inkl|exkl|evtl|zzgl|abzgl|vgl|sog|
      zzt|bspw|insb|geb|Mio|Mrd|Tsd|z. B|d. h`,
    beforeNumber: 'max|min|mind|Abs|Kap|Tel|Okt|Dez',
    others: 'usw|Std|Min|Sek|Jh|Str|Hbf|allg|jew|versch|max|mtl|jährl',
  },
  fr: {
    leading: 'M|MM|Mme|Mmes|Mlle|Mlles|Pr|Ste|p. ex',
    beforeNumber: 'env|tél|chap|éd|janv|févr|juil|déc',
    others: 'env|av|bd|hab',
  },
  es: {
    leading: 'Sr|Sra|Srta|Sres|Sras|Dra|Lic|Avda|Gral|EE|p. ej',
    beforeNumber: 'núm|pág|págs|tel|cap',
    others: 'Ud|Uds|Vd|Vds|aprox|máx|mín',
  },
  it: { leading: 'Sig|Sigg|Sig.ra|Sig.na|Dott|Dott.ssa|Prof.ssa|Avv|ad es', beforeNumber: 'pag|pagg', others: 'ecc' },
  pt: { leading: 'Eng|Profa|Exmo|Exma|por ex', beforeNumber: 'pág', others: 'Ltda' },
  nl: { leading: 'dhr|mevr|mw|drs|mr|dr|prof|bijv|excl|resp|zgn', beforeNumber: 'blz|nr', others: 'enz|jl|bv|nv|evt' },
  da: { leading: 'hr|bl.a|f.eks|jf|vedr', beforeNumber: 'kl|tlf|maks|mio|mia', others: 'kl|osv|m.fl|ekskl|dvs|pga' },
  no: { leading: 'ifm|mht', others: 'mnd' },
  sv: { leading: 't.ex|jfr', others: 'exkl|ev' },
  pl: {
    leading: 'np|inż|mgr|tzw|tzn|tj|ul|św|m.in',
    beforeNumber: 'ok|godz|str|pkt|poz',
    others: 'itd|itp|wg|zł|tys|mln|mld',
  },
  cs: { leading: 'Mgr|Bc|MUDr|JUDr|PhDr|RNDr|např|tzv|popř|příp|cca', beforeNumber: 'čís|hod', others: 'atd|apod' },
  sk: { leading: 'napr|príp', others: 'atď' },
  hr: { leading: 'npr|gđa|dipl', beforeNumber: 'br', others: 'itsl|sl' },
  ro: { leading: 'dl|d-na', beforeNumber: 'alin|bl' },
  hu: { leading: 'ifj|özv|ún|vö', beforeNumber: 'kb|sz', others: 'pl|stb|kb|ker' },
  fi: { leading: 'esim|ns', beforeNumber: 'klo|nro|puh', others: 'jne|ym|yms|tms|mm' },
  et: { leading: 'nt|vrd', beforeNumber: 'lk', others: 'jms|jm' },
  tr: { leading: 'Doç|Sn|örn|bkz', others: 'vb|Cad|Sok|Mah' },
  vi: { leading: 'TP|ThS|PGS' },
  ru: {
    leading: 'т. е|т. к|т. н|проф|акад|доц|ул|просп|напр|ср',
    beforeNumber: 'рис|стр|кв|тел|гл|ст',
    others: 'др|пр|см|г|гг|тыс|млн|млрд|руб|коп|мин|сек|чел|обл|англ|лат|мн',
  },
  uk: { leading: 'вул', beforeNumber: 'див', others: 'ін|р|рр|тис|грн|хв' },
  bg: { leading: 'бул|инж', others: 'лв|хил' },
}
