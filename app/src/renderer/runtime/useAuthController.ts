import { useSyncExternalStore } from 'react'
import { handleProfileUpdate, handleRetryProfile } from './accountProfile'
import { handleReturnToDevice, handleSignInFromDevice } from './accountSession'
import { authStore } from './authStore'
import { handleContinueWithApple, handleContinueWithGoogle, handleUseEmailInstead } from './browserSignIn'
import { handleChangeEmail, handleRequestOtp, handleResendOtp, handleVerifyOtp } from './emailSignIn'
import { clearDeepLinkLogin } from './signInLink'

const handlers = {
  handleRequestOtp,
  handleVerifyOtp,
  handleResendOtp,
  handleChangeEmail,
  handleContinueWithGoogle,
  handleContinueWithApple,
  handleUseEmailInstead,
  handleProfileUpdate,
  handleRetryProfile,
  handleSignInFromDevice,
  handleReturnToDevice,
  clearDeepLinkLogin,
}

/** The sign-in state and the actions of the sign-in screen. `setupAuthController` must have run first. */
export const useAuthController = () => ({ ...useSyncExternalStore(authStore.subscribe, authStore.get), ...handlers })
