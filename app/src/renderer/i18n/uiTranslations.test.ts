import { expect, it } from 'vitest'
import type { Texts } from './textsByLanguage'
import { uiTranslations } from './uiTranslations'

/** Each key with the placeholders and tags that its text must contain in every language. */
const outline = (texts: Texts): unknown =>
  Object.entries(texts).map(([key, text]) => [
    key,
    typeof text === 'string' ? text.match(/\{\{.*?\}\}|<\/?[a-z]\w* ?\/?>/gi)?.toSorted() : outline(text),
  ])

it('has the same keys, placeholders and tags in all languages', () => {
  expect(Object.keys(uiTranslations.en)).toContain('homeHeader')
  expect(outline(uiTranslations.fr)).toEqual(outline(uiTranslations.en))
  expect(outline(uiTranslations.de)).toEqual(outline(uiTranslations.en))
})

function* textsIn(texts: Texts, path = ''): Generator<[key: string, text: string]> {
  for (const [key, text] of Object.entries(texts)) {
    if (typeof text === 'string') yield [path + key, text]
    else yield* textsIn(text, `${path}${key}.`)
  }
}

/** English keeps both forms of the ellipsis and of the quotation marks. */
it.each([
  ['de', 'an ellipsis of three dots', /\.\.\./],
  ['de', 'no no-break space before an ellipsis', /[^\u00a0„]…/],
  ['de', 'quotation marks other than „ and “', /["”«»]/],
  ['fr', 'an ellipsis of three dots', /\.\.\./],
  ['fr', 'a space before an ellipsis', /[^«]\s…/],
  ['fr', 'quotation marks other than « and »', /["“”„]/],
  ['fr', 'no no-break space inside quotation marks', /«(?!\u00a0)|(?<!\u00a0)»/],
  // The Spanish greeting of the onboarding has its own rules.
  ['fr', 'no no-break space before a colon or another high mark', /(?<!¡[^!]*|\u00a0)[;!?]|[a-zé}] ?:(?=\s|$)/],
] as const)('has in %s no text with %s', (language, _fault, pattern) => {
  expect([...textsIn(uiTranslations[language])].filter(([, text]) => pattern.test(text))).toEqual([])
})
