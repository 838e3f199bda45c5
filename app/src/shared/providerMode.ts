/** The service mode: speech and text are processed in the managed cloud, with the user's own key, or on this computer. */
export const PROVIDER_MODES = { BYOK: 'bring-your-key', CLOUD: 'cloud', LOCAL: 'local' } as const
export type ProviderMode = (typeof PROVIDER_MODES)[keyof typeof PROVIDER_MODES]
