/*
 * Runs spoken sentences through `normalizeLocalInverseText` and compares the whole returned
 * string, so wording, punctuation and spacing around a number are checked along with its digits.
 * `examples` turns a text table into one test per row and runs each row under the language codes
 * given for that table. The rows share no state, so their order does not matter. Rows that stay
 * unchanged are as important as the rewritten ones: they mark where a number word is an article,
 * an idiom, a list or simply too ambiguous to become digits. Neighbouring rows often differ in one
 * detail, which is the condition being pinned down.
 */
import { describe, expect, test } from 'vitest'
import { normalizeLocalInverseText } from '.'

/** One sentence per line. The expected result follows the arrow; a line without an arrow must stay unchanged. */
function examples(name: string, languages: string[], table: string) {
  describe(name, () => {
    const rows = table
      .split('\n')
      .filter((row) => row.trim())
      .map((row) => row.trim().split(' → '))
    // `test.each` spreads a row's array into the parameters. A row without an arrow supplies only
    // `spoken`, so the default makes `written` the same sentence. The arrow must have exactly one
    // space on each side: otherwise the row is not split, and the entire line, arrow included, is
    // taken as input that must stay unchanged. The spoken sentence is the test title, which does
    // not name the language. With several languages, the first mismatch throws and the remaining
    // ones are not tried for that row.
    test.each(rows)('%s', (spoken = '', written = spoken) => {
      for (const language of languages) expect(normalizeLocalInverseText(spoken, language)).toBe(written)
    })
  })
}

// Context decides many of these rows: "nineteen ninety nine" becomes 1999 after "born in", while
// "It costs nineteen ninety five" stays. Digit runs follow `isPhoneLike`: without a leading zero,
// a run needs five parts, at least three of them single digits, so "nine one one one one" gives
// 91111 but "nine one one" is left alone. "Oh oh oh oh" would be long enough as a run starting
// with zero. It stays because each word is ambiguous, whereas the "seven" in "oh seven nine one
// one" makes the run numeric. Thousands are grouped from 10,000 up, so 9999 has no comma.
examples(
  'English',
  ['en'],
  `
  She is thirty five years old. → She is 35 years old.
  He turned five years old. → He turned 5 years old.
  Take five milligrams and two tablets. → Take 5 milligrams and 2 tablets.
  A twenty-dollar bill. → A 20-dollar bill.
  a sixteen-year-old → a 16-year-old
  five o’clock → 5 o’clock
  Call me at five pm. → Call me at 5 pm.
  twenty-five and twenty - five and twenty\u00a0five → 25 and 25 and 25
  twenty--five → 20--five
  One two three four.
  This is the one I wanted.
  I have two ideas.
  A five-star hotel.
  A hundred times better.
  Thousands of people.
  I paid 100 twenty-five euros.
  Take four, eight milligrams.

  It costs one hundred and twenty five euros. → It costs 125 euros.
  By two thousand and twenty five. → By 2025.
  We have twelve thousand five hundred users. → We have 12,500 users.
  nine thousand nine hundred ninety nine → 9999
  ten thousand → 10,000
  hundred thousand → 100,000
  nineteen hundred and five → 1905
  twenty and five → 20 and five
  About five million people. → About 5 million people.
  two million five hundred thousand → 2,500,000
  one million people
  one hundred and more → 100 and more
  It took eleven point five days. → It took 11.5 days.
  three point oh five → 3.05
  a three point turn → a 3 point turn
  a one point five second clip → a 1.5 second clip

  Let's meet at three thirty. → Let's meet at 3:30.
  The call is eleven fifteen pm. → The call is 11:15 pm.
  seven fifteen a.m. → 7:15 a.m.
  at nine oh five → at 9:05
  The price will end at three thirty dollars.
  This starts at three sixty.
  twelve fifteen
  I was born in nineteen ninety nine. → I was born in 1999.
  Back in twenty twenty four we moved. → Back in 2024 we moved.
  It opened in nineteen oh five. → It opened in 1905.
  at thirteen thirty → at 1330
  It costs nineteen ninety five.
  in the nineteen nineties, the eighteen hundreds and the twenty twenties
  twenty two and a half, two hundred and something, a hundred and a half-day off

  On the twenty fourth of December. → On the 24th of December.
  The twentieth century. → The 20th century.
  the fifth of May nineteen ninety nine → the 5th of May 1999
  May twenty first, twenty twenty four → May 21st, 2024
  May twenty first twenty twenty four
  one hundred and first and one hundred and twelfth → 101st and 112th
  the hundredth time → the 100th time
  a hundredth of a second → a 100th of a second
  First of all, thanks.
  the fifth day
  Give me a second.
  a five second pause

  Call me at zero seven nine one one. → Call me at 07911.
  Call me at oh seven nine one one. → Call me at 07911.
  nine one one one one → 91111
  nine one one

  It cost five point two million. → It cost 5.2 million.
  two point two five million, one point zero billion → 2.25 million, 1.0 billion
  five point two hundred
  five thousand, three hundred
  version twelve dot five
  version one point two point three, twelve point zero point one
  three point fifteen percent
  It rose by point five percent.
  two or three hundred people, from five to fifteen people, the fifth or sixth of May
  It takes two or three days, or five to six thousand dollars.
  from zero point five to eight percent → from 0.5 to 8 percent
  at ten past three, at twenty to four
  a thirty second video
  the twenty second of May → the 22nd of May
  You may first need to restart.
  The first may be the best.
  We march first.
  May second works. → May 2nd works.
  may second works → may 2nd works
  by may second or the third of march → by may 2nd or the 3rd of march
  a hundred and twenty euros → 120 euros
  A thousand two hundred people came. → 1200 people came.
  a hundred and two point five percent → 102.5 percent
  a hundred and twenty-dollar bill → a 120-dollar bill
  a hundred and twenty year old tree → a 120 year old tree
  a hundred and first birthday → a 101st birthday
  a few hundred thousand, several hundred thousand, a couple of hundred thousand
  about fifteen twenty minutes
  Oh, seven people came. → Oh, 7 people came.
  Fine. Oh, seven people came. → Fine. Oh, 7 people came.
  Oh, oh, oh, oh.
  Oh oh oh oh!
`,
)

