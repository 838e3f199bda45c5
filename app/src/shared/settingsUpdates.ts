/** The settings whose changes are relayed between windows and the main process. Add a new setting here first. */
export type SettingsUpdateName =
  // Who may dictate, and whether the floating button shows.
  | 'auth_state'
  | 'onboardingActive'
  | 'microphoneHidden'
  | 'microphoneRememberPosition'
  // Where and by whom speech is processed.
  | 'providerMode'
  | 'byokProvider'
  | 'preferredWhisperModel'
  | 'data_routing_preference'
  | 'terms_accepted'
  | 'privacy_accepted'
  // Languages.
  | 'uiLanguage'
  | 'language'
  | 'languageHints'
  | 'localSpeechLanguage'
  // How a finished dictation is worded.
  | 'agentMode'
  | 'dictationStyleMode'
  | 'dictationCasingMode'
  | 'dictationPunctuationMode'
  | 'smartGlossary'
  | 'prompts'
  | 'gptPrompt'
  | 'enableGpt'
  | 'localEnableGpt'
  | 'localActivePromptId'
  | 'localCleanupFilter'
  // Start at login.
  | 'autoLaunch'
