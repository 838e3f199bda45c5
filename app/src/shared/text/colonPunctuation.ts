const MARKS_AFTER_COLON = /([:：])[ \t]*[.!?…,;。！？]+(?=["'’”»)\]]*(?:\s|$))/g

/** A colon already ends its phrase, so the marks go that a model or an earlier step put right behind it. */
export function dropPunctuationAfterColon(text: string): string {
  return text ? text.replace(MARKS_AFTER_COLON, '$1') : text
}
