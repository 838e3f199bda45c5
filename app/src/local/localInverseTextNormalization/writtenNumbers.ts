import type { NumberLanguage, NumberSegment } from './numberLanguage'

export const pad2 = (value: number): string => String(value).padStart(2, '0')

/** Groups digits only from 10000 up, so that years get no separator. */
export const formatInteger = (value: number, { groupSeparator }: NumberLanguage): string =>
  value < 10_000 ? String(value) : String(value).replace(/\B(?=(?:\d{3})+$)/g, groupSeparator)

/** Whole millions and more keep their scale word as it was spoken ("5 million"). */
export function formatCardinal(segment: NumberSegment, language: NumberLanguage): string {
  const { value, words, lastKind, lastScale, lastToken } = segment
  const keepsScale = lastKind === 'scale' && lastScale >= 1_000_000 && words > 1 && value % lastScale === 0
  return keepsScale ? `${formatInteger(value / lastScale, language)} ${lastToken.text}` : formatInteger(value, language)
}
