const REWRITE_REQUEST = /^Process the following transcribed text.*:\n\n/m

/** There is no language model here: a dictation comes back as it is, without the request and the context before it. */
export const echo = (message = ''): string => message.split(REWRITE_REQUEST).at(-1) ?? ''
