/*
 * Drives the usage page in a running app, once for each service mode and for the cases where the
 * backend fails or cannot be reached. Usage is seeded on the test servers for the cloud, and in
 * the settings for own keys and local dictation. The tests then read what the page shows, mostly
 * by polling, since loads and changes arrive later than the action that caused them. The last test
 * goes through all modes and looks with a year of data to find content that overflows.
 */
import { expect } from 'vitest'
import { seedCloudUsage } from '../../../../testing/cloudUsage'
import { findOverflows, LOOKS, pageTest, screenshot } from '../../../../testing/pages'
import { readFigures } from '../../../../testing/pages/figures'
import { fingerprintApiKey } from '../../../services/usage/usageStats'
import type { HistoryEntry } from '../../../shared/historyEntry'
import { DAY_MS } from '../../../utils/calendarDays'

/**
 * The label expected below, "sk-p…abcd", is made of the first and last four characters of this
 * key.
 */
const KEY = 'sk-proj-0123456789abcd'

/**
 * Builds the stored stats of one key. At scale 1 they are 1,000 tokens, 300 words, 125 seconds and
 * $0.25, and a larger scale multiplies each figure.
 */
function keyUsage(key: string, scale: number) {
  const figures = { promptTokens: 900 * scale, completionTokens: 100 * scale, totalTokens: 1000 * scale }
  const model = {
    ...figures,
    words: 300 * scale,
    audioSeconds: 125 * scale,
    costUsd: 0.25 * scale,
    interactions: 2 * scale,
  }
  // The second model has no figures at all, so the page also has to cope with an empty record; the
  // full one is still expected in the first row.
  const entry = {
    totalTokens: model.totalTokens,
    totalWords: model.words,
    totalAudioSeconds: model.audioSeconds,
    totalCostUsd: model.costUsd,
    interactions: model.interactions,
    lastUpdated: '2026-10-18T12:00:00Z',
    models: { 'gpt-4o-mini-transcribe': model, 'gpt-4.1-mini': {} },
  }
  // Stored under the fingerprint, so that the results for several keys can be spread into one
  // object.
  return { [fingerprintApiKey(key)]: entry }
}

pageTest(
  'Refresh shows new cloud usage, and the keyboard chooses what the charts show',
  async ({ open, servers, account }) => {
    const page = await open('/usage')
    const [minutes, ask] = [page.getByRole('tab', { name: 'Minutes' }), page.getByRole('tab', { name: 'Ask Vudedir' })]
    // The zero must be on screen before anything is seeded. Otherwise the first load could bring
    // the new figures, and Refresh would prove nothing.
    await minutes.getByText('0 min').waitFor()
    await screenshot(page, 'usage-new')

    await seedCloudUsage(servers, account, { minutes: 7 }, { kind: 'file', minutes: 5 }, { kind: 'prompt' })
    await page.getByRole('button', { name: 'Refresh' }).click()
    // Dictation and files add up to the card's 12 minutes, with the split below it.
    await expect.poll(() => minutes.innerText()).toMatch(/12 min\s+Dictation\s+7 min\s+Files\s+5 min\s+· 1 file$/)
    await page.getByRole('tabpanel').locator('.recharts-rectangle').first().hover({ force: true })
    await expect.poll(() => page.locator('.recharts-tooltip-wrapper').first().innerText()).toMatch(/Dictation\s+7 min/)
    await screenshot(page, 'usage-tooltip')

    // End moves to the last tab from the keyboard, which also selects it and so switches the
    // charts.
    await minutes.press('End')
    await page.getByRole('tabpanel', { name: 'Ask Vudedir' }).getByText('Ask Vudedir queries per day').waitFor()
    expect(await ask.innerText()).toMatch(/Shown in the charts\s+1 query$/)
  },
)

pageTest('a failed load says so, and a failed Refresh keeps the figures', async ({ open, servers, account }) => {
  await seedCloudUsage(servers, account, { minutes: 7 })
  // `tell` returns a function that takes the prepared answer back, which is how the test lets the
  // backend recover.
  const fail = () => servers.steering.tell({ path: '/backend/rest/v1/daily', answer: { status: 500, body: {} } })
  const recover = fail()
  const page = await open('/usage')
  const failure = page.getByText('Couldn’t load cloud usage')
  await failure.waitFor()
  await screenshot(page, 'usage-failed')
  recover()
  await page.getByRole('button', { name: 'Refresh' }).click()
  await page.getByRole('tab').getByText('7 min').waitFor()
  // Figures are on screen this time, so the same text now comes from the toast and not from the
  // failure card.
  fail()
  await page.getByRole('button', { name: 'Refresh' }).click()
  await failure.waitFor()
  expect(await page.getByRole('tab').first().innerText()).toContain('7 min')
})

pageTest('a start without the backend shows the usage that was loaded last', async ({ open, servers, account }) => {
  await seedCloudUsage(servers, account, { minutes: 7 })
  // This first visit loads the figures while the backend still answers; the second one has to show
  // them without it.
  await (await open('/usage')).getByRole('tab').getByText('7 min').waitFor()
  servers.steering.tell({ path: '/backend', refuse: true })
  const page = await open('/usage')
  await page.getByRole('tab').getByText('7 min').waitFor()
  await screenshot(page, 'usage-offline')
  await page.getByText('Home').click()
  await page.getByRole('heading', { name: /^Press .* to dictate$/ }).waitFor()
  await screenshot(page, 'home-offline')
})

