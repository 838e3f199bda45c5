/** Strips the timestamps and tags that the model adds to a transcript. */

const TIME = String.raw`\d{1,2}:\d{2}:\d{2}(?:[.,]\d{3})?`
/** The timing line of a subtitle. */
const TIME_RANGE_LINES = new RegExp(String.raw`^\s*${TIME}\s*-->\s*${TIME}.*\n?`, 'gm')
const TIME_LINES = /^\s*\d{1,2}:\d{2}(?::\d{2})?(?:[.,]\d{3})?[^\S\n]*$\n?/gm

export function stripTimestamps(text: string): string {
  // A transcript that is only a time, such as "10:30", was really dictated.
  if (/^\s*\d{1,2}:\d{2}\s*$/.test(text)) return text.trim()
  return text.replace(TIME_RANGE_LINES, '').replace(TIME_LINES, '').trim()
}

/** The model is asked to wrap a translation in this element. A truncated response lacks the closing tag. */
export const stripTranslationWrapper = (text: string): string =>
  /<final_translation>(.*?)(?:<\/final_translation>|$)/s.exec(text)?.[1]?.trim() ?? text