// Separate words are concatenated before parsing: "zwei hundert drei tausend vier" splits at
// "tausend" into 203 and 4, giving 203 × 1000 + 4 = 203004. "hundert" alone is `bare` and stays,
// while "einhundert" has a left part and becomes 100. In digit runs, commas between all the
// numbers disappear (017622897665), but a comma between groups becomes a space (0151 234 567).
// Digits already written are continued only if they start with 0 or have three or more digits, so
// "17 sechs zwei" stays. "2020 zwei, drei Bücher" also stays, because a year followed by a count
// is not a code.
examples(
  'German',
  ['de'],
  `
  Ich bin fünfunddreißig Jahre alt. → Ich bin 35 Jahre alt.
  Sie ist fünf Jahre alt. → Sie ist 5 Jahre alt.
  Im Jahr zweitausendvierundzwanzig. → Im Jahr 2024.
  Geboren neunzehnhundertneunundneunzig. → Geboren 1999.
  Das kostet hundert fünfundzwanzig Euro. → Das kostet 125 Euro.
  fünfundachtzigtausend Prozent → 85.000 Prozent
  zwei hundert drei tausend vier → 203.004
  hundert Euro
  einhundert Euro → 100 Euro
  vier und zwanzig Jahre → 24 Jahre
  zwischen zwanzig und dreißig Jahren → zwischen 20 und 30 Jahren
  zwo Tabletten → 2 Tabletten
  zwoundzwanzig
  Zwei Millionen Menschen. → 2 Millionen Menschen.
  zwei Millionen dreihunderttausend Euro → 2.300.000 Euro
  eine Million Euro
  Das ist ein Haus und eine Idee.
  Hunderte und Tausende.

  Am vierundzwanzigsten Dezember. → Am 24. Dezember.
  am ersten Mai, am dritten März, am siebten Juli, am achten August → am 1. Mai, am 3. März, am 7. Juli, am 8. August
  Wir achten darauf, zum ersten Mal.
  Treffen wir uns um drei Uhr dreißig? → Treffen wir uns um 3:30 Uhr?
  Um drei Uhr dreißig kommt er. → Um 3 Uhr 30 kommt er.
  Um zwölf Uhr. → Um 12 Uhr.
  Um acht null fünf. → Um 8:05.
  Drei Komma eins Prozent. → 3,1 Prozent.
  drei Komma null fünf → 3,05
  Eine Läsion von zwölf mal acht Millimeter. → Eine Läsion von 12 mal 8 Millimeter.

  Ich diktiere die null eins fünf eins. → Ich diktiere die 0151.
  Ruf mich an: null eins fünf eins, zwei drei vier, fünf sechs sieben. → Ruf mich an: 0151 234 567.
  Die Vorwahl null eins sieben zwei, zwölf vierunddreißig sechsundfünfzig. → Die Vorwahl 0172 123456.
  Die PLZ ist eins null eins eins fünf. → Die PLZ ist 10115.
  017, sechs, zwei, zwei, acht, neun, sieben, sechs, sechs, fünf. → 017622897665.
  null, eins, sieben, sechs, zwei, zwei. → 017622.
  Meine Nummer ist 0176 zwei zwei acht neun. → Meine Nummer ist 0176 2289.
  Kundennummer 123, vier, fünf. → Kundennummer 12345.
  17 sechs zwei
  017, sechs
  Um 8:05, sechs, sieben.
  Die Nummer null, eins, fünf.
  Eins zwei drei, los geht es.
  Eins, zwei, drei, vier, fünf.

  Er nimmt Metropolol 47, fünf Milligramm zweimal täglich. → Er nimmt Metropolol 47,5 Milligramm zweimal täglich.
  Die Temperatur beträgt 38, 6 Grad. → Die Temperatur beträgt 38,6 Grad.
  HBA eins C sieben, 2 Prozent Kreatinin eins, vier Milligramm pro Deziliter. → HBA eins C 7,2 Prozent Kreatinin 1,4 Milligramm pro Deziliter.
  null eins fünf eins vier, acht Milligramm → 0151 4,8 Milligramm
  Gabe um acht zwanzig, fünf Milligramm Morphin. → Gabe um acht 20,5 Milligramm Morphin.
  Um drei Uhr zwölf, fünf Milligramm. → Um 3 Uhr 12,5 Milligramm.
  Nehmen Sie drei Komma vier, acht Milligramm. → Nehmen Sie drei Komma 4,8 Milligramm.
  zwölf , fünf Milligramm → 12 , 5 Milligramm
  Nimm eins, zwei Tabletten.
  Das dauert drei, fünf Wochen.
  Gib zwei, drei Milligramm.
  Die Werte 4, 5 Prozent.
  Herde von drei, fünf, acht Millimeter.
  Im Segment sechs, acht Millimeter groß.

  fünf Komma zwei Millionen → 5,2 Millionen
  eine Million zweihunderttausend Euro
  zwei Millionen und fünf
  drei Komma fünfzehn Prozent
  ein Komma fünf Prozent
  zwei- bis dreihundert Leute, ein bis zwei Tage
  ein vor dreißig Jahren gebautes Haus → ein vor 30 Jahren gebautes Haus
  Im Jahr 2020 zwei, drei Monate.
  Im Jahr 2020 zwei, drei Bücher.
  Treffen um drei zehn. → Treffen um 3:10.
  Treffen um ein Uhr dreißig.
  um zehn nach acht, um zwanzig vor halb drei
  Stell es auf zwanzig Komma fünf ein. → Stell es auf 20,5 ein.
`,
)

