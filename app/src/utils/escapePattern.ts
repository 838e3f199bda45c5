/** The text as a part of a pattern in which none of its characters has a meaning. */
export const escapePattern = (text: string) => text.replace(/[\\^$.*+?()[\]{}|/]/g, '\\$&')
