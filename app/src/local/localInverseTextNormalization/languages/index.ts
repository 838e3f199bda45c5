import type { NumberLanguage } from '../numberLanguage'
import { cyrillic } from './cyrillic'
import { danish } from './danish'
import { dutch } from './dutch'
import { english } from './english'
import { french } from './french'
import { german } from './german'
import { polish } from './polish'
import { guessedSpanish, spanish } from './spanish'

/** The number rules by speech language. */
export const LANGUAGES: ReadonlyMap<string, NumberLanguage> = new Map([
  ['en', english],
  ['de', german],
  ['ru', cyrillic],
  ['uk', cyrillic],
  ['fr', french],
  ['es', spanish],
  ['nl', dutch],
  ['da', danish],
  ['pl', polish],
])

/** The number rules where the language is only guessed from the text. */
export const GUESSED_LANGUAGES: ReadonlyMap<string, NumberLanguage> = new Map([...LANGUAGES, ['es', guessedSpanish]])
