/*
 * Supplies the word lists and patterns by which sentences in English, German, Dutch, Danish,
 * Norwegian and Swedish are recognised as questions. The classifier first skips leaders, then
 * measures the longest match among the statements; a cue that begins within that length is
 * ignored. A strong cue turns even a full stop into a question mark, while a wh cue works only in
 * a sentence without commas, semicolons or final punctuation. Since any strong cue suffices and
 * the longest statement wins, the order inside those arrays does not matter.
 */
import { condition, end, inverted, leaders, orNot, type QuestionRules, reply, start, subordinate } from './patterns'

/**
 * Feeds both a question cue and an exception: inverted uses it after "do" or "have", subordinate
 * after "what" or "why". A word added here therefore creates questions in one place and suppresses
 * them in the other.
 */
const EN_PRONOUNS = `i|you|we|they|he|she|it|there|anyone|anybody|someone|somebody|everyone|y'all`

const EN_SUBJECTS = `
  i|you|we|they|he|she|it|this|that|these|those|there|anyone|anybody|someone|somebody|everyone|the|a|your|my|
  our|their|his|her|its|y'all`

/**
 * These verbs form a strong cue even before articles and possessives, as in "Is the door open". A
 * verb that also opens commands belongs in the list below.
 */
const EN_VERBS = `
  can|could|would|will|shall|should|is|are|was|were|won't|wouldn't|can't|couldn't|isn't|aren't|wasn't|weren't|
  shouldn't`

/** These also start commands and wishes ("Do the dishes", "Have a nice day"), so they count only before a pronoun. */
const EN_VERBS_BEFORE_PRONOUNS = `do|does|did|have|has|had|may|might|must|am|don't|doesn't|didn't|haven't|hasn't|hadn't|mustn't`

/**
 * "So do I" shows how the parts interact. "So" is a leader, but the statement pattern matches all
 * 7 characters, more than the leader, so "so" is not skipped and "do I" never stands at the front
 * as a cue. In "Should you have any questions, call me" the statement covers the 30 characters up
 * to the comma, which cancels the "should you" at offset 0.
 */
export const english: QuestionRules = {
  leaders: leaders(`
    okay|ok|so|well|and|but|hey|alright|listen|now|also|actually|sorry|excuse me|please|then|oh|wait|yeah|yes|
    no|hmm`),
  strong: [
    inverted(EN_VERBS, EN_SUBJECTS),
    inverted(EN_VERBS_BEFORE_PRONOUNS, EN_PRONOUNS),
    start('how about|what about|what if|how come'),
    end(
      'right|okay|ok',
      `isn't it|aren't you|don't you|doesn't it|didn't you|won't you|can't you|is it|are you|do you`,
    ),
    orNot('or not', 'whether|if|believe it|like it'),
  ],
  wh: start('what|why|how|when|where|who|whom|whose|which'),
  statements: [
    reply(`
      thanks|thank you|thanks a lot|thank you so much|sure|great|fine|perfect|got it|
      understood|of course|exactly`),
    subordinate('what|why|how|who|which', EN_PRONOUNS),
    subordinate('when|where', EN_SUBJECTS),
    start(`
      what a|what an|how nice|how lovely|how kind|how to|what to|where to|where possible|which is why|
      which reminds me|who knows|now is the|do it|have it|don't you worry|don't you dare|may you|may they|may he|
      may she|may it`),
    // "So do I".
    /^so\s+\p{L}+\s+(?:i|we|they|he|she|it)$/iu,
    // "Should you have any questions, call me", "Had I known, …".
    /^(?:should (?!i |we )|had |were (?:i|it|there) )[^,]*,/iu,
  ],
}

/**
 * Object forms such as "mir" and "mich" are included because they can stand between verb and
 * subject: "Kann mir jemand helfen".
 */
const DE_SUBJECTS = 'du|ihr|sie|wir|ich|es|er|man|das|dies|der|die|den|dem|mir|mich|dir|uns|jemand|ein|eine'

