import type { NumberLanguage, NumberSegment } from './numberLanguage'
import { readSegments } from './numberPhrases'
import { joined, nearFigure, spacedOrHyphenated, tokenize, type WordToken } from './words'

/** A replacement of one range of the text. */
export interface TextEdit {
  start: number
  end: number
  replacement: string
}

/** A text with its words and number phrases: the input of every rule. */
export interface Passage {
  text: string
  language: NumberLanguage
  tokens: WordToken[]
  segments: NumberSegment[]
}

/** A rule's edit, if any, and the index of the next number to process. */
export interface Outcome {
  edit?: TextEdit
  next: number
}

export function readPassage(text: string, language: NumberLanguage): Passage {
  const tokens = tokenize(text)
  return { text, language, tokens, segments: readSegments(text, tokens, language) }
}

/** Whether two numbers are adjacent, with only spaces or a hyphen between them. */
export const backToBack = ({ text }: Passage, a: NumberSegment | undefined, b: NumberSegment | undefined): boolean =>
  a !== undefined && b?.start === a.end && joined(text, a.lastToken, b.firstToken)

export const wordFollows = ({ text, tokens }: Passage, segment: NumberSegment): boolean =>
  spacedOrHyphenated(text, segment.lastToken, tokens[segment.end])

export const unitFollows = (passage: Passage, segment: NumberSegment): boolean =>
  wordFollows(passage, segment) && passage.language.units(passage.tokens[segment.end]?.norm ?? '')

/** Like `unitFollows`, but also accepts units such as "p.m." and "pour cent". */
export const beforeUnit = (passage: Passage, segment: NumberSegment): boolean =>
  unitFollows(passage, segment) || rawUnitFollows(passage, segment)

export const rawUnitFollows = ({ text, language }: Passage, segment: NumberSegment): boolean =>
  language.unitsRaw?.test(text.slice(segment.lastToken.end)) === true

export const besideFigure = ({ text }: Passage, first: NumberSegment, last: NumberSegment): boolean =>
  nearFigure(text, first.firstToken.start, last.lastToken.end)
