/*
 * Decides whether a list of lower-case words is nothing but spoken numbers. The parts of each
 * language are compiled once, at load, into a single pattern that accepts a word built wholly from
 * one language's parts. isSpokenNumber splits the words at hyphens, drops separators such as
 * "point", sets joining words such as "and" aside and tests what is left against that pattern. No
 * language is passed in, so a short list of words that are common in other languages keeps
 * ordinary speech from counting.
 */
import { alternatives, type WordList } from './wordList'

/**
 * The parts of spoken numbers, by language. A word may join several: "fünfundzwanzig", "trentacinque". No part consists of
 * others, because that would let the pattern backtrack without end.
 */
const NUMBER_WORDS: Record<string, WordList> = {
  en: `zero|one|two|three|four|five|six|seven|eight|nine|ten|eleven|twelve|thirteen|fourteen|fifteen|sixteen|seventeen|
    eighteen|nineteen|twenty|thirty|forty|fifty|sixty|seventy|eighty|ninety|hundred|thousand|million`,
  de: `null|eins|ein|zwei|zwo|drei|vier|fünf|sechs|sech|sieben|sieb|acht|neun|zehn|elf|zwölf|und|zwanzig|zig|ßig|hundert|
    tausend`,
  fr: `zéro|un|une|deux|trois|quatre|cinq|six|sept|huit|neuf|dix|onze|douze|treize|quatorze|quinze|seize|vingts?|trente|
    quarante|cinquante|soixante|septante|huitante|octante|nonante|cents?|mille`,
  es: `cero|uno|una|un|ún|dos|dós|tres|trés|cuatro|cinco|seis|séis|siete|ocho|nueve|diez|once|doce|trece|catorce|quince|
    dieci|veinte|veinti|treinta|cuarenta|cincuenta|sesenta|setenta|ochenta|noventa|cien|cientos?|quinientos|setecientos|
    novecientos|mil`,
  it: `zero|uno|un|due|tre|tré|quattro|cinque|sei|sette|otto|nove|dieci|undici|dodici|tredici|quattordici|quindici|sedici|
    dicias|dician|dici|venti?|trenta?|quaranta?|cinquanta?|sessanta?|settanta?|ottanta?|novanta?|cento?|mille|mila`,
  pt: `zero|um|uma|dois|duas|três|quatro|cinco|seis|meia|sete|oito|nove|dez|onze|doze|treze|catorze|quatorze|quinze|
    deze|deza|vinte|trinta|quarenta|cinquenta|sessenta|setenta|oitenta|noventa|cem|cento|duzentos|trezentos|centos|
    quinhentos|mil`,
  nl: `nul|één|een|twee|drie|vier|vijf|zes|zeven|acht|negen|tien|elf|twaalf|dertien|veertien|en|ën|twintig|dertig|veertig|
    tachtig|tig|honderd|duizend`,
  da: `nul|en|et|to|tre|fire|fem|seks|syv|otte|ni|ti|elleve|tolv|tretten|fjorten|femten|seksten|sytten|atten|nitten|og|
    tyve|tredive|fyrre|halvtreds|tres|halvfjerds|firs|halvfems|hundrede|tusind`,
  no: `null|én|en|ett|to|tre|fire|fem|seks|sju|syv|åtte|ni|ti|elleve|tolv|tretten|fjorten|femten|seksten|sytten|atten|
    nitten|tjue|tretti|førti|sytti|åtti|nitti|hundre|tusen`,
  sv: `noll|en|ett|två|tre|fyra|fem|sex|sju|åtta|nio|tio|elva|tolv|tretton|fjorton|femton|sexton|sjutton|arton|nitton|
    tjugo|trettio|fyrtio|sjuttio|åttio|nittio|hundra|tusen`,
  pl: `zero|jeden|jedna|jede|dwa|dwie|trzy|cztery|czter|pięć|pięt|sześć|szes|siedem|osiem|dziewięć|dziewięt|dziesięć|
    naście|dzieścia|dzieści|dziesiąt|sto|dwieście|trzysta|czterysta|set|tysiąc|tysiące|tysięcy`,
  cs: `nula|jeden|jedna|jedno|dva|dvě|tři|čtyři|čtr|pět|pat|šest|sedm|osm|devět|devate|deset|náct|jedenáct|dvacet|třicet|
    čtyřicet|padesát|šedesát|desát|devadesát|sto|stě|sta|set|tisíce?`,
  sk: `nula|jeden|jedna|dva|dve|tri|štyri|štr|päť|pät|šesť|šest|sedem|osem|deväť|devät|desať|násť|dsať|desiat|sto|tisíc`,
  hr: `nula|jedan|jedna|jedno|jeda|dva|dvije|tri|četiri|četr|pet|pe|šest|šes|šez|sedam|osam|devet|deve|deset|naest|sto|
    dvjesto|tisuć[ae]|hiljad[ae]`,
  ro: `zero|unu|una|un|doi|două|trei|patru|pai|cinci|șase|șai|șapte|opt|nouă|zece|sprezece|zeci|sută|sute|mie|mii`,
  hu: `nulla|egy|kettő|két|három|négy|öt|hat|hét|nyolc|kilenc|tíz|tizen|húsz|huszon|harminc|negyven|ötven|hatvan|hetven|
    nyolcvan|kilencven|száz|ezer`,
  fi: `nolla|yksi|kaksi|kolme|neljä|viisi|kuusi|seitsemän|kahdeksan|yhdeksän|kymmenen|kymmentä|toista|sataa?|tuhat`,
  et: `null|üks|kaks|kolm|neli|viis|kuus|seitse|kaheksa|üheksa|kümme|kümmend|teist|sada|tuhat`,
  tr: `sıfır|bir|iki|üç|dört|beş|altı|yedi|sekiz|dokuz|on|yirmi|otuz|kırk|elli|altmış|yetmiş|seksen|doksan|yüz|bin`,
  vi: `không|một|mốt|hai|ba|bốn|tư|năm|lăm|sáu|bảy|bẩy|tám|chín|mười|mươi|trăm|nghìn|ngàn|lẻ|linh`,
  ru: `ноль|нуль|один|одна|одно|два|две|три|четыре|четыр|пять|пят|шесть|шест|семь|сем|восемь|восем|девять|девят|десять|
    надцать|дцать|сорок|десят|девяносто|сто|двести|триста|четыреста|сот|тысяч[аи]?`,
  uk: `нуль|один|одна|два|дві|три|чотири|чотир|п'ять|п'ят|шість|шіст|сім|вісім|дев'ять|дев'ят|десять|надцять|дцять|сорок|
    десят|дев'яносто|сто|двісті|триста|чотириста|сот|тисяч[аі]?`,
  bg: `нула|едно|един|една|едина|два|две|три|четири|пет|шест|седем|осем|девет|десет|надесет|сто|двеста|триста|стотин|
    хиляд[аи]`,
  ar: `صفر|واحد|اثنان|اثنين|ثلاثة|أربعة|اربعة|خمسة|ستة|سبعة|ثمانية|تسعة|عشرة|عشر|و|عشرون|ثلاثون|أربعون|خمسون|ستون|سبعون|
    ثمانون|تسعون|مئة|مائة|ألف`,
  hi: 'शून्य|ज़ीरो|एक|दो|तीन|चार|पाँच|पांच|छह|छः|छे|सात|आठ|नौ|दस|सौ|हज़ार',
  ko: '영|공|일|이|삼|사|오|육|륙|칠|팔|구|십|백|천|만',
  zh: '零|〇|一|幺|二|两|兩|三|四|五|六|七|八|九|十|百|千|万|萬',
}