/**
 * Used by inverted and in both arguments of condition, so a verb added here widens the question
 * cue and its exception together.
 */
const DE_VERBS = `
  kannst|kann|können|könntest|könnten|könnte|willst|will|wollen|wollt|wirst|werden|würdest|würden|würde|hast|
  habt|haben|hat|hättest|hätten|bist|seid|sind|ist|war|warst|waren|musst|müssen|muss|solltest|sollte|sollten|
  sollen|soll|darf|darfst|dürfen|gibt|gab|weißt|wisst|wissen|machst|macht|kommst|kommt|gehst|geht|brauchst|
  magst|möchtest|möchten`

/**
 * Inserted directly into a regular expression, so it must stay free of spaces and line breaks,
 * which would become part of the pattern. Compounds match too, because letters may precede the
 * word: "Feierabend" ends in "abend".
 */
const DE_WISHES =
  'tag|abend|morgen|nacht|woche|wochenende|zeit|reise|fahrt|flug|heimweg|urlaub|start|aufenthalt|pause|feier|fest'

/**
 * The pattern for "War ein schöner Abend" has no i flag on purpose of its test: a capital letter
 * marks the closing noun. "Ist ein Arzt da" ends in a lower-case word, so it remains a question.
 */
export const german: QuestionRules = {
  leaders: leaders(
    'also|okay|ok|na|hey|sag mal|sag|sagen sie|bitte|entschuldigung|übrigens|dann|ja|nun|gut|hallo',
    'und|aber|oder',
  ),
  strong: [inverted(DE_VERBS, DE_SUBJECTS), end(`oder|ne|gell|stimmt's|okay`, 'nicht wahr'), orNot('oder nicht', 'ob')],
  wh: start(`
    wer|wen|wem|wessen|was|wann|wo|warum|wieso|weshalb|wie|welche|welcher|welches|welchen|welchem|wohin|woher|
    womit|worüber|wozu|wofür|wieviel|wie viel`),
  statements: [
    reply(`
      danke|danke schön|dankeschön|vielen dank|klar|alles klar|super|perfekt|prima|verstanden|genau|
      natürlich|gerne|passt`),
    subordinate('wer|wen|wem|was|wann|wo|warum|wieso|wie', 'ich|du|er|es|wir|ihr|sie|man'),
    start(`
      wie besprochen|wie gesagt|wie vereinbart|wie gewünscht|wie angekündigt|wie versprochen|wie immer|wie üblich|
      haben sie vielen dank|haben sie herzlichen dank|haben sie viel spaß|haben sie viel erfolg|haben sie geduld|
      haben sie keine angst|werden sie bald gesund|werden sie bald wieder gesund|werden sie schnell wieder gesund|
      macht es gut|habt ein schönes|habt ein tolles|habt eine schöne|habt eine gute|habt eine tolle`),
    // "Haben Sie noch einen schönen Tag", but not "Haben Sie eine gute Idee".
    new RegExp(
      String.raw`^haben sie (?:noch )?eine?n? (?:schöne|gute|angenehme|erholsame)\p{L}*\s+\p{L}*(?:${DE_WISHES})$`,
      'iu',
    ),
    // "Hat mich gefreut", "Würde mir passen".
    /^(?:hat|ist|war|würde|macht|geht|kommt)\s+(?:mir|mich|uns)\s+(?!(?:jemand|einer|wer|das|der|die|es|er|sie|ihr|man)\s)/iu,
    // "War ein schöner Abend": a noun ends the sentence.
    /^(?:[Ii]st|[Ww]ar)\s+eine?\s+(?:\p{Ll}+\s+)*\p{Lu}\p{L}*$/u,
    // "Sollten Sie Fragen haben, melden Sie sich".
    /^sollte(?:n|st)?\s+(?!ich|wir)[^,]*,/iu,
    condition(
      DE_VERBS,
      `dann|${DE_VERBS}|wäre|wären|ruf|schreib|sag|gib|komm|melde|rufen|melden|schreiben|wenden|sprechen`,
    ),
  ],
}

