import { cleanupDisfluencies } from './disfluencyCleanup'
import { punctuateQuestions } from './questionPunctuation'
import { guessTextLanguage } from './textLanguageGuess'

/** Finishes an on-device dictation: removes fillers, then adds question marks, a final full stop and capitals. */
export function cleanupLocalTranscript(
  text: string | null | undefined,
  options: { language?: string | null } = {},
): string {
  const given = text ?? ''
  const chosen = options.language === 'auto' ? null : options.language
  const guess = chosen ? null : guessTextLanguage(given)
  // Short Portuguese text is easily mistaken for Spanish or Hungarian, which would remove its "um" as a filler.
  const fillerLanguage = chosen || (guess && ['en', 'de', 'pt'].includes(guess) ? guess : null)

  const spaced = given.replaceAll('\u00a0', ' ').replace(/[ \t]{2,}/g, ' ')
  const cleaned = cleanupDisfluencies(spaced.trim(), { language: fillerLanguage })
  return (
    punctuateQuestions(cleaned, chosen)
      .replace(/(?<=[\p{L}\p{N}])$/u, '.')
      // An e-mail address that opens a paragraph keeps its case.
      .replace(/(?<=^|\n\n)\p{Ll}(?!\S*@)/gu, (letter) => letter.toUpperCase())
  )
}