/**
 * Each language is a branch of its own with a + behind it, so "fünfundzwanzig" passes as fünf,
 * und, zwanzig, while "twentyzwei" fails because no single branch has both parts. The + relies on
 * alternatives returning one closed group. Parts may come in any order, so a match says nothing
 * about the value. Without a g flag, the shared pattern keeps no position between calls.
 */
const ONE_NUMBER = new RegExp(
  `^(?:${Object.values(NUMBER_WORDS)
    .map((words) => `${alternatives(words)}+`)
    .join('|')})$`,
  'u',
)

/**
 * Matched against whole parts, so the "und" inside "einundzwanzig" is left to ONE_NUMBER. A word
 * found here never counts as a number, even if a list above has it too, as with Danish "en".
 */
const AND = /^(?:and|und|et|y|e|og|och|și|és|ve|en|i|a|и|і)$/u
/**
 * Dropped before anything is counted, unlike the words in AND, which raise the minimum to two
 * numbers. "Point one" therefore needs just "one", while "point" alone leaves nothing and is
 * rejected.
 */
const SEPARATOR = /^(?:oh|double|triple|point|dot|dash|punkt|komma|virgule|coma|virgola|vírgula|точка|запятая)$/u

/** Numbers in one language, but little words that people stutter on in another: "to" is Danish for two, "bin" Turkish. */
const EVERYDAY_WORD = /^(?:to|on|ein|hat|bin|um|uma|un|una|une|een|niet|toen|entre|sto|pe)$/u

/** Whether the lower-case words are a spoken number or several: "five", "treinta y cuatro", "point one". */
export function isSpokenNumber(words: string[]): boolean {
  // The lists spell Ukrainian numbers with a straight apostrophe, so a typographic one must be
  // replaced for them to match. A stray hyphen, as in "five-", leaves an empty part that fails
  // ONE_NUMBER and so rejects the whole input.
  const parts = words.flatMap((word) => word.replaceAll('’', "'").split('-')).filter((part) => !SEPARATOR.test(part))
  const numbers = parts.filter((part) => !AND.test(part))
  // "And to" is one only in Danish.
  const fewest = numbers.length < parts.length ? 2 : 1
  // "vingt-et-un" leaves two numbers, which meets the minimum of two, and "vingt" is not an
  // everyday word, so the result is true. "and five" has one number where two are needed, "five
  // apples" fails on "apples", and "un" alone fails the last test.
  return (
    numbers.length >= fewest &&
    numbers.every((part) => ONE_NUMBER.test(part)) &&
    !numbers.every((part) => EVERYDAY_WORD.test(part))
  )
}