// The article is the main difficulty here, as it is also the digit 1. In "nul zes één twee" it has
// numbers beside it and is read as 1. In "nul zes nul zes nul een auto" the word after it is no
// number, so `isReadOut` returns false and the run ends at 06060. The joiner "en" is kept only if
// the longer chunk parses: "vijf en twintig" becomes "vijfentwintig", which is 25, but
// "twintigendertig" is no number, so the parser falls back to 20 and reads 30 separately.
examples(
  'Dutch',
  ['nl'],
  `
  Ik ben vijfendertig jaar. → Ik ben 35 jaar.
  Zij is vijf jaar oud. → Zij is 5 jaar oud.
  Hij is zeven jaar. → Hij is 7 jaar.
  Tweeëntwintig klanten, tweeentwintig klanten. → 22 klanten, 22 klanten.
  In tweeduizendvierentwintig. → In 2024.
  Geboren in negentienhonderdnegenennegentig. → Geboren in 1999.
  duizend negenhonderd negentien → 1919
  vijf en twintig → 25
  twintig en dertig → 20 en 30
  Op vijf mei en de vierentwintigste december. → Op 5 mei en de 24 december.
  de derde maart → de 3 maart
  één mei
  Om drie uur. → Om 3 uur.
  drie komma vijf procent → 3,5 procent
  drie komma een
  Een miljoen mensen, drie miljoen. → Een miljoen mensen, 3 miljoen.
  Een huis, de eerste keer, honderden mensen.

  tweeduizend en zestien
  tweehonderd en twintig euro
  Bel nul zes één twee drie vier vijf zes zeven acht. → Bel 0612345678.
  nul, zes, één, twee, nul, drie, vier, vijf → 06120345
  nul zes nul zes nul een auto → 06060 een auto
  twaalf komma één en twaalf komma twee één → twaalf komma één en 12,21
  tien over half vier
  een vijf procent korting → een 5 procent korting
  vijf komma twee miljoen → 5,2 miljoen
`,
)

