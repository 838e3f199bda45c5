/*
 * Pauses page requests through the DevTools Fetch domain and decides whether they continue, fail
 * or get an answer from the shell. update tells Chromium what to pause, judging by the rules set
 * at that moment, so it has to run again after the rules change. onPaused then receives the paused
 * requests: responses go to onResponse, blocking page requests to answerWaitingPage, and the rest
 * pass the navigation check and the request rules. A request stays pending until one of these
 * paths posts a command with its requestId.
 */
import type Protocol from 'devtools-protocol'
import type { ProtocolConnection } from '../chromium/connection'
import { SYNC_ADDRESS } from '../page/messages'
import { receiveMessage, takeSyncAnswer } from '../requests'
import { contentsOfFrame } from '../windows/registry'
import { resourceType, type WebRequestRules } from './webRequest'

type Paused = Protocol.Fetch.RequestPausedEvent

/** Applies the application's request rules to its pages, and serves the requests behind `sendSync`. */
export class Interception {
  constructor(
    private readonly protocol: ProtocolConnection,
    private readonly rules: WebRequestRules,
  ) {
    protocol.on('Fetch.requestPaused', (paused) => void this.onPaused(paused))
  }

  async update(): Promise<void> {
    const patterns: Protocol.Fetch.RequestPattern[] = [
      { urlPattern: `${SYNC_ADDRESS}*` },
      { urlPattern: '*', resourceType: 'Document' },
    ]
    // Without request rules, scripts, images and the like are not paused before they are sent,
    // which saves them a round trip to this process.
    if (this.rules.concernRequests) patterns.push({ urlPattern: '*' })
    // A pattern without requestStage pauses before sending, so pausing at the response needs a
    // pattern of its own.
    if (this.rules.headersReceived) patterns.push({ urlPattern: '*', requestStage: 'Response' })
    await this.protocol.send('Fetch.enable', { patterns })
  }

  private async onPaused(paused: Paused): Promise<void> {
    const { requestId, request } = paused
    // A status code is present only once a response has arrived. This test comes first because one
    // request can pause at both stages, and the request rules must not run again for its response.
    if (paused.responseStatusCode !== undefined) return this.onResponse(paused)
    if (request.url.startsWith(SYNC_ADDRESS)) return this.answerWaitingPage(paused)
    // A refused navigation fails before the rules run, so the application's request listeners do
    // not hear of it.
    if (this.stopsNavigation(paused)) {
      return this.protocol.post('Fetch.failRequest', { requestId, errorReason: 'Aborted' })
    }
    const { cancel, requestHeaders } = await this.rules.check(detailsOf(paused), request.headers)
    if (cancel) this.protocol.post('Fetch.failRequest', { requestId, errorReason: 'BlockedByClient' })
    else {
      // If the rules set no headers, undefined keeps the request's own. A list replaces them as a
      // whole.
      const headers = requestHeaders && listHeaders(requestHeaders)
      this.protocol.post('Fetch.continueRequest', { requestId, headers })
    }
  }

  private async answerWaitingPage({ requestId, request, frameId }: Paused): Promise<void> {
    // The body of the blocking request is a copy of the page's message. The callback passes it on
    // as if it had come over the bridge, and does nothing if the frame has no known contents or
    // the body is absent.
    const answer = await takeSyncAnswer(request.url.slice(SYNC_ADDRESS.length), () => {
      const contents = contentsOfFrame(frameId)
      if (contents && request.postData) receiveMessage(contents, request.postData)
    })
    this.protocol.post('Fetch.fulfillRequest', {
      requestId,
      responseCode: 200,
      responseHeaders: [{ name: 'Access-Control-Allow-Origin', value: '*' }],
      body: Buffer.from(answer).toString('base64'),
    })
  }

  /** A redirect belongs to a navigation that was already allowed. */
  private stopsNavigation({ request, resourceType, frameId, redirectedRequestId }: Paused): boolean {
    if (resourceType !== 'Document' || redirectedRequestId) return false
    // A frame without known contents has nobody to refuse, so its navigation goes on.
    return contentsOfFrame(frameId)?.refusesNavigation(request.url) ?? false
  }

