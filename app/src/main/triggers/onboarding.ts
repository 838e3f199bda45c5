/** Triggers are ignored during onboarding. */
let isActive = false

export const getOnboardingActive = (): boolean => isActive

export function setOnboardingActive(active: boolean): void {
  isActive = Boolean(active)
  console.log(`Shortcut handler: Onboarding active set to ${isActive}`)
}
