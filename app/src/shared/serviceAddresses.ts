/**
 * Addresses of external services. A build overrides one with the environment variable `VITE_` plus the name given here.
 * Addresses without a public default are specific to a deployment, and empty until it sets them.
 */
type Environment = Record<string, string | undefined>
const addressesIn =
  (environment: Environment) =>
  (name: string, standard = '') =>
    environment[`VITE_${name}`] || standard
const ownEnvironment: Environment = import.meta.env ?? {}
const address = addressesIn(ownEnvironment)

/** Sockets of the live speech services. */
export const liveSpeechAddresses = readLiveSpeechAddresses(ownEnvironment)

/** Those of a build with this environment. */
export function readLiveSpeechAddresses(environment: Environment) {
  const address = addressesIn(environment)
  return {
    assemblyAi: {
      eu: address('ASSEMBLYAI_EU_LIVE_URL', 'wss://streaming.eu.assemblyai.com/v3/ws'),
      global: address('ASSEMBLYAI_LIVE_URL', 'wss://streaming.assemblyai.com/v3/ws'),
    },
    deepgram: {
      global: address('DEEPGRAM_LIVE_URL', 'wss://api.deepgram.com/v1/listen'),
      eu: address('DEEPGRAM_EU_LIVE_URL', 'wss://api.eu.deepgram.com/v1/listen'),
    },
    soniox: {
      global: address('SONIOX_LIVE_URL', 'wss://stt-rt.soniox.com/transcribe-websocket'),
      eu: address('SONIOX_EU_LIVE_URL', 'wss://stt-rt.eu.soniox.com/transcribe-websocket'),
    },
    gladia: {
      global: address('GLADIA_LIVE_URL', 'wss://api.gladia.io'),
      // The service reveals a region's host only when it opens a session there.
      euWest: address('GLADIA_EU_WEST_LIVE_URL', 'wss://*.gladia.io'),
      usWest: address('GLADIA_US_WEST_LIVE_URL', 'wss://*.gladia.io'),
    },
    selfHosted: address('WHISPER_LIVE_KIT_DEFAULT_ENDPOINT'),
    managedCloud: {
      eu: address('EU_CLOUD_TRANSCRIBER_URL'),
      us: address('US_CLOUD_TRANSCRIBER_URL'),
    },
  }
}

/** Used for a Soniox credential that does not specify its own origin. */
export const sonioxApiOrigins = {
  global: address('SONIOX_API_URL', 'https://api.soniox.com'),
  eu: address('SONIOX_EU_API_URL', 'https://api.eu.soniox.com'),
}

/** The managed cloud has one deployment for each region. */
export const managedCloudAddresses = {
  us: address('US_CLOUD_RUN_URL'),
  eu: address('EU_CLOUD_RUN_URL'),
  /** The domain that all its deployments are under; a development build may switch between them. */
  hostingDomain: address('CLOUD_RUN_HOSTING_DOMAIN'),
}

/** The product's own sites and its automation server. Features whose address is empty are not offered. */
export const productAddresses = {
  website: address('WEBSITE_URL'),
  earlierWebsite: address('EARLIER_WEBSITE_URL'),
  documentation: address('DOCS_URL'),
  donation: address('DONATION_URL'),
  automation: address('AUTOMATION_URL'),
}

/** Used when the version policy has no Store link. */
export const microsoftStoreProductId = address('MICROSOFT_STORE_PRODUCT_ID')

/** The APIs that are called with a user's own key. */
export const ownKeyAddresses = {
  openAi: address('OPENAI_API_URL', 'https://api.openai.com/v1'),
  gemini: address('GEMINI_API_URL', 'https://generativelanguage.googleapis.com/v1beta'),
}

/** Where the on-device models are published. A download is redirected to one of the file hosts. */
export const modelPublishers = {
  speechReleases: 'https://github.com/k2-fsa/sherpa-onnx/releases/download/',
  speechReleasesApi: 'https://api.github.com/repos/k2-fsa/sherpa-onnx/releases/',
  speechFileHosts: ['objects.githubusercontent.com', 'release-assets.githubusercontent.com'],
  modelHub: 'https://huggingface.co',
  modelHubFileHosts: [
    ...['cdn-lfs.hf.co', 'cdn-lfs-us-1.hf.co', 'cdn-lfs-eu-1.hf.co'],
    ...['transfer.xethub.hf.co', 'transfer.xethub-eu.hf.co', 'cas-bridge.xethub.hf.co', 'cas-server.xethub.hf.co'],
    ...['aws.cdn.hf.co', 'us.aws.cdn.hf.co', 'us-east-1.aws.cdn.hf.co', 'us-west-2.aws.cdn.hf.co'],
    ...['eu-west-3.aws.cdn.hf.co', 'ap-southeast-1.aws.cdn.hf.co'],
    ...['us.gcp.cdn.hf.co', 'us-east1.us.gcp.cdn.hf.co', 'us-central1.us.gcp.cdn.hf.co', 'us-west4.us.gcp.cdn.hf.co'],
    ...['europe-west4.us.gcp.cdn.hf.co', 'asia-southeast1.us.gcp.cdn.hf.co'],
  ],
}

export const webFontHosts = ['fonts.googleapis.com', 'fonts.gstatic.com']

/** Where a user sees and adds the credit that an own key spends. */
export const vendorBillingAddresses = {
  openAi: 'https://platform.openai.com/settings/organization/billing',
  gemini: 'https://aistudio.google.com/usage',
}

/** The vendors' terms for data sent with a user's own key. */
export const ownKeyPolicyAddresses = {
  openaiTerms: 'https://openai.com/policies/terms-of-use',
  openaiPrivacy: 'https://openai.com/policies/privacy-policy',
  googleTerms: 'https://policies.google.com/terms',
  googlePrivacy: 'https://policies.google.com/privacy',
}
