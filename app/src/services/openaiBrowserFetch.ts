/**
 * OpenAI's client asks for the empty data address to learn what the environment's responses can do. Answered here, it needs no
 * place in the pages' content security policy.
 */
export function createOpenAIBrowserFetch(baseFetch: typeof fetch = globalThis.fetch): typeof fetch {
  return async (request, options) => {
    const address = request instanceof Request ? request.url : String(request)
    return address === 'data:,' ? new Response('', { status: 200 }) : baseFetch(request, options)
  }
}
