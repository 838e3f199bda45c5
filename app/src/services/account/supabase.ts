/** The backend operations, re-exported from one module. */
export {
  APPLE_OAUTH_STATE_PREFIX,
  deleteAccount,
  sendEmailOtp,
  setSessionFromTokens,
  signInWithApple,
  signInWithGoogle,
  signOut,
  verifyEmailOtp,
} from './supabaseAuth'
export {
  ensureSupabaseSessionHydrated,
  getEnv,
  getSupabaseClient,
  onAuthStateChange,
  resolveConfig,
} from './supabaseClient'
export {
  getDailyUsageSummary,
  getDailyUsageSummaryV2,
  getDailyUserStats,
  getUsageStats,
  upsertDailyUserStats,
} from './supabaseUsageStats'
export { clearAuthCache, getCurrentUser, getProfile, getSession, updateProfile } from './supabaseUser'