const NL_SUBJECTS = 'je|jij|u|we|wij|ze|zij|hij|het|er|dat|dit|ik|jullie|men|iemand|de'

/**
 * Adding "doe" here would pair it with "de" from NL_SUBJECTS and turn "Doe de groeten" into a
 * question.
 */
const NL_VERBS = `
  kun|kunt|kan|kunnen|wil|wilt|willen|zal|zult|zullen|zou|zouden|hebt|heeft|hebben|bent|is|zijn|was|waren|moet|
  moeten|mag|mogen|weet|weten|doet|gaat|komt|wordt|worden`

/**
 * "Weet ik" is verb plus subject and would be a strong cue, but the statement of the same 7
 * characters cancels it. "Weet je" has no such entry and still asks.
 */
export const dutch: QuestionRules = {
  leaders: leaders('dus|oké|ok|okay|hé|hoi|zeg|zeg eens|sorry|trouwens|nou|ja|goed|luister', 'en|maar|of'),
  strong: [
    inverted(NL_VERBS, NL_SUBJECTS),
    // Before other words these are commands or omit "ik": "Doe de groeten", "Ben er bijna".
    inverted('heb|ben|doe|ga|kom', 'je|jij|u|ik'),
    end('toch|hè|oké|ok', 'klopt dat'),
    orNot('of niet', 'of'),
  ],
  wh: start('wie|wat|waar|wanneer|waarom|hoe|welke|welk|hoeveel|waarheen|waarvandaan|waarmee|waarover'),
  statements: [
    reply('bedankt|dank je|dank je wel|dank u wel|dankjewel|prima|graag|perfect|natuurlijk|begrepen|precies|top'),
    subordinate('wie|wat|waar|wanneer|waarom|hoe', 'je|jij|u|we|wij|ze|zij|hij|het|er|ik|jullie|men'),
    start('wat een|wat mij betreft|weet het|weet ik|hoe dan ook|was het maar|wie weet'),
    condition('heb|hebt|heeft|hebben|ben|bent|is|wil|wilt', 'dan|bel|mail|laat|stuur|neem|kom|geef|zeg'),
  ],
}

/** Danish, Norwegian and Swedish. */
const SCANDI_SUBJECTS = 'du|dere|ni|de|vi|han|hun|hon|den|det|der|man|jeg|jag|nogen|noen|någon'

/** After "tror" or "vet" only these count as subjects, because speakers omit "I": "Tror det går", "Vet jeg ikke". */
const SCANDI_PERSONS = 'du|dere|ni|de|vi|han|hun|hon|man|nogen|noen|någon'

const DA_VERBS = 'kan|kunne|vil|ville|skal|skulle|har|havde|er|var|må|måtte|bør|gør|gjorde|kommer|giver|går|tager'

/**
 * "I" is added to the subjects here and not in the shared lists, because in Norwegian and Swedish
 * it is only a preposition. "Kommer i morgen" is then cancelled by the case-sensitive statement
 * pattern, which matches its first 9 characters.
 */
export const danish: QuestionRules = {
  leaders: leaders('så|okay|ok|hej|sig|sig mig|undskyld|forresten|altså|nå|ja|godt', 'og|men|eller'),
  strong: [
    inverted(DA_VERBS, `i|${SCANDI_SUBJECTS}`),
    inverted('ved|tror|synes', `i|${SCANDI_PERSONS}`),
    end('ikke|vel|okay|ok', 'eller hvad|ikke sandt|ikke også'),
  ],
  wh: start('hvem|hvad|hvor|hvornår|hvorfor|hvordan|hvilken|hvilket|hvilke|hvor mange|hvor meget|hvor længe'),
  statements: [
    reply('tak|mange tak|tusind tak|perfekt|fint|selvfølgelig|forstået|præcis|super|gerne'),
    subordinate('hvem|hvad|hvor|hvornår|hvorfor|hvordan', `${SCANDI_SUBJECTS}|som|en|et|ett`),
    start('hvor dejligt|hvor er det dejligt|hvor er det godt|hvor er det fint|hvor sjovt|har jeg gjort|vil jeg gøre'),
    // Lower-case "i" is the preposition ("Kommer i morgen"); the pronoun is capitalised ("Kommer I").
    /^\p{L}+\s+i\s/u,
    condition('har|er|vil|går', 'så|er du velkommen|ring|skriv|send|sig|kontakt|kom'),
  ],
}

