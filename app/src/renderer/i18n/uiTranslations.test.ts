import { expect, it } from 'vitest'
import { type Texts, uiTranslations } from './uiTranslations'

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