// Telephone numbers keep their pairs: in "zéro six douze trente-quatre cinquante-six", `digitRun`
// sees 0, then 6, then values of at least 10, and writes "06 12 34 56". With commas the groups are
// 06, 12, 34 and so on, and joining them with spaces gives the same layout. Clock times and
// grouped thousands use no-break spaces, and minutes are padded to two digits (15 h 05), but a
// spoken "minutes" keeps the words: "3 heures 30 minutes". Thousands are not grouped in ordinals,
// hence 100000e. "et" joins only some pairs: "soixante et onze" is 71, "vingt et onze" is two
// numbers.
examples(
  'French',
  ['fr'],
  `
  J'ai trente-cinq ans. → J'ai 35 ans.
  Elle a cinq ans. → Elle a 5 ans.
  Cinq milligrammes et deux comprimés. → 5 milligrammes et 2 comprimés.
  Né en mil neuf cent quatre-vingt-dix-neuf. → Né en 1999.
  En deux mille vingt-quatre. → En 2024.
  Soixante et onze, soixante-dix-sept et quatre-vingts. → 71, 77 et 80.
  quatre vingt dix neuf → 99
  Vingt et un clients. → 21 clients.
  vingt et onze → 20 et 11
  entre vingt et trente ans → entre 20 et 30 ans
  Cent euros et deux cents mille personnes. → 100 euros et 200\u00a0000 personnes.
  mille deux cents euros → 1200 euros
  mille cent euros
  deux millions → 2 millions
  dix mille → 10\u00a0000
  un million
  Mille mercis.
  Un livre neuf, deux idées, un mille-feuille.

  Le vingt-cinq décembre et le cinq mai. → Le 25 décembre et le 5 mai.
  Le premier mai, la première fois. → Le 1er mai, la première fois.
  Au vingtième siècle. → Au 20e siècle.
  vingt et unième siècle → 21e siècle
  le cent millième visiteur → le 100000e visiteur
  le premier ministre, la troisième fois
  Rendez-vous à trois heures trente. → Rendez-vous à 3\u00a0h\u00a030.
  à quinze heures cinq. → à 15\u00a0h\u00a005.
  à trois heures trente minutes → à 3 heures 30 minutes
  à trois trente
  Trois virgule cinq pour cent. → 3,5 pour cent.
  trois pour cent → 3 pour cent
  pour cent personnes
  vingt mille virgule cinq → 20\u00a0000,5
  Potassium quatre, huit millimoles.
  Mon numéro est zéro six douze trente-quatre cinquante-six. → Mon numéro est 06 12 34 56.
  Mon numéro est zéro six, douze, trente-quatre, cinquante-six, soixante-dix-huit. → Mon numéro est 06 12 34 56 78.

  cinq virgule deux millions → 5,2 millions
  deux ou trois cents personnes
  les vingt premières pages → les 20 premières pages
`,
)

// "y" joins a ten and a unit, so "treinta y cinco" is 35, but between two tens it separates
// numbers and "treinta y cuarenta" becomes "30 y 40". After "a las", "tres treinta" is a clock
// time, while "tres y veinte" stays in words. In "dos o tres mil personas" the first number may
// share "mil" with the second, so rewriting only "tres mil" would suggest 2 or 3000. Dates take a
// plain number whether the day is spoken as "uno" or "primero".
examples(
  'Spanish',
  ['es'],
  `
  Tengo treinta y cinco años. → Tengo 35 años.
  Mi hija tiene cinco años. → Mi hija tiene 5 años.
  Nací en mil novecientos noventa y nueve. → Nací en 1999.
  En dos mil veinticuatro. → En 2024.
  Cuesta doscientos cincuenta euros. → Cuesta 250 euros.
  Cinco miligramos y dos comprimidos. → 5 miligramos y 2 comprimidos.
  tres millones quinientos mil → 3\u00a0500\u00a0000
  Un millón de personas, dos millones. → Un millón de personas, 2 millones.
  tres mil millones
  treinta y cuarenta → 30 y 40
  Tengo dos hermanos. Mil gracias.
  El veinticinco de diciembre y el uno de mayo. → El 25 de diciembre y el 1 de mayo.
  El primero de mayo. → El 1 de mayo.
  el primer día, cinco de ellos
  Nos vemos a las tres treinta. → Nos vemos a las 3:30.
  diecinueve noventa
  Tres coma cinco por ciento. → 3,5 por ciento.
  cinco por ciento y cien por ciento → 5 por ciento y 100 por ciento

  cinco coma dos millones → 5,2 millones
  dos mil y dieciséis
  a las tres y veinte, a las ocho menos diez
  dos o tres mil personas
`,
)

