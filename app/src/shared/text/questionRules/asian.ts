import { answers, end, leaders, orNot, type QuestionRules, start } from './patterns'

const NO_LETTER = '(?!\\p{L})'
/** Devanagari writes vowels as combining marks, so a mark continues the word. */
const NO_LETTER_OR_MARK = '(?![\\p{L}\\p{M}])'
/** For scripts that write words without spaces. */
const NO_EDGE = ''

export const turkish: QuestionRules = {
  leaders: leaders(`
    ve|ama|peki|tamam|ok|okey|bak|bakın|söyle|söyleyin|lütfen|pardon|affedersiniz|merhaba|evet|hayır|hani|şey`),
  strong: [
    // "Yarın gelecek misin": the particle, with or without a personal ending.
    /(?<!\p{L})m[iıuü](?:s[iıuü]n|s[iıuü]n[iıuü]z|y[iıuü][mz]|d[iıuü]r|yd[iıuü]|ym[iıuü]ş)?$/iu,
    /(?<=^|\s)ya da değil$/iu,
  ],
  wh: start(`
    kim|kimi|kime|kimin|nerede|nereye|nereden|ne zaman|neden|niçin|niye|nasıl|kaç|kaçta|hangi|hangisi|ne kadar|
    ne yapıyorsun|ne oldu|ne var`),
  statements: [start('ne kadar güzel|ne zaman istersen|nasıl istersen|kim bilir|kimi zaman|ne var ki')],
}

export const vietnamese: QuestionRules = {
  leaders: leaders('và|nhưng|vậy|thế|ok|okay|này|nghe này|nói đi|làm ơn|xin lỗi|chào|vâng|dạ|ừ|ờ'),
  strong: [
    /(?<=\s)(?:à|hả|nhỉ|chứ)$/iu,
    // On their own these mean "no" and "not yet". After "I don't know" they do not form a question either.
    /(?<=\s)(?=(?:không|chưa)$)(?<!(?<!\p{L})(?:không biết|không chắc|xem)\s.*)(?:không|chưa)/iu,
    // A question word at the end, unless the sentence is negated: "Tôi không đi đâu".
    /^(?!.*(?<!\p{L})(?:không|chưa|chẳng|bất kỳ|bất cứ)\s).*(?<!\p{L})(?:ở đâu|đâu|gì|nào|bao nhiêu|mấy giờ|khi nào|thế nào|ra sao|làm sao)$/iu,
  ],
  wh: start(`
    ai|cái gì|gì|đâu|ở đâu|khi nào|bao giờ|tại sao|vì sao|sao|như thế nào|thế nào|bao nhiêu|mấy|có phải|làm sao|
    làm thế nào`),
  // "Ai cũng biết", "Bao giờ cũng được": with "cũng", a question word means "any".
  statements: [/^\p{L}+(?:\s\p{L}+)?\s+cũng\s/iu, start('mấy hôm nay')],
}

export const arabic: QuestionRules = {
  leaders: leaders('و|لكن|إذن|حسناً|حسنا|طيب|اسمع|اسمعي|قل لي|قولي لي|من فضلك|لو سمحت|عفواً|عفوا|مرحبا|نعم|لا|يا'),
  strong: [start('هل|أليس|ألا', NO_LETTER), end('صح|صحيح|حسنا', 'أليس كذلك|ولا لا'), orNot('أم لا', 'إذا|إن|كان')],
  wh: start('ماذا|من|أين|متى|لماذا|كيف|كم|أي|أيّ|ما هو|ما هي|ما الذي|منذ متى|إلى أين|من أين', NO_LETTER),
  ask: start('هل يمكنك|هل تستطيع|ممكن|يمكنك|تستطيع|أتستطيع|أيمكنك', NO_LETTER),
  answers: answers('نعم|لا'),
  // "من" is also "from".
  statements: [
    start(`
      من الأفضل|من الممكن|من المحتمل|من المهم|من الضروري|من المستحسن|من الصعب|من أجل|من خلال|من ناحية|من جهة|
      من الآن|كم أنا|أي خدمة`),
  ],
  mark: '؟',
}

