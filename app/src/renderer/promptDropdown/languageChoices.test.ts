/*
 * Checks the rows of the language list from their building to their search. `languageChoices` puts
 * the automatic option first, then recent languages, then the rest by label; `searchLanguages`
 * filters those rows, and `likeliestRow` picks the one to preselect. Labels follow the current
 * i18next language, which the tests share.
 */
import i18next from 'i18next'
import { beforeAll, expect, it } from 'vitest'
import { languageChoices, likeliestRow, searchLanguages } from './languageChoices'

// English is the starting language, so a test that switches to French has to switch back for the
// tests after it.
beforeAll(() => i18next.init({ lng: 'en', resources: { en: { any: { text: 'any' } }, fr: { any: { text: 'any' } } } }))

const offered = { isLocalMode: false, recent: ['fr', 'de'], autoLabel: 'No translation' }
const labels = (rules = offered) => languageChoices(rules).map(({ label }) => label)

it('lists the automatic option and recent languages first, then the rest by name', () => {
  expect(labels().slice(0, 5)).toEqual(['No translation', 'French', 'German', 'Afrikaans', 'Albanian'])
  expect(labels()).toHaveLength(72)
})

it("offers only the speech model's languages in Local mode, regardless of recent ones", () => {
  // Greek is recent but not offered in Local mode, so German, the other recent one, moves up to
  // the first place after the automatic option.
  const local = labels({ ...offered, isLocalMode: true, recent: ['el', 'de'] })
  expect(local.slice(0, 3)).toEqual(['No translation', 'German', 'Arabic'])
  expect(local).toHaveLength(29)
})

it('names and sorts the languages in the interface language', async () => {
  await i18next.changeLanguage('fr')
  // Recency outranks the alphabet: Français has rank 0 and Allemand rank 1, while the others share
  // rank 2 and are sorted by their French labels.
  expect(labels().slice(1, 6)).toEqual(['Français', 'Allemand', 'Afrikaans', 'Albanais', 'Anglais'])
  await i18next.changeLanguage('en')
})

// The query is trimmed and lowercased, then looked for in the label, English name and code
// together. "auto" matches only through the code, as the label is "No translation".
it.each([
  [' DE ', ['German']],
  ['trans', ['No translation']],
  ['auto', ['No translation']],
  ['scots', ['Scottish Gaelic']],
  ['klingon', []],
])('a search for %o finds %o', (query, found) => {
  expect(searchLanguages(languageChoices(offered), query).map(({ label }) => label)).toEqual(found)
})

it.each([
  ['en', 'English'],
  ['gaelic', 'Scottish Gaelic'],
  ['', undefined],
  ['klingon', undefined],
])('a search for %o preselects %o', (query, meant) => {
  const found = searchLanguages(languageChoices(offered), query)
  // An empty query gives row -1, and "klingon" gives row 0 of an empty list, so both read as
  // undefined.
  expect(found[likeliestRow(found, query)]?.label).toBe(meant)
})