// Compare these rows with the German and Dutch ones before carrying a rule over. "hundrede kroner"
// does become 100 although the German "hundert Euro" stays. "femogtredive" is 35 as one word, but
// "fem og tyve" written separately is not joined: only "tyve" changes. "nitten hundrede og
// nioghalvfems" is 19 × 100 + 99 = 1999. The dot has two uses, grouping thousands in 25.000 and
// marking an ordinal in "25. december". A cardinal before a month, as in "fem maj", is left alone.
examples(
  'Danish',
  ['da'],
  `
  Jeg er femogtredive år. → Jeg er 35 år.
  Hun er fem år. → Hun er 5 år.
  Fem milligram og to tabletter. → 5 milligram og 2 tabletter.
  I nitten hundrede og nioghalvfems. → I 1999.
  I to tusind og fireogtyve. → I 2024.
  Det koster hundrede kroner, halvtreds kroner. → Det koster 100 kroner, 50 kroner.
  femogtyve tusind → 25.000
  to millioner fem hundrede tusind → 2.500.000
  tusind hundrede
  fem og tyve → fem og 20
  En bil og et hus. Tusind tak.
  Den femogtyvende december og den første maj. → Den 25. december og den 1. maj.
  den femte gang, fem maj
  Vi ses klokken femten tredive. → Vi ses klokken 15:30.
  kl. femten tredive
  tre komma fem procent → 3,5 procent
  fem komma to millioner → 5,2 millioner
`,
)

// Inflected forms must be recognized, and the words around them decide the outcome. "Dwudziestego
// piątego" is 20 + 5 = 25 before "grudnia", but stays in words with no month after it. In a year,
// the last two words may be ordinals while the thousands are cardinal: 2 × 1000 + 20 + 4 = 2024.
// Hours are ordinals too, so "o ósmej zero pięć" gives 8:05, whereas "o dziewiątej pięć" lacks the
// spoken zero and stays. Decades are written with a dot, "lat 90.", also in the middle of a
// sentence.
examples(
  'Polish',
  ['pl'],
  `
  Mam trzydzieści pięć lat. → Mam 35 lat.
  Ma pięć lat. → Ma 5 lat.
  Dla dwudziestu pięciu osób. → Dla 25 osób.
  Kosztuje dwieście pięćdziesiąt złotych. → Kosztuje 250 złotych.
  Pięć miligramów i dwie tabletki. → 5 miligramów i 2 tabletki.
  dwadzieścia pięć tysięcy złotych → 25\u00a0000 złotych
  dwa miliony złotych → 2 miliony złotych
  jeden milion, tysiąc złotych
  Mam dwa pomysły. Drugi raz. Tysiące ludzi.
  trzy przecinek pięć procent → 3,5 procent

  Dwudziestego piątego grudnia. → 25 grudnia.
  Pierwszego maja. → 1 maja.
  dwudziestego piątego, pierwszy maj
  W dwa tysiące dwudziestym czwartym roku. → W 2024 roku.
  Urodziłem się w tysiąc dziewięćset dziewięćdziesiątym dziewiątym roku. → Urodziłem się w 1999 roku.
  w dwutysięcznym roku → w 2000 roku
  W latach dziewięćdziesiątych. → W latach 90.
  W latach dziewięćdziesiątych i później → W latach 90. i później
  lata osiemdziesiąte → lata 80.
  przed latami dziewięćdziesiątymi
  Spotkajmy się o piętnastej trzydzieści. → Spotkajmy się o 15:30.
  o dwudziestej pierwszej trzydzieści → o 21:30
  od ósmej trzydzieści do szesnastej → od 8:30 do szesnastej
  o ósmej zero pięć → o 8:05
  o dziewiątej pięć

  student pierwszego roku
  Po latach pierwsze spotkanie.
  Temperatura trzydzieści sześć i sześć.
  dwadzieścia kilka lat
`,
)

