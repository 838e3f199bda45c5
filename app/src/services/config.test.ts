/*
 * Checks how the configuration picks its values from page globals, bridge objects and defaults.
 * Each test loads the module afresh through `load`, because its exported constants are fixed when
 * it is evaluated. Globals and environment variables are restored after each test.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'

beforeEach(() => {
  // Clears the variables of the machine running the tests, which could otherwise supply an address
  // where an empty one is expected.
  for (const name of ['VUDEDIR_SUPABASE_URL', 'DIVEDIRUZ_SUPABASE_URL', 'SUPABASE_URL']) vi.stubEnv(name, undefined)
})
afterEach(() => {
  vi.unstubAllGlobals()
  vi.unstubAllEnvs()
})

/** Loads the configuration in a page with these globals. */
function load(page?: object): Promise<typeof import('./config')> {
  // Without the reset, the import would return the cached module with the values of an earlier
  // page. The global must be in place before the import for the same reason.
  vi.resetModules()
  if (page) vi.stubGlobal('window', page)
  return import('./config')
}

describe('the backend address', () => {
  const cases: [string, object | undefined, string][] = [
    ['is empty without a bridge', undefined, ''],
    ['comes from the bridge', { VudedirConfig: { VUDEDIR_SUPABASE_URL: 'bridge' } }, 'bridge'],
    [
      'prefers a global of the page',
      { VUDEDIR_SUPABASE_URL: 'page', VudedirConfig: { VUDEDIR_SUPABASE_URL: 'bridge' } },
      'page',
    ],
    [
      'skips an empty value',
      { VudedirConfig: { VUDEDIR_SUPABASE_URL: '' }, DivediruzConfig: { VUDEDIR_SUPABASE_URL: 'earlier' } },
      'earlier',
    ],
    [
      'tries the current name everywhere before the former one',
      { DIVEDIRUZ_SUPABASE_URL: 'earlier', DivediruzConfig: { VUDEDIR_SUPABASE_URL: 'present' } },
      'present',
    ],
    ['falls back to the former name', { DIVEDIRUZ_SUPABASE_URL: 'earlier' }, 'earlier'],
  ]
  it.each(cases)('%s', async (_title, page, address) => {
    expect((await load(page)).SUPABASE_URL).toBe(address)
  })
})

// Only the exact lowercase "true" turns the switch on.
it.each([
  ['true', true],
  ['True', false],
  ['1', false],
  ['', false],
])('reads the Apple switch "%s" as %s', async (value, enabled) => {
  const config = await load({ VudedirConfig: { VUDEDIR_APPLE_SIGN_IN_ENABLED: value } })
  expect(config.APPLE_SIGN_IN_ENABLED).toBe(enabled)
})

it('joins a page path to the documentation address with one slash', async () => {
  // Two trailing slashes in the address and an optional leading one in the path must still give a
  // single slash.
  const { docsUrl } = await load({ VUDEDIR_DOCS_URL: 'https://docs.test//' })
  expect([docsUrl('/core/history'), docsUrl('core/history'), docsUrl()]).toEqual([
    'https://docs.test/core/history',
    'https://docs.test/core/history',
    'https://docs.test/',
  ])
})