export const hindi: QuestionRules = {
  leaders: leaders(`
    और|लेकिन|तो|अच्छा|ठीक है|ओके|सुनो|सुनिए|बताओ|बताइए|कृपया|माफ़ कीजिए|माफ कीजिए|नमस्ते|हाँ|हां|नहीं|अरे`),
  strong: [start('क्या', NO_LETTER_OR_MARK), /(?<=\s)(?:ना|न|क्या)$/u, orNot('या नहीं', 'पता|मालूम')],
  wh: start(
    `कौन|किसे|किसको|किसका|किसकी|किसके|कहाँ|कहां|कब|क्यों|कैसे|कैसा|कैसी|कितना|कितने|कितनी|कौनसा|कौन सा|किधर`,
    NO_LETTER_OR_MARK,
  ),
  statements: [start('कितना सुंदर|कितना अच्छा|कैसे भी')],
}

export const japanese: QuestionRules = {
  strong: [/(?:(?<!かどう)か|かな|かしら|かい|だい)$/u],
  wh: start(
    '何|なに|なん|誰|だれ|どこ|いつ|なぜ|どうして|どう|どれ|どの|どんな|いくら|いくつ|どちら|どっち',
    // "いつも", "いつでも", "誰か" and "どうぞ" are not question words; "どこから" is.
    '(?!(?:で|して)?[もかぞ](?!ら))',
  ),
  statements: [
    start(
      'なぜなら|なんとか|なんとなく|なんだか|なんて|何らか|何とか|何より|何卒|どうせ|どうやら|どうにか|どんなに',
      NO_EDGE,
    ),
    // "何度も", "何人か".
    /^何[度回人年日個件][もか](?!ら)/u,
  ],
  mark: '？',
}

export const chinese: QuestionRules = {
  strong: [
    /[吗嗎]$/u,
    // "我在开会呢" describes an ongoing action; "你在干什么呢" is a question.
    /(?=呢$)(?<!(?:在|着|著|还|還)[^什甚哪怎谁誰几幾多]*)呢/u,
    // Not after "I don't know whether" or "no matter whether".
    /(?<!(?:不知道|不确定|不確定|不清楚|不管|不论|不論|无论|無論)[^，,]{0,12})(?:是不是|有没有|有沒有|能不能|好不好|对不对|對不對|行不行|可不可以|要不要|会不会|會不會|想不想|去不去|来不来|來不來)/u,
  ],
  wh: start(
    '谁|誰|什么|什麼|哪里|哪裡|哪儿|哪兒|哪个|哪個|为什么|為什麼|怎么|怎麼|怎样|怎樣|多少|几点|幾點',
    // "什么都可以", "谁也不知道".
    '(?!时候都|時候都|[都也])',
  ),
  statements: [start('多少有点|多少有點|哪里哪里|哪裡哪裡', NO_EDGE)],
  mark: '？',
}

/** All Hangul syllables with the given final consonant. */
const endingIn = (final: 'ㄴ' | 'ㅂ') =>
  `[${Array.from({ length: 399 }, (_, i) => String.fromCodePoint(0xac00 + 28 * i + { ㄴ: 4, ㅂ: 17 }[final])).join('')}]`

export const korean: QuestionRules = {
  strong: [
    /(?:냐|죠|지요|는지|할래요?|어때요?|맞지)$/u,
    // "갈까요" and "합니까" are questions; "바쁘니까요" gives a reason.
    new RegExp(`(?:(?<!니|아)|(?<=${endingIn('ㅂ')}니))까요?$`, 'u'),
    // "바쁜가요" is a question; "가요" alone is the verb "to go".
    new RegExp(`(?<=${endingIn('ㄴ')})가요$`, 'u'),
    // Excludes verbs and nouns with the same ending: "만나요", "일어나요", "언니".
    /(?<!만|끝|각|억|어|떠|화|신)나요$/u,
    /(?<!머|언|아|테)니$/u,
  ],
  wh: start('누구|누가|무엇|뭐|무슨|어디|언제|왜|어떻게|얼마|몇|어느|어떤', NO_EDGE),
  statements: [
    start(
      `
      언제나|언제든|누구나|누구든|어디나|어디든|어디서든|무엇이든|뭐든|얼마든|왜냐|몇 가지|어느 날|어느 정도|
      어느 쪽이든|얼마 안`,
      NO_EDGE,
    ),
  ],
}