pageTest('own keys are listed by use, without the managed cloud, and can be cleared', async ({ open, main }) => {
  main.secrets.openAiKey = KEY
  // The managed entry holds 50,000 tokens. The total of 3,000 expected below shows that it is left
  // out of the list and the sums.
  const stats = { ...keyUsage(KEY, 1), ...keyUsage('sk-earlier', 2), ...keyUsage('cloud-managed', 50) }
  const page = await open('/usage', { mode: 'bring-your-key', settings: { usage_stats_v1: stats } })
  const own = page.getByRole('region', { name: 'Your API Key (sk-p…abcd)' })
  await own.getByText('Active').waitFor()
  expect(await page.getByRole('heading', { level: 2 }).allInnerTexts()).toEqual([
    `Other Key (${fingerprintApiKey('sk-earlier').slice(0, 6)})`,
    'Your API Key (sk-p…abcd)',
  ])
  // Scales 1 and 2 together: 1,000 + 2,000 tokens, $0.25 + $0.50, and 375 seconds, which are 6.25
  // minutes and are shown as 6.3.
  expect(await readFigures(page)).toMatchObject({ 'Total Tokens': '3,000', 'Spend (est.)': '$0.75', Minutes: '6.3' })
  // Row 0 holds the headings, so row 1 is the model with the most tokens.
  const cells = await own.getByRole('row').nth(1).getByRole('cell').allInnerTexts()
  expect(cells).toEqual(['gpt-4o-mini-transcribe', '900', '100', '1,000', '300', '2.1 min', '$0.25', '2'])

  await own.getByRole('button', { name: 'Clear Stats' }).click()
  // Without `exact` the name would also match the "Clear Stats" buttons.
  await page.getByRole('button', { name: 'Clear', exact: true }).click()
  await expect.poll(() => readFigures(page)).toMatchObject({ 'Total Tokens': '2,000' })
  await page.getByRole('button', { name: 'Reset All Stats' }).click()
  await page.getByRole('button', { name: 'Reset all', exact: true }).click()
  await page.getByText('No usage recorded yet').waitFor()
  await screenshot(page, 'usage-no-keys')
})

pageTest('the page follows a change of the service mode', async ({ open, main }) => {
  const page = await open('/usage', {
    mode: 'local',
    settings: { local_dictation_usage: { words: 1234, seconds: 100 } },
  })
  await expect.poll(() => readFigures(page)).toEqual({ 'Dictation minutes': '1.67', 'Words Dictated': '1,234' })
  // The mode changes while the page is open, and the cloud page must replace the local one without
  // a new visit.
  await main.send('settings-update', 'providerMode', 'cloud')
  await page.getByText('Monthly activity').waitFor()
})

const MODES = ['cloud', 'bring-your-key', 'local'] as const

pageTest.for(MODES.flatMap((mode) => LOOKS.map((look) => ({ mode, ...look }))))(
  'a year of usage fits on Home and Usage ($mode, $theme, $language)',
  async ({ mode, ...look }, { open, main, servers, account }) => {
    const now = Date.now()
    // The minutes jump between 0 and 52 but are the same in each run: day 0 gets 21 and day 1 gets
    // 58 % 53 = 5.
    const year = Array.from({ length: 365 }, (_, day) => ({
      day,
      at: now - day * DAY_MS,
      minutes: (day * 37 + 21) % 53,
    }))
    await seedCloudUsage(
      servers,
      account,
      ...year.map(({ at, minutes }) => ({ at, minutes, words: minutes * 140 })),
      ...year.filter(({ day }) => day % 4 === 1).map(({ at, minutes }) => ({ at, minutes, kind: 'file' as const })),
    )
    const sentence = 'Thanks for the draft. I went through it last night and left a few comments on the second part. '
    // Three entries fall on each day. The second has failed, the third was cancelled, and from the
    // fourth on the lookup finds nothing and falls back to completed. The texts vary from two to
    // four sentences.
    const history = year.map(({ day }): HistoryEntry => {
      const timestamp = now - (day * DAY_MS) / 3
      const status = (['completed', 'failed', 'cancelled'] as const)[day] ?? 'completed'
      const text = status === 'completed' ? sentence.repeat((day % 3) + 2) : ''
      return { timestamp, audioTimestamp: timestamp, status, text, serviceMode: mode }
    })
    const settings = {
      enable_gpt: true,
      usage_stats_v1: { ...keyUsage(KEY, 140), ...keyUsage('sk-earlier', 1100) },
      local_dictation_usage: { words: 1_312_400, seconds: 560_000 },
    }
    main.secrets.openAiKey = KEY

    // `year` starts with today, so the history is reversed to run from the oldest entry to the
    // newest.
    const page = await open('/', { ...look, mode, settings, history: history.toReversed() })
    await page.locator('dl[aria-busy="false"]').waitFor()
    await screenshot(page, `home-${mode}`)
    expect(await findOverflows(page)).toEqual([])

    await main.send('navigate-to', '/usage')
    // The cloud page is ready when its bars are drawn, the other two when their list of figures is
    // there, so one locator covers both.
    await page.locator('.recharts-bar, dl:not([aria-busy])').first().waitFor()
    await screenshot(page, `usage-${mode}`)
    expect(await findOverflows(page)).toEqual([])
    // Only the cloud page has charts; the last of them is the weekly one.
    if (mode !== 'cloud') return
    await page.locator('.recharts-wrapper').last().scrollIntoViewIfNeeded()
    await screenshot(page, 'usage-week')
  },
)
