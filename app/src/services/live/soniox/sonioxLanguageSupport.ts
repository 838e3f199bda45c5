/*
 * Reduces a list of language codes to at most five distinct ones found in a fixed list, and tests
 * a single code by the same route, so both give the same verdict.
 */
import { distinctLanguages } from '../liveSessionUtils'

const SONIOX_LANGUAGE_CODES: readonly string[] = Object.freeze(
  (
    'af sq ar az eu be bn bs bg ca zh hr cs da nl en et fi fr gl de el gu he hi hu id it ja kn ' +
    'kk ko lv lt mk ms ml mr no fa pl pt pa ro ru sr sk sl es sw sv tl ta te th tr uk ur vi cy'
  ).split(' '),
)

const SONIOX_LANGUAGE_SET = new Set(SONIOX_LANGUAGE_CODES)

/** The expected languages in Soniox's format. */
export const normalizeSonioxLanguageHints = (codes?: unknown, maxHints = 5): string[] =>
  distinctLanguages(codes)
    .filter((code) => SONIOX_LANGUAGE_SET.has(code))
    .slice(0, maxHints)

/**
 * Wrapped in a list, the code is normalised before the lookup.
 */
export const isSonioxLanguageSupported = (code: unknown): boolean => normalizeSonioxLanguageHints([code]).length > 0
