/** What every service answers to a question to Ask, unless a test gives another answer. */
export const ASK_ANSWER = {
  action: 'show_answer',
  content: 'The local services have no language model, so they cannot answer questions or rewrite text.',
}
