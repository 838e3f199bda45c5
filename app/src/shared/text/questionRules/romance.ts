/*
 * Turns word lists for five Romance languages into the patterns that tell a question from a
 * statement. The builders from ./patterns compile each list when the module loads, and the results
 * sit in plain QuestionRules objects. Within one object the lists depend on each other: a phrase
 * in `statements` usually begins with a word that `wh` or `ask` also matches, or ends in something
 * `strong` takes for a tag. A new cue may therefore need new exceptions. No pattern has the g or y
 * flag, so none keeps a position between calls.
 */
import { alternatives } from '../wordList'
import { answers, end, leaders, orNot, type QuestionRules, reply, start } from './patterns'

/** Not questions: "rendez-vous" is a noun, and the others are imperatives with an object ("Asseyez-vous"). */
const FR_COMMANDS = `
  rendez|abonnez|adressez|amusez|asseyez|assurez|connectez|dépêchez|détendez|inscrivez|installez|levez|méfiez|
  mettez|occupez|préparez|présentez|rappelez|renseignez|reposez|servez|souvenez|taisez|tenez|ménagez|régalez|
  rassurez|protégez|soignez|calmez|concentrez|donnons|laissons|préparons|rappelons|retrouvons|voyons|dépêchons|
  asseyons|concentrons|réunissons`

/**
 * The inversion pattern allows one word before the verb, so "Où vas-tu" matches as "Où " plus
 * "vas-tu", and "Y a-t-il" as "Y ", "a-", "t-", "il". That freedom also lets in "toujours est-il"
 * and "faites-vous plaisir", hence their place in `statements`. "Nous" counts only after "-ons" or
 * "sommes". The "s" in `orNot` stands for the elided "si" in "s'il vient ou pas". The no-break
 * space in `mark` keeps the question mark on the same line as the last word.
 */
