/*
 * Defines the question patterns of seven Slavic languages from word lists, plus two hand-written
 * patterns for the particle that follows the first word. In all seven, the words in `answers` also
 * stand in `leaders`, because `answers` looks for "yes" or "no" in the text that the leader
 * pattern has skipped; the two lists must change together. The same word may serve at both ends of
 * a sentence, since leaders are anchored to its start and tags to its end, after a comma.
 */
import { answers, end, leaders, orNot, type QuestionRules, reply, start } from './patterns'

/** The question particle after the first word: "Можно ли", "Знаеш ли". */
const CYRILLIC_LI = /^\p{L}+\s+ли(?!\p{L})/iu

/** The same in Latin letters: "Možeš li". */
const LATIN_LI = /^\p{L}+\s+li(?!\p{L})/iu

/**
 * CYRILLIC_LI sees the particle only as the second word, so "не знаешь ли" and "не подскажешь ли",
 * where it comes third, are listed on their own. The same pattern also matches "вряд ли", "едва
 * ли" and "мало ли", which is why `statements` names them. "Ё" and "е" are different letters to a
 * regular expression, so words such as "придёшь" and "чьё" appear in both spellings.
 */
export const russian: QuestionRules = {
  leaders: leaders(`
    а|и|ну|так|слушай|слушайте|окей|ок|ладно|кстати|скажи|скажите|пожалуйста|извини|извините|подскажи|
    подскажите|привет|здравствуйте|да|нет|эй|короче|в общем`),
  strong: [
    start('разве|неужели'),
    CYRILLIC_LI,
    start('есть ли|нет ли|не знаешь ли|не подскажешь ли|не подскажете ли'),
    end('да|правда|верно|согласен|согласна|согласны|понимаешь|ок|окей|хорошо|ладно', 'не так ли|ведь так'),
    orNot('или нет', 'ли|знаю|знает|неважно|не важно|независимо|зависимости'),
  ],
  wh: start(`
    кто|кого|кому|кем|что|чего|чему|чем|где|когда|почему|зачем|отчего|как|сколько|скольких|какой|какая|какое|
    какие|какого|какую|каких|каким|каком|какому|которой|который|куда|откуда|чей|чья|чьё|чье|чьи|во сколько|
    в котором часу|каким образом|с какой стати|доколе`),
  ask: start(`
    можешь|можете|можно|не мог бы|не могла бы|не могли бы|не подскажешь|не подскажете|ты можешь|вы можете|
    ты не можешь|вы не можете|ты не знаешь|вы не знаете|ты знаешь|вы знаете|ты не против|вы не против|
    ты не помнишь|вы не помните|ты помнишь|вы помните|сможешь|сможете|ты придёшь|ты придешь|вы придёте|
    вы придете|ты хочешь|вы хотите|хочешь|хотите|ты готов|ты готова|вы готовы|у тебя есть|у вас есть`),
  answers: answers('да|нет'),
  statements: [
    reply(`
      спасибо|большое спасибо|спасибо большое|благодарю|отлично|понял|поняла|понятно|ясно|конечно|
      прекрасно|договорились|точно`),
    start(`
      вряд ли|едва ли|чуть ли|то ли|мало ли|разве что|как обычно|как всегда|как правило|как договаривались|
      как только|как хорошо|как здорово|как жаль|какая красота|какой ужас|чем больше|что касается|
      что бы ни|можно сказать`),
  ],
}

/**
 * "Чи" plays three parts: it opens a question, it begins the final "чи ні", and earlier in a
 * sentence it means "whether". `orNot` looks for the last of these only before the closing phrase,
 * so "Ти йдеш чи ні" is a cue, while "Не скажу, чи він іде чи ні" is not. A sentence that opens
 * with "чи" is caught by `start` whatever its ending.
 */
