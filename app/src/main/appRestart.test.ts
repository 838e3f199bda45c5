/*
 * Checks which arguments survive a relaunch: empty strings, repeats, jump tasks and several
 * spellings of a sign-in link are dropped, then the extra arguments and a single marker are
 * appended.
 */
import { expect, it } from 'vitest'
import { restartArguments } from './appRestart'

const LINK = 'vudedir://auth#access_token=a&refresh_token=b'

it.each([
  ['tasks', ['app', '--jump-task', 'restart-application', '--jump-task=hide-floating-button'], ['app']],
  ['an earlier relaunch marker and duplicates', ['app', '--a', '', '--vudedir-relaunch', '--a'], ['app', '--a']],
  ['sign-in links', ['app', LINK, `"url:${LINK}"`, encodeURIComponent(LINK), `--opened=${LINK}`], ['app']],
])('a restart drops %s', (_what, current, kept) => {
  expect(restartArguments(current, ['--extra'])).toEqual([...kept, '--extra', '--vudedir-relaunch'])
})
