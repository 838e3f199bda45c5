/** Where the on-device models are downloaded and chosen. */
export const MODELS_TAB = '/settings?tab=advanced'
