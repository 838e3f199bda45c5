/** Takes off a transcript what the model added around the words. */

const TIME = String.raw`\d{1,2}:\d{2}:\d{2}(?:[.,]\d{3})?`
/** The first line of a subtitle. */
const TIME_RANGE_LINES = new RegExp(String.raw`^\s*${TIME}\s*-->\s*${TIME}.*\n?`, 'gm')
const TIME_LINES = /^\s*\d{1,2}:\d{2}(?::\d{2})?(?:[.,]\d{3})?[^\S\n]*$\n?/gm

export function stripTimestamps(text: string): string {
  // Somebody who says nothing but "ten thirty" means the time.
  if (/^\s*\d{1,2}:\d{2}\s*$/.test(text)) return text.trim()
  return text.replace(TIME_RANGE_LINES, '').replace(TIME_LINES, '').trim()
}

/** A translation is asked for inside this element; an answer that was cut off lacks its end. */
export const stripTranslationWrapper = (text: string): string =>
  /<final_translation>(.*?)(?:<\/final_translation>|$)/s.exec(text)?.[1]?.trim() ?? text
