/*
 * Answers a page's blocking requests under SYNC_ADDRESS with text from takeSyncAnswer and lets
 * other paused requests continue unchanged.
 */
import type Protocol from 'devtools-protocol'
import type { ProtocolConnection } from './chromium/connection'
import { SYNC_ADDRESS } from './page/messages'
import { takeSyncAnswer } from './requests'

/** Answers the requests of pages that the shell has to see. */
export async function setupNetwork(protocol: ProtocolConnection): Promise<void> {
  protocol.on('Fetch.requestPaused', (request) => {
    if (request.request.url.startsWith(SYNC_ADDRESS)) void answerSyncRequest(protocol, request)
    else protocol.post('Fetch.continueRequest', { requestId: request.requestId })
  })
  // Sent after the handler is attached, so the first paused request already finds it. A paused
  // request stays pending until it is continued or fulfilled.
  await protocol.send('Fetch.enable', { patterns: [{ urlPattern: `${SYNC_ADDRESS}*` }] })
}

async function answerSyncRequest(
  protocol: ProtocolConnection,
  paused: Protocol.Fetch.RequestPausedEvent,
): Promise<void> {
  // What follows the prefix in the URL is the id of the waiting message.
  const answer = await takeSyncAnswer(paused.request.url.slice(SYNC_ADDRESS.length))
  protocol.post('Fetch.fulfillRequest', {
    requestId: paused.requestId,
    responseCode: 200,
    responseHeaders: [{ name: 'Access-Control-Allow-Origin', value: '*' }],
    body: Buffer.from(answer).toString('base64'),
  })
}
