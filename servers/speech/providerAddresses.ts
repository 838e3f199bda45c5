/** The build settings that point the live providers at these servers, for those whose address the cloud does not name. */
export const providerAddressesAt = (host: string) => ({
  VITE_ASSEMBLYAI_EU_LIVE_URL: `ws://${host}/speech/assemblyai`,
  VITE_DEEPGRAM_EU_LIVE_URL: `ws://${host}/speech/deepgram`,
  VITE_WHISPER_LIVE_KIT_DEFAULT_ENDPOINT: `ws://${host}/speech/asr`,
})