const NO_VERBS = 'kan|kunne|vil|ville|skal|skulle|har|hadde|er|var|må|måtte|bør|gjør|gjorde|kommer|gir|går|tar'

/**
 * Word order separates the two uses of "når": "Når kommer du" asks, whereas in "Når du kommer" the
 * subject follows directly and subordinate covers it. "Skal jeg gjøre" is listed as a reply, while
 * "Skal jeg komme" still counts as a question.
 */
export const norwegian: QuestionRules = {
  leaders: leaders('så|okay|ok|hei|si|si meg|unnskyld|forresten|altså|nå|ja|bra', 'og|men|eller'),
  strong: [
    inverted(NO_VERBS, SCANDI_SUBJECTS),
    inverted('vet|tror|synes', SCANDI_PERSONS),
    end('ikke|vel|okay|ok', 'eller hva|ikke sant|ikke sånn'),
  ],
  wh: start('hvem|hva|hvor|når|hvorfor|hvordan|hvilken|hvilket|hvilke|hvor mange|hvor mye|hvor lenge'),
  statements: [
    reply('takk|mange takk|tusen takk|perfekt|fint|selvfølgelig|forstått|akkurat|supert|gjerne'),
    subordinate('hvem|hva|hvor|når|hvorfor|hvordan', `${SCANDI_SUBJECTS}|som|en|et|ett`),
    start('skal jeg gjøre|har jeg gjort'),
    condition('har|er|vil|går', 'så|er du velkommen|ring|skriv|send|si|kontakt|kom'),
  ],
}

const SV_VERBS = 'kan|kunde|vill|ville|ska|skulle|har|hade|är|var|måste|får|fick|bör|gör|gjorde|kommer|ger|går|tar'

/**
 * "Var" is both a verb form and the word for "where", so it is in SV_VERBS and in wh. It is left
 * out of subordinate, since "Var du hemma" is a real question that the exception would cancel.
 * Requests need their own entries instead: in "Var snäll och vänta" the 9 characters of "var
 * snäll" cancel the cue at offset 0.
 */
export const swedish: QuestionRules = {
  leaders: leaders('så|okej|ok|hej|säg|säg mig|ursäkta|förresten|alltså|nå|ja|bra', 'och|men|eller'),
  strong: [
    inverted(SV_VERBS, SCANDI_SUBJECTS),
    inverted('vet|tror|tycker', SCANDI_PERSONS),
    end('va|eller|okej|ok', 'eller hur|inte sant'),
  ],
  wh: start('vem|vad|var|vart|varifrån|när|varför|hur|vilken|vilket|vilka|hur många|hur mycket|hur länge'),
  statements: [
    reply('tack|tack så mycket|perfekt|självklart|visst|uppfattat|precis|toppen|gärna'),
    subordinate('vem|vad|vart|när|varför|hur', `${SCANDI_SUBJECTS}|som|en|et|ett`),
    start(`
      var så god|var god|var vänlig|var snäll|var försiktig|var noga|var rädd om|var inte|var en|vad bra|vad kul|
      vad roligt|vad härligt|vad fint|vad tråkigt|hur som helst|ska jag göra|har jag gjort`),
    condition('har|är|vill|får', 'så|är du välkommen|ring|skriv|skicka|säg|kontakta|kom|hör'),
  ],
}
