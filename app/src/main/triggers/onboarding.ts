/** While a new user is shown around, triggers do nothing. */
let isActive = false

export const getOnboardingActive = (): boolean => isActive

export function setOnboardingActive(active: boolean): void {
  isActive = Boolean(active)
  console.log(`Shortcut handler: Onboarding active set to ${isActive}`)
}
