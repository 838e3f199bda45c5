/** Build settings that point live providers at these servers, for providers whose URL does not come from the cloud. */
export const providerAddressesAt = (host: string) => ({
  VITE_ASSEMBLYAI_EU_LIVE_URL: `ws://${host}/speech/assemblyai`,
  VITE_DEEPGRAM_EU_LIVE_URL: `ws://${host}/speech/deepgram`,
  VITE_WHISPER_LIVE_KIT_DEFAULT_ENDPOINT: `ws://${host}/speech/asr`,
})
