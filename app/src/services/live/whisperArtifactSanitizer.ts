/**
 * Removes text that live recognisers hallucinate during silence or noise: video outros, subtitle credits, stray thanks.
 */
import { normalizeText } from '../../shared/text/phrases'
import { escapePattern } from '../../utils/escapePattern'
import { countForeignCharacters, isLatinInCyrillicDictation, type SpokenLanguages } from './foreignScripts'
import { hasRepeatedRun } from './repeatedWords'
import { HARD_ARTIFACT_PHRASES, SOFT_ARTIFACT_PHRASES } from './whisperHallucinationPhrases'

/** The categories of a whole text. Only those with `isArtifact` are removed; the rest are left to the cleanup model. */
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

interface ClassifierOptions extends SpokenLanguages {
  /** The text is a whole turn or line, not part of one. */
  isStandaloneTurn?: boolean
  /** The number of identical turns in a row, including this one. */
  repeatedCount?: number
}

export interface ArtifactSanitizerResult {
  text: string
  /** True when no text is left. */
  drop: boolean
  removedArtifacts: string[]
  /** The highest confidence of any finding, from 0 to 1. */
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

/** Converts a text to the form used in the phrase lists. */
const normalizeForMatch = (text: string) => normalizeText(text).toLowerCase().replace(FINAL_MARKS, '')

export function isLikelyWhisperArtifactText(text: string, options: ClassifierOptions = {}): ArtifactClassification {
  const category = categoryOf(text, options)
  return category ? { ...KINDS[category], category } : { isArtifact: false, confidence: 0, category }
}

function categoryOf(
  text: string,
  { isStandaloneTurn, repeatedCount = 1, ...languages }: ClassifierOptions,
): ArtifactCategory | null {
  const phrase = normalizeForMatch(text)
  if (HARD_ARTIFACT_PHRASES.has(phrase)) return 'hard'
  const foreign = countForeignCharacters(text, languages)
  if (SOFT_ARTIFACT_PHRASES.has(phrase) && isStandaloneTurn) {
    const isCertain = repeatedCount >= 2 || foreign > 0 || isLatinInCyrillicDictation(text, languages)
    return isCertain ? 'soft' : 'soft_ambiguous'
  }
  if (hasInternalRepetition(text)) return 'repetition'
  if (!foreign) return null
  return foreign / text.replace(/\s/g, '').length > 0.5 ? 'script_mismatch' : 'script_mismatch_partial'
}

function hasInternalRepetition(text: string): boolean {
  const words = normalizeText(text).toLowerCase().split(' ')
  return [1, 2].some((length) => hasRepeatedRun(words, { length, times: 3 }))
}

/** Keeps or drops one recogniser turn as a whole. `previousText` is the transcript so far. */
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
    languageCode: latestLanguageCode,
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

/** Removes artifacts from the full transcript of a recording. */
export function sanitizeFullLiveTranscript(text: string, languages: SpokenLanguages = {}): ArtifactSanitizerResult {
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
      ...languages,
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

/** Punctuation at the start of a line belongs to its first sentence. */
const SENTENCE = /[.!?。！？]*[^.!?。！？]+[.!?。！？]*/g

/** Removes listed phrases that form a whole sentence or end a line. */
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

/** Only long phrases with one of these words are cut from the end of a line; others also end real sentences. */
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
/** Uses a look-behind from the end, because a forward search would try every phrase after every word. */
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
