/** Takes out what live recognisers invent over silence and noise: outros of videos, subtitle credits, stray courtesies. */
import { normalizeText } from '../../shared/text/phrases'
import { escapePattern } from '../../utils/escapePattern'
import { countForeignCharacters, hasForeignScript, isLatinInCyrillicDictation } from './foreignScripts'
import { hasRepeatedRun } from './repeatedWords'
import { HARD_ARTIFACT_PHRASES, SOFT_ARTIFACT_PHRASES } from './whisperHallucinationPhrases'

/** What a text as a whole may be. Only some kinds are surely invented; the others are left to the cleanup. */
const KINDS = {
  hard: { isArtifact: true, confidence: 1 },
  soft: { isArtifact: true, confidence: 0.7 },
  soft_ambiguous: { isArtifact: false, confidence: 0.3 },
  repetition: { isArtifact: false, confidence: 0.6 },
  script_mismatch: { isArtifact: true, confidence: 0.65 },
  script_mismatch_partial: { isArtifact: false, confidence: 0.4 },
}
type ArtifactCategory = keyof typeof KINDS

export interface ArtifactClassification {
  isArtifact: boolean
  /** From 0 to 1. */
  confidence: number
  category: ArtifactCategory | null
}

interface ClassifierOptions {
  /** It is a whole turn or line, not a piece of one. */
  isStandaloneTurn?: boolean
  /** How many equal turns came in a row, with this one. */
  repeatedCount?: number
  /** Its script does not fit the dictation's language. */
  languageMismatch?: boolean
  contextLanguageCode?: string | null
}

export interface ArtifactSanitizerResult {
  text: string
  /** Nothing is left. */
  drop: boolean
  removedArtifacts: string[]
  /** How sure the surest finding is, from 0 to 1. */
  artifactScore: number
  reasons: (ArtifactCategory | 'empty' | 'inline_hard' | 'soft_repeated')[]
  /** Turns or lines that were kept although they resemble artifacts. */
  ambiguousArtifactCount: number
}

const EMPTY: ArtifactSanitizerResult = {
  text: '',
  drop: true,
  removedArtifacts: [],
  artifactScore: 1,
  reasons: ['empty'],
  ambiguousArtifactCount: 0,
}

const END_MARK = '[.!?。！？]'
const FINAL_MARKS = new RegExp(`(?<!${END_MARK})${END_MARK}+$`)

/** The form in which the phrases are listed. */
const normalizeForMatch = (text: string) => normalizeText(text).toLowerCase().replace(FINAL_MARKS, '')

export function isLikelyWhisperArtifactText(text: string, options: ClassifierOptions = {}): ArtifactClassification {
  const category = categoryOf(text, options)
  return category ? { ...KINDS[category], category } : { isArtifact: false, confidence: 0, category }
}

function categoryOf(
  text: string,
  { isStandaloneTurn, repeatedCount = 1, languageMismatch, contextLanguageCode = null }: ClassifierOptions,
): ArtifactCategory | null {
  const phrase = normalizeForMatch(text)
  if (HARD_ARTIFACT_PHRASES.has(phrase)) return 'hard'
  if (SOFT_ARTIFACT_PHRASES.has(phrase) && isStandaloneTurn)
    return repeatedCount >= 2 || languageMismatch ? 'soft' : 'soft_ambiguous'
  if (hasInternalRepetition(text)) return 'repetition'

  const foreign = countForeignCharacters(text)
  if (!foreign || !(languageMismatch || hasForeignScript(text, contextLanguageCode))) return null
  return foreign / text.replace(/\s/g, '').length > 0.5 ? 'script_mismatch' : 'script_mismatch_partial'
}

function hasInternalRepetition(text: string): boolean {
  const words = normalizeText(text).toLowerCase().split(' ')
  return [1, 2].some((length) => hasRepeatedRun(words, { length, times: 3 }))
}

const isMismatched = (text: string, language: string | null) =>
  hasForeignScript(text, language) || isLatinInCyrillicDictation(text, language)

/** Judges one turn of a recogniser as a whole. `previousText` is what came before it. */
export function sanitizeLiveTurn(
  text: string,
  { previousText = '', latestLanguageCode = null }: { previousText?: string; latestLanguageCode?: string | null } = {},
): ArtifactSanitizerResult {
  if (!text.trim()) return EMPTY
  const phrase = normalizeForMatch(text)
  const lines = previousText.split('\n').map(normalizeForMatch).filter(Boolean)
  const { isArtifact, confidence, category } = isLikelyWhisperArtifactText(text, {
    isStandaloneTurn: true,
    repeatedCount: lines.length - lines.findLastIndex((line) => line !== phrase),
    languageMismatch: isMismatched(text, latestLanguageCode),
    contextLanguageCode: latestLanguageCode,
  })
  return {
    text: isArtifact ? '' : text,
    drop: isArtifact,
    removedArtifacts: isArtifact ? [text] : [],
    artifactScore: confidence,
    reasons: category ? [category] : [],
    ambiguousArtifactCount: category && !isArtifact ? 1 : 0,
  }
}