export const french: QuestionRules = {
  leaders: leaders(`
    alors|et|mais|bon|ok|okay|dis|dites|dis-moi|dites-moi|s'il te plaît|s'il vous plaît|pardon|excuse-moi|
    excusez-moi|donc|euh|eh|bah|ben|bref|écoute|écoutez`),
  strong: [
    // "Est-ce que", "Qu'est-ce qu'".
    /^(?:qu['’])?est-ce qu/iu,
    // "Peux-tu", "Y a-t-il", "Sommes-nous", but not "Allez-y" or "Attendez-nous".
    new RegExp(
      `^(?:\\p{L}+\\s+)?(?!${alternatives(FR_COMMANDS)}-)\\p{L}+-(?:t-)?` +
        '(?:tu|vous|ils?|elles?|on|je|(?<=(?:ons|sommes)-)nous)(?!\\p{L})',
      'iu',
    ),
    end(`non|hein|d'accord|ok|okay|c'est ça`, `n'est-ce pas|tu crois|vous croyez`),
    orNot('ou pas|ou non', 'si|s'),
  ],
  wh: start(`
    qui|quoi|où|quand|pourquoi|comment|combien|quel|quelle|quels|quelles|lequel|laquelle|lesquels|lesquelles`),
  ask: start(`
    tu peux|vous pouvez|tu pourrais|vous pourriez|tu sais|vous savez|tu veux|vous voulez|tu as|vous avez|
    c'est quoi|ça va|on peut|on va|tu viens|vous venez`),
  statements: [
    reply('merci|merci beaucoup|parfait|super|très bien|bien sûr|entendu|compris|exactement|volontiers|avec plaisir'),
    start(`
      faites-vous plaisir|faites-vous confiance|faites-vous aider|portez-vous bien|toujours est-il|ainsi soit-il|
      encore faut-il|tu as raison|vous avez raison|ça va aller|ça va mieux|
      quelle belle|quelle bonne|quelle chance|quel plaisir|quel dommage|merci, non`),
  ],
  mark: '\u00a0?',
}

/**
 * Accents carry the distinction here, because the patterns ignore case but not accents: "qué" and
 * "cómo" are cues while "que" and "como" are not, and "si" in `orNot` does not match "sí". "Está
 * bien" is a statement only when it is the whole sentence; "Está bien si voy" still matches `ask`.
 */
export const spanish: QuestionRules = {
  leaders: leaders(`
    y|pero|bueno|vale|oye|oiga|ok|okay|entonces|dime|dígame|perdón|perdona|disculpa|disculpe|por favor|pues|
    mira|mire|eh|hola`),
  strong: [/^¿/u, end('no|verdad|vale|cierto|de acuerdo|ok|okay', 'sí o no'), orNot('o no', 'si|sea|quieras')],
  wh: start(`
    qué|quién|quiénes|dónde|adónde|cuándo|por qué|cómo|cuánto|cuánta|cuántos|cuántas|cuál|cuáles|de dónde|
    a qué hora`),
  ask: start(`
    puedes|puede|podrías|podría|pueden|podéis|sabes|sabe|sabéis|tienes|tiene|quieres|quiere|vas a|vienes|
    me puedes|me podrías|nos puedes|te puedo|se puede|está bien|estás`),
  statements: [
    reply('gracias|muchas gracias|claro|perfecto|genial|muy bien|exacto|entendido|por supuesto|estupendo'),
    start(`
      tienes razón|tiene razón|tienes que|tiene que|tiene sentido|puede ser|puede que|quiere decir|qué bien|qué bueno|
      qué pena|qué lástima|qué alegría|qué ilusión|gracias, no|por ahora, no|de momento, no`),
    /^está bien$/iu,
  ],
  opening: '¿',
}

/**
 * Longer phrases in `statements` narrow shorter cues: "È possibile entrare" matches `ask` alone,
 * while "È possibile che piova" also matches "è possibile che". "Grazie, no" is listed because
 * "no" after a comma is otherwise a tag, and `reply` covers only words of assent.
 */
export const italian: QuestionRules = {
  leaders: leaders('e|ma|allora|ok|okay|senti|senta|scusa|scusi|dimmi|mi dica|per favore|quindi|beh|ehi|ciao|dai'),
  strong: [end('vero|no|giusto|va bene|ok|okay', 'sì o no'), orNot('o no', 'se|sia')],
  wh: start(`
    chi|che cosa|cosa|dove|quando|perché|come|quanto|quanta|quanti|quante|quale|quali|di dove|a che ora`),
  ask: start(`
    puoi|può|potresti|potrebbe|potete|sai|sa|sapete|hai|ha|avete|vuoi|vuole|volete|mi puoi|
    mi potresti|ti va|si può|è possibile`),
  statements: [
    reply('grazie|grazie mille|certo|perfetto|benissimo|capito|esatto|volentieri|ottimo|va bene'),
    start(`
      hai ragione|ha ragione|avete ragione|può darsi|può essere|può andare|ha detto che|hai fatto bene|
      è possibile che|come se|come da|come concordato|come promesso|come sempre|come no|come ti dicevo|
      come dicevo|chi lo sa|grazie, no|per ora, no`),
  ],
}

/**
 * Verb forms are matched whole, without stemming: "pode" does not match "podemos" or "poderia", so
 * each form and person needs its own entry. "Pode", "tem" and "quer" also begin fixed phrases such
 * as "pode ser", "tem que" and "quer dizer", which `statements` lists.
 */
export const portuguese: QuestionRules = {
  leaders: leaders('e|mas|então|ok|okay|olha|olhe|diz|diga|me diz|me diga|por favor|desculpa|desculpe|bom|ei|oi|tá'),
  strong: [end('não|né|certo|verdade|tá bom|ok|okay', 'sim ou não'), orNot('ou não', 'se|independentemente')],
  wh: start(`
    quem|o que|onde|aonde|quando|por que|por quê|como|quanto|quanta|quantos|quantas|qual|quais|de onde|
    a que horas`),
  ask: start(`
    você pode|vocês podem|pode|podes|podia|poderia|poderias|você sabe|sabe|sabes|tem|tens|você tem|vai|vais|
    você vai|você quer|quer|queres|dá para|dá pra|é possível|está tudo`),
  statements: [
    reply('obrigado|obrigada|muito obrigado|muito obrigada|claro|perfeito|ótimo|entendi|combinado|beleza|exato'),
    start(`
      pode ser|pode deixar|você tem razão|tem razão|tens razão|tem que|tem de|tens que|tens de|como combinado|
      como sempre|quem sabe|quer dizer|obrigado, não|obrigada, não|por enquanto, não`),
  ],
}

/**
 * "Da" and "nu" are in both `leaders` and `answers`. In "Da, pot veni" the leader pattern takes
 * "Da, ", "pot" then matches `ask`, and `answers` finds the "Da" that marks the sentence as a
 * reply. Removing either word from `leaders` would leave `answers` nothing to find.
 */
export const romanian: QuestionRules = {
  leaders: leaders('și|dar|deci|bine|ok|okay|ascultă|ascultați|spune|spuneți|te rog|vă rog|scuze|scuzați|salut|da|nu'),
  strong: [start('oare'), end('nu|așa e|corect|bine|ok|okay', 'nu-i așa'), orNot('sau nu', 'dacă|indiferent')],
  wh: start('cine|pe cine|cui|ce anume|unde|când|de ce|cum|cât|câtă|câți|câte|care|de unde|încotro|la ce oră'),
  ask: start(`
    poți|puteți|pot|ai putea|ați putea|știi|știți|vrei|vreți|ai|aveți|este posibil|e posibil|mergi|vii|veniți`),
  answers: answers('da|nu'),
  statements: [
    reply('mulțumesc|mersi|perfect|sigur|desigur|exact|am înțeles'),
    start('ai dreptate|aveți dreptate|cum am stabilit|cum am vorbit|cât de frumos|cine știe|ai grijă|mulțumesc, nu'),
  ],
}