export const ukrainian: QuestionRules = {
  leaders: leaders(`
    а|і|й|ну|так|слухай|слухайте|окей|ок|гаразд|до речі|скажи|скажіть|будь ласка|вибач|вибачте|підкажи|
    підкажіть|привіт|добрий день|та|ні|гей|коротше`),
  strong: [
    start('чи|хіба|невже|що як'),
    end('так|правда|вірно|згоден|згодна|згодні|розумієш|ок|окей|добре|гаразд', 'чи не так'),
    orNot('чи ні', 'чи|знаю|знає|неважливо|незалежно'),
  ],
  wh: start(`
    хто|кого|кому|ким|що|чого|чому|чим|де|коли|навіщо|нащо|як|скільки|який|яка|яке|які|якого|яку|яких|яким|
    якому|котрий|котра|куди|звідки|чий|чия|чиє|чиї|о котрій|котра година|яким чином`),
  ask: start(`
    можеш|можете|можна|чи не міг би|чи не могла б|чи не могли б|не міг би|не могли б|ти можеш|ви можете|
    ти не знаєш|ви не знаєте|ти знаєш|ви знаєте|ти не проти|ви не проти|ти пам'ятаєш|ви пам'ятаєте|зможеш|
    зможете|ти прийдеш|ви прийдете|хочеш|хочете|ти хочеш|ви хочете|у тебе є|у вас є`),
  answers: answers('так|ні'),
  statements: [
    reply('дякую|дуже дякую|чудово|зрозумів|зрозуміла|зрозуміло|звичайно|домовились|точно'),
    start(`
      як завжди|як зазвичай|як правило|як домовлялися|як тільки|як добре|як шкода|яка краса|чим більше|
      що стосується|можна сказати`),
  ],
}

/**
 * "Добре" after a comma is a tag, as in "Идваш, добре", but "Благодаря, добре" is a reply: the
 * `end` pattern matches both, and `reply` matches the second as a whole sentence. "Едва ли" is
 * listed in `statements` because CYRILLIC_LI accepts any first word before the particle.
 */
export const bulgarian: QuestionRules = {
  leaders: leaders('а|и|ами|добре|окей|ок|слушай|слушайте|кажи|кажете|моля|извинявай|извинете|здравей|да|не'),
  strong: [
    CYRILLIC_LI,
    start('нима|дали'),
    end('нали|вярно|ок|добре', 'така ли'),
    orNot('или не', 'дали|знам|знае|независимо'),
  ],
  wh: start('кой|коя|кое|кои|какво|къде|кога|защо|как|колко|какъв|каква|какви|чий|чия|чие|откъде|накъде'),
  ask: start('можеш|можете|може ли|ще можеш|знаеш ли|искаш|искате'),
  answers: answers('да|не'),
  statements: [
    reply('благодаря|мерси|чудесно|разбрах|разбира се|точно'),
    start('едва ли|как да не|колко хубаво|каква красота'),
  ],
}

/**
 * "Może" is listed only together with "pan" or "pani", because alone it also means "maybe": "Może
 * jutro" must not match. "Co nie" needs no comma before it, unlike "prawda" or "tak". The question
 * word "co" begins many set phrases, so "co do", "co prawda", "co za" and "co roku" are taken back
 * in `statements`.
 */
export const polish: QuestionRules = {
  leaders: leaders(`
    a|i|no|więc|okej|ok|słuchaj|słuchajcie|powiedz|powiedzcie|przepraszam|proszę|dobra|dobrze|hej|cześć|tak|nie`),
  strong: [
    start('czy|czyżby|azali'),
    end('prawda|tak|zgadza się|okej|ok', 'co nie'),
    orNot('czy nie', 'czy|wiem|niezależnie'),
  ],
  wh: start(`
    kto|kogo|komu|kim|co|czego|czemu|czym|gdzie|kiedy|dlaczego|jak|ile|ilu|jaki|jaka|jakie|jakiego|jakiej|jakim|
    który|która|które|którego|skąd|dokąd|po co|o której`),
  ask: start(`
    możesz|możecie|może pan|może pani|mógłbyś|mogłabyś|mógłby pan|mogłaby pani|moglibyście|da się|wiesz|wiecie|
    chcesz|chcecie|masz|macie|pójdziesz|przyjdziesz`),
  answers: answers('tak|nie'),
  statements: [
    reply('dziękuję|dzięki|bardzo dziękuję|świetnie|rozumiem|oczywiście|jasne|super|dokładnie|zgoda'),
    start(`
      masz rację|macie rację|jak zwykle|jak zawsze|jak najbardziej|jak ustaliliśmy|jak tylko|jak miło|jak dobrze|
      co do|co prawda|co za|co roku|kto wie|wiesz co`),
  ],
}

/**
 * There is no opening particle among the strong cues, so a question that starts with its verb is
 * recognised through `ask`, as in "Můžeš přijít". After a skipped "Jo, " the same verb belongs to
 * an answer. "Ať" in `orNot` covers "whether or not": in "Půjdu, ať prší nebo ne" it stands before
 * "nebo ne" and cancels the cue.
 */
