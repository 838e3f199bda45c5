/**
 * OpenAI's client fetches the empty data URL to detect the runtime's features. Handling it here avoids adding `data:`
 * to the pages' content security policy.
 */
export function createOpenAIBrowserFetch(baseFetch: typeof fetch = globalThis.fetch): typeof fetch {
  return async (request, options) => {
    const address = request instanceof Request ? request.url : String(request)
    return address === 'data:,' ? new Response('', { status: 200 }) : baseFetch(request, options)
  }
}