// One lexicon serves both languages.
examples(
  'Russian and Ukrainian',
  ['ru', 'uk'],
  `
  Мне тридцать пять лет. → Мне 35 лет.
  Ему пять лет, а сестре двенадцать. → Ему 5 лет, а сестре 12.
  У двадцати пяти клиентов. → У 25 клиентов.
  Стоит пять тысяч двести рублей. → Стоит 5200 рублей.
  Бюджет сто двадцать пять тысяч долларов. → Бюджет 125\u00a0000 долларов.
  Население два миллиона человек. → Население 2 миллиона человек.
  Пять миллиграммов и две таблетки. → 5 миллиграммов и 2 таблетки.
  Мені тридцять п'ять років. → Мені 35 років.
  Це коштує чотириста п’ятдесят гривень. → Це коштує 450 гривень.
  сьома година, близько дев'яноста → 7 година, близько 90
  Сорока на ветке.
  около сорока лет, сорока пяти → около 40 лет, 45
  У меня два варианта. Один из нас прав.
  Тысячи людей пришли.
  Я люблю свою семью.
  Мій друг прийшов.
  Калий четыре, восемь миллимоль.
  Это было в 2020 двадцать пять раз.

  Я родился в тысяча девятьсот девяносто девятом году. → Я родился в 1999 году.
  Встреча двадцать пятого мая две тысячи двадцать шестого года. → Встреча 25 мая 2026 года.
  Двадцять п'ятого травня дві тисячі двадцять шостого року. → 25 травня 2026 року.
  В двухтысячном году, в двухтысячных годах. → В 2000 году, в 2000-х годах.
  Это было в девяностые годы, с девяностыми годами. → Это было в 90-е годы, с 90-ми годами.
  У дев'яності роки, у вісімдесятих роках. → У 90-ті роки, у 80-х роках.
  Первое сентября. → 1 сентября.
  Оплата до пятнадцатого числа. → Оплата до 15-го числа.
  Пятый элемент, двадцатый век, мая двадцать пятого.

  Мы созвонимся в три тридцать. → Мы созвонимся в 3:30.
  Поезд в восемь ноль пять. → Поезд в 8:05.
  Зустрінемося о сьомій. Зателефоную о вісім сорок. → Зустрінемося о сьомій. Зателефоную о 8:40.
  о дев’ятій тридцять
  В двадцать четыре ноль ноль.
  Двадцать двадцать четыре.
  Пять шесть семь восемь.
  Пять-шесть человек.
  Мой номер ноль девять пять, один два три, сорок пять шестьдесят семь. → Мой номер 095 123 4567.

  Первый год, в других годах, другого числа.
  две или три тысячи рублей, от двух до трёх лет
  двадцать три целых пять десятых процента
  Температура тридцать шесть и шесть.
  в час тридцать
`,
)

// These rows exercise the choice of language in `detectItnLanguage`. A guessed language wins if
// its rules change the text, which is why the German sentence keeps its English number and only
// "zwölf" becomes 12. Otherwise the longest telling number decides.
// "neunzehnhundertsechsundsiebzig" qualifies as one word because it is a compound worth at least
// 100 with at least 14 characters. "twenty five" has only two words, so it tells nothing. "dos mil
// veintidós" and "deux mille trente" are both 17 characters long, so two languages tie, no
// language is chosen and the text stays.
examples(
  'Auto',
  ['auto'],
  `
  Мне тридцать пять лет. → Мне 35 лет.
  Ich diktiere die null eins fünf eins. → Ich diktiere die 0151.
  Das Kalium ist heute bei vier, acht Millimol pro Liter. → Das Kalium ist heute bei 4,8 Millimol pro Liter.
  On a fait ça mille neuf cent quatre-vingt-douze fois. → On a fait ça 1992 fois.
  Ah oui, je suis venu aussi en deux mille vingt-deux. → Ah oui, je suis venu aussi en 2022.
  neunzehnhundertsechsundsiebzig → 1976
  fünfundachtzigtausend Prozent → 85.000 Prozent
  dos mil veintidós → 2022
  two thousand and twenty six → 2026
  trente et un → 31
  The price in the shop is двадцать пять тысяч → The price in the shop is 25\u00a0000
  Das sind two thousand and twenty six Euro und zwölf Kisten. → Das sind two thousand and twenty six Euro und 12 Kisten.
  Hier, vers vingt heute, il m'a demandé si j'allais venir ou pas.
  Eins zwei drei.
  Mille mercis.
  twenty five
  dos mil veintidós deux mille trente
  six million six
`,
)
