/** The reply that every service gives to an Ask question, unless a test overrides it. */
export const ASK_ANSWER = {
  action: 'show_answer',
  content: 'The local services have no language model, so they cannot answer questions or rewrite text.',
}