/** Screens the whole transcript of a recording. */
export function sanitizeFullLiveTranscript(
  text: string,
  { languageCode = null }: { languageCode?: string | null } = {},
): ArtifactSanitizerResult {
  if (!text.trim()) return EMPTY
  const removedArtifacts: string[] = []
  const findings: [reason: ArtifactSanitizerResult['reasons'][number], confidence: number][] = []
  let ambiguousArtifactCount = 0

  const lines = stripInlineHardArtifacts(text, removedArtifacts).split('\n')
  if (removedArtifacts.length) findings.push(['inline_hard', KINDS.hard.confidence])

  const judged = lines.filter((line) => {
    if (!line.trim()) return true
    const { isArtifact, confidence, category } = isLikelyWhisperArtifactText(line, {
      isStandaloneTurn: true,
      languageMismatch: isMismatched(line, languageCode),
      contextLanguageCode: languageCode,
    })
    if (category) findings.push([category, confidence])
    if (isArtifact) removedArtifacts.push(line.trim())
    else if (category) ambiguousArtifactCount++
    return !isArtifact
  })

  const phrases = judged.map(normalizeForMatch)
  const kept = judged.filter((line, index) => {
    const phrase = phrases[index] ?? ''
    if (phrase !== phrases[index - 1] || !SOFT_ARTIFACT_PHRASES.has(phrase)) return true
    findings.push(['soft_repeated', KINDS.soft.confidence])
    removedArtifacts.push(line.trim())
    return false
  })

  const left = kept.join('\n').trim()
  return {
    text: left,
    drop: !left,
    removedArtifacts,
    artifactScore: findings.reduce((highest, [, confidence]) => Math.max(highest, confidence), 0),
    reasons: [...new Set(findings.map(([reason]) => reason))],
    ambiguousArtifactCount,
  }
}

/** The marks that open a line go with its first sentence. */
const SENTENCE = /[.!?。！？]*[^.!?。！？]+[.!?。！？]*/g

/** Takes the listed phrases out of each line, where they are a sentence or the end of one. */
function stripInlineHardArtifacts(text: string, removed: string[]): string {
  const lines = text.split('\n').map((line) => {
    const spoken = line.replace(SENTENCE, (sentence) => {
      if (!HARD_ARTIFACT_PHRASES.has(normalizeForMatch(sentence.replace(/^[.!?。！？]+/, '')))) return sentence
      removed.push(sentence.trim())
      return ''
    })
    return stripTrailingHardArtifactPhrases(spoken, removed)
      .replace(/(?<![ \t])[ \t]+(?=[!?。！？]|\.(?![\p{L}\p{N}]))/gu, '')
      .replace(/[ \t]{2,}/g, ' ')
      .trim()
  })
  return lines
    .join('\n')
    .replace(/\n{3,}/g, '\n\n')
    .trim()
}

/** Shorter phrases, and those without such a word, also end sentences that people say. */
const TELLING_WORDS = new RegExp(
  'продолжение следует|to be continued|watch|subscribe|subtitle|caption|channel|video|like|просмотр|перегляд|субтитр|' +
    'подпис|канал|абонирайте|구독|시청|观看|視聴|チャンネル|gracias por ver|suscríbete|assistir|inscreva|regard|abonne|' +
    'visione|guardato|iscriviti|zuschauen|oglądanie|subskrybuj|katsoit',
)

/** Longest first. */
const INLINE_REMOVABLE_HARD_ARTIFACT_PHRASES = [...HARD_ARTIFACT_PHRASES]
  .filter((phrase) => phrase.length >= 10 && TELLING_WORDS.test(phrase))
  .sort((one, other) => other.length - one.length)

const SEPARATOR = '[\\s.!?;:—–-]'
/** Looks back from the end: a search from the start would try all phrases behind every word. */
const TRAILING_PHRASE = new RegExp(
  `$(?<=((?:^|${SEPARATOR}+)` +
    `(${INLINE_REMOVABLE_HARD_ARTIFACT_PHRASES.map(escapePattern).join('|').replaceAll(' ', '\\s+')})${END_MARK}*))`,
  'iu',
)

function stripTrailingHardArtifactPhrases(line: string, removed: string[]): string {
  let rest = line
  for (let found = TRAILING_PHRASE.exec(rest); found; found = TRAILING_PHRASE.exec(rest)) {
    const [, end = '', phrase = ''] = found
    removed.push(phrase)
    rest = rest.slice(0, rest.length - end.length).trimEnd()
  }
  return rest
}