export const czech: QuestionRules = {
  leaders: leaders('a|no|tak|takže|ok|okej|hele|poslyš|řekni|řekněte|prosím|promiň|promiňte|ahoj|dobře|jo|ne'),
  strong: [end('viď|že|dobře|ok', 'že jo|že ne'), orNot('nebo ne', 'jestli|zda|ať')],
  wh: start(`
    kdo|koho|komu|kým|co|čeho|čemu|čím|kde|kdy|proč|jak|kolik|jaký|jaká|jaké|který|která|které|odkud|kam|nač|
    k čemu`),
  ask: start(`
    můžeš|můžete|můžu|mohu|mohl bys|mohla bys|mohli byste|nemohl bys|nemohla bys|nemohli byste|víš|víte|chceš|
    chcete|máš|máte|jsi|jste|bude|budeš`),
  answers: answers('jo|ne'),
  statements: [
    reply('děkuji|děkuju|díky|skvěle|rozumím|jasně|samozřejmě|výborně|přesně'),
    start(`
      máš pravdu|máte pravdu|jak jsme se domluvili|jak jsme se dohodli|jak chceš|co se týče|co nejdříve|
      co nejdřív|kdo ví`),
  ],
}

/**
 * "Hej" is the "yes" of this list, so it stands in `leaders` and `answers`. The very short verbs
 * "si" and "ste" are workable in `ask` because a match must begin the text and end at a word
 * boundary: "Si doma" matches, "Sila" does not.
 */
export const slovak: QuestionRules = {
  leaders: leaders('a|no|tak|takže|ok|okej|počuj|povedz|povedzte|prosím|prepáč|prepáčte|ahoj|dobre|hej|nie'),
  strong: [end('však|dobre|ok', 'že áno|že nie'), orNot('alebo nie', 'či|ak|nech')],
  wh: start(`
    kto|koho|komu|kým|čo|čoho|čomu|čím|kde|kedy|prečo|ako|koľko|aký|aká|aké|ktorý|ktorá|ktoré|odkiaľ|kam|načo`),
  ask: start(`
    môžeš|môžete|môžem|mohol by si|mohla by si|mohli by ste|nemohol by si|vieš|viete|chceš|chcete|máš|máte|
    si|ste|bude|budeš`),
  answers: answers('hej|nie'),
  statements: [
    reply('ďakujem|vďaka|skvele|rozumiem|jasné|samozrejme|výborne|presne'),
    start('máš pravdu|máte pravdu|ako sme sa dohodli|ako vždy|ako chceš|čo sa týka|čo najskôr|kto vie'),
  ],
}

/**
 * LATIN_LI accepts the particle as the second word alone: "Dolaziš li sutra" matches, "Pitam
 * dolaziš li" does not. "Zar" is a cue at the start and "zar ne" a tag at the end, with or without
 * a comma. "Kad bih" and "kako bi" open clauses of condition or purpose, so they are exceptions to
 * the question words "kad" and "kako".
 */
export const croatian: QuestionRules = {
  leaders: leaders('a|i|pa|dakle|ok|okej|slušaj|slušajte|reci|recite|molim|oprosti|oprostite|bok|dobro|da|ne'),
  strong: [
    start('da li|je li|jel|zar|jesi li|jeste li|ima li|može li|hoćeš li|hoćete li'),
    LATIN_LI,
    end('jel|dobro|ok|okej', 'zar ne|je li'),
    orNot('ili ne', 'li|znam|obzira'),
  ],
  wh: start(`
    tko|koga|komu|kime|što|šta|čega|čemu|čime|gdje|kada|kad|zašto|kako|koliko|koji|koja|koje|odakle|kamo|kuda|
    čiji|čija|čije`),
  ask: start('možeš|možete|mogu|bi li|biste li|znaš|znate|hoćeš|hoćete|želiš|želite|imaš|imate'),
  answers: answers('da|ne'),
  statements: [
    reply('hvala|hvala lijepa|super|odlično|razumijem|naravno|jasno|tako je|točno'),
    start('imaš pravo|imate pravo|kako bi|kako smo se dogovorili|kako god|kako želiš|koliko ja znam|tko zna|kad bih'),
  ],
}
