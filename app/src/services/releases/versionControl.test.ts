/*
 * Checks the path from a policy document to a status: the answer of a stubbed `fetch` is read into
 * a policy, which is then judged for version 1.1.0. Failures are checked through the same path,
 * where they must end as an unknown status and a warning.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { compareSemver, evaluateVersionStatus, fetchVersionPolicy } from './versionControl'

afterEach(() => {
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
})

function fetchPolicy(answer: typeof fetch) {
  vi.stubGlobal('fetch', answer)
  return fetchVersionPolicy('https://automation.example/policy')
}

// A missing part counts as 0, a fourth part is ignored, and "3-beta" is read as 3. "v9" does not
// begin with a digit, so it is read as 0 and equals an empty version.
it.each([
  ['1.0.10', '1.0.9', 1],
  ['1.2', '1.2.0.7', 0],
  ['1.2.3-beta', '1.2.4', -1],
  ['v9.0.0', '', 0],
])('%j compared with %j is %i', (one, other, order) => {
  expect(compareSemver(one, other)).toBe(order)
})

// The maintenance row also demands 9.0.0, which would block 1.1.0 if versions were compared first.
it.each([
  [{}, 'ok', ''],
  [{ status: 'disabled' }, 'blocked', 'This version has been disabled.'],
  [{ status: 'maintenance', minSupportedVersion: '9.0.0' }, 'warning', 'Vudedir is under maintenance.'],
  [{ minSupportedVersion: '1.2.0' }, 'blocked', 'Please update to at least 1.2.0.'],
  [{ minSupportedVersion: '1.1.0', latestVersion: '1.2.0' }, 'outdated', 'Version 1.2.0 is available.'],
  [{ latestVersion: '1.2.0', message: 'Soon.' }, 'outdated', 'Soon.'],
])('the policy %j makes 1.1.0 %s', async (document, status, reason) => {
  const policy = await fetchPolicy(async () => Response.json(document))
  expect(evaluateVersionStatus('1.1.0', policy)).toEqual({ status, reason })
})

it('takes the first spelling of a field that has a value', async () => {
  const document = { macUpdateFeedUrl: '', macUpdaterFeedUrl: 'second', updateFeedUrl: 'third', links: [null] }
  expect(await fetchPolicy(async () => Response.json(document))).toMatchObject({
    macUpdateFeedUrl: 'second',
    links: [],
  })
})

// The last answer settles only when its signal aborts, so that row really waits 2.5 seconds.
it.each<[string, typeof fetch]>([
  ['Policy fetch failed: Gone', async () => new Response('{}', { status: 410, statusText: 'Gone' })],
  ['The policy is empty', async () => Response.json(null)],
  [
    'timed out after 2500ms',
    (_url, options) =>
      new Promise((_, reject) => options?.signal?.addEventListener('abort', () => reject(options.signal?.reason))),
  ],
])('the status is unknown after "%s"', async (reason, answer) => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {})
  expect(evaluateVersionStatus('1.1.0', await fetchPolicy(answer))).toEqual({ status: 'unknown' })
  expect(warn).toHaveBeenCalledWith(`Version control: unable to fetch policy (${reason})`)
})
