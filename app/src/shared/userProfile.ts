/** The columns of an account's row in the backend's `profiles` table that the application reads. */
export interface UserProfile {
  id: string
  email?: string
  /** "cloud-managed", "bring-your-key" or "local-offline"; the second column repeats the first. */
  service_mode?: string | null
  provider_choice?: string | null
  region_preference?: string | null
  tos_accepted_at?: string | null
  privacy_accepted_at?: string | null
  onboarding_completed_at?: string | null
  timezone?: string | null
  desktop_provider_mode?: string | null
  desktop_provider_mode_updated_at?: string | null
}
