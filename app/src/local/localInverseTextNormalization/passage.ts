import type { NumberLanguage, NumberSegment } from './numberLanguage'
import { readSegments } from './numberPhrases'
import { joined, nearFigure, spacedOrHyphenated, tokenize, type WordToken } from './words'

/** One replacement of a stretch of the text. */
export interface TextEdit {
  start: number
  end: number
  replacement: string
}

/** A text with its words and number phrases, as every rule sees it. */
export interface Passage {
  text: string
  language: NumberLanguage
  tokens: WordToken[]
  segments: NumberSegment[]
}

/** What a rule made of the number at hand, and the index of the next number to look at. */
export interface Outcome {
  edit?: TextEdit
  next: number
}

export function readPassage(text: string, language: NumberLanguage): Passage {
  const tokens = tokenize(text)
  return { text, language, tokens, segments: readSegments(text, tokens, language) }
}

/** Whether no word stands between two numbers and they were said in one breath. */
export const backToBack = ({ text }: Passage, a: NumberSegment | undefined, b: NumberSegment | undefined): boolean =>
  a !== undefined && b?.start === a.end && joined(text, a.lastToken, b.firstToken)

export const wordFollows = ({ text, tokens }: Passage, segment: NumberSegment): boolean =>
  spacedOrHyphenated(text, segment.lastToken, tokens[segment.end])

export const unitFollows = (passage: Passage, segment: NumberSegment): boolean =>
  wordFollows(passage, segment) && passage.language.units(passage.tokens[segment.end]?.norm ?? '')

/** As `unitFollows`, units of several words included ("p.m.", "pour cent"). */
export const beforeUnit = (passage: Passage, segment: NumberSegment): boolean =>
  unitFollows(passage, segment) || rawUnitFollows(passage, segment)

export const rawUnitFollows = ({ text, language }: Passage, segment: NumberSegment): boolean =>
  language.unitsRaw?.test(text.slice(segment.lastToken.end)) === true

export const besideFigure = ({ text }: Passage, first: NumberSegment, last: NumberSegment): boolean =>
  nearFigure(text, first.firstToken.start, last.lastToken.end)