  private async onResponse(paused: Paused): Promise<void> {
    const { requestId, responseStatusCode = 200, responseHeaders = [], responseStatusText = '' } = paused
    const rule = this.rules.headersReceived
    if (!rule?.concerns(paused.request.url)) return this.protocol.post('Fetch.continueResponse', { requestId })
    const details = {
      ...detailsOf(paused),
      statusCode: responseStatusCode,
      statusLine: `HTTP/1.1 ${responseStatusCode} ${responseStatusText}`.trim(),
      responseHeaders: groupHeaders(responseHeaders),
    }
    // The response stays paused until the listener calls respond.
    const response = await new Promise<Electron.HeadersReceivedResponse>((respond) => rule.listener(details, respond))
    if (response.cancel) return this.protocol.post('Fetch.failRequest', { requestId, errorReason: 'BlockedByClient' })
    // Headers from the listener replace the original set; they are not merged into it.
    const headers = response.responseHeaders ? listHeaders(response.responseHeaders) : responseHeaders
    // If the new headers or body cannot be applied, the response continues as it came, so the load
    // does not hang.
    await this.respond(paused, headers).catch(() => this.protocol.post('Fetch.continueResponse', { requestId }))
  }

  /**
   * Chromium reads the security policy of a page or worker before it pauses the response, and only reads it again if we
   * supply the whole response. Those responses are small; all others are streamed with their new headers.
   */
  private async respond(paused: Paused, responseHeaders: Protocol.Fetch.HeaderEntry[]): Promise<void> {
    const { requestId, responseStatusCode: responseCode = 200 } = paused
    const hasPolicy = paused.resourceType === 'Document' || paused.resourceType === 'Other'
    // The body of a redirect cannot be read while it is paused. A 302 for a Document therefore
    // takes the streaming path although hasPolicy is true.
    const isRedirect = responseCode >= 300 && responseCode < 400
    if (!hasPolicy || isRedirect) {
      await this.protocol.send('Fetch.continueResponse', { requestId, responseCode, responseHeaders })
      return
    }
    const { body, base64Encoded } = await this.protocol.send('Fetch.getResponseBody', { requestId })
    // Chromium returns text bodies as they are and binary ones as base64, but fulfillRequest takes
    // base64 in both cases.
    const encoded = base64Encoded ? body : Buffer.from(body).toString('base64')
    await this.protocol.send('Fetch.fulfillRequest', { requestId, responseCode, responseHeaders, body: encoded })
  }
}

/**
 * Electron's ids are numbers while the protocol's are strings, so the digits are joined:
 * 'interception-job-7.0' becomes 70.
 */
function detailsOf({ requestId, request, frameId, resourceType: type }: Paused) {
  const contents = contentsOfFrame(frameId)
  return {
    id: Number(requestId.replace(/\D/g, '')),
    url: request.url,
    method: request.method,
    webContentsId: contents?.id,
    webContents: contents as unknown as Electron.WebContents | undefined,
    resourceType: resourceType(type, contents !== undefined),
    referrer: request.headers.Referer ?? '',
    timestamp: Date.now(),
  }
}

/**
 * Repeated names collect their values in order, so two Set-Cookie entries become one key with two
 * values. Names that differ in case stay separate.
 */
function groupHeaders(headers: Protocol.Fetch.HeaderEntry[]): Record<string, string[]> {
  const groups: Record<string, string[]> = {}
  for (const { name, value } of headers) groups[name] = [...(groups[name] ?? []), value]
  return groups
}

/**
 * The reverse of groupHeaders, which also accepts single strings: { A: ['1', '2'], B: '3' } gives
 * three entries, two of them named A.
 */
function listHeaders(groups: Record<string, string | string[]>): Protocol.Fetch.HeaderEntry[] {
  return Object.entries(groups).flatMap(([name, values]) => [values].flat().map((value) => ({ name, value })))
}
