const MARKS_AFTER_COLON = /([:：])[ \t]*[.!?…,;。！？]+(?=["'’”»)\]]*(?:\s|$))/g

/** Removes stray punctuation that a model or an earlier step put directly after a closing colon. */
export function dropPunctuationAfterColon(text: string): string {
  return text ? text.replace(MARKS_AFTER_COLON, '$1') : text
}
