/** Helpers that step through the onboarding, for page tests and journeys. */
import type { Page } from 'playwright-core'
import type { Servers } from '../../../servers/start'

export const NEW_USER = { profile: { onboarding_completed_at: null } }

/** Clicks these buttons one after the other. */
export async function click(page: Page, ...names: string[]): Promise<void> {
  for (const name of names) await page.getByRole('button', { name, exact: true }).click()
}

export const title = (page: Page, name: string) => page.getByRole('heading', { level: 1, name }).waitFor()

export const passSetup = (page: Page) => click(page, 'Allow microphone', "Yes, it's moving", 'Continue')

/** From any exercise to the cheat sheet. */
export async function skipToShortcuts(page: Page): Promise<void> {
  await click(page, 'Skip')
  await title(page, 'Two quick questions')
  await click(page, 'Skip')
}

/** The onboarding's analytics as the backend has them. `name` is the action, or else the event's own name. */
export async function onboardingEvents({ backend }: Servers) {
  const { rows } = await backend.database.query<{ event_name: string; properties: Record<string, unknown> }>(
    "select event_name, properties from analytics_events where properties->>'source' = 'onboarding_lite'",
  )
  return rows.map(({ event_name, properties }) => ({ ...properties, name: properties.action ?? event_name }))
}
