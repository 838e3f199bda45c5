/*
 * Answers questions about recording and socket connections for pages, and builds the session
 * object on which the application sets its handlers. The two sides meet in decide and check: the
 * setters replace them and the questions read them when asked, so a new handler counts from the
 * next question on. Socket connections go through the same rules as other requests.
 */
import { refuseUnknown } from '../missing'
import { answerQuestion } from '../requests'
import type { WebContents } from '../windows/webContents'
import type { WebRequestRules } from './webRequest'

type RequestHandler = NonNullable<Parameters<Electron.Session['setPermissionRequestHandler']>[0]>
type CheckHandler = NonNullable<Parameters<Electron.Session['setPermissionCheckHandler']>[0]>

/** Electron's default session: one profile, whose rules apply to all pages. */
export function createSession(rules: WebRequestRules) {
  let decide: RequestHandler | null = null
  let check: CheckHandler | null = null

  answerQuestion('may record', (contents, mediaTypes) => {
    const details = {
      isMainFrame: true,
      requestingUrl: contents.getURL(),
      mediaTypes,
      securityOrigin: originOf(contents),
    }
    // Without a handler, recording is allowed; the check below has the same default.
    if (!decide) return true
    const handler = decide
    // The question stays open until the handler calls respond, whose argument becomes the answer.
    return new Promise((respond) =>
      handler(asElectron(contents), 'media', respond, details as Electron.MediaAccessPermissionRequest),
    )
  })
  answerQuestion('is recording allowed', (contents, mediaType) => {
    const details = {
      isMainFrame: true,
      requestingUrl: contents.getURL(),
      mediaType,
    } as Electron.PermissionCheckHandlerHandlerDetails
    return check ? check(asElectron(contents), 'media', originOf(contents), details) : true
  })
  answerQuestion('may connect', async (contents, url) => {
    const details = {
      id: 0,
      url: url as string,
      method: 'GET',
      webContentsId: contents.id,
      resourceType: 'webSocket' as const,
      referrer: '',
      timestamp: Date.now(),
    }
    // The rules start from an empty header set, so what comes back is what the application wants
    // added to the handshake.
    const { cancel, requestHeaders } = await rules.check(details, {})
    // Stored before the answer is returned, so the headers are in place when the page learns that
    // it may connect.
    if (!cancel && requestHeaders) contents.addHeadersToNextSocket(requestHeaders)
    return !cancel
  })

  const defaultSession = {
    webRequest: rules.webRequest as unknown as Electron.WebRequest,
    setPermissionRequestHandler: (handler: RequestHandler | null) => {
      decide = handler
    },
    setPermissionCheckHandler: (handler: CheckHandler | null) => {
      check = handler
    },
  } satisfies Partial<Electron.Session>
  // Both levels are guarded: an unknown member throws on electron.session as well as on
  // defaultSession.
  return refuseUnknown({ defaultSession: refuseUnknown(defaultSession, 'electron.Session') }, 'electron.session')
}

function originOf(contents: WebContents): string {
  const url = contents.getURL()
  // Unlike URL.origin, this ends in a slash and keeps the scheme of file pages. Text that is not a
  // URL is returned unchanged.
  return URL.canParse(url) ? `${new URL(url).protocol}//${new URL(url).host}/` : url
}

function asElectron(contents: WebContents): Electron.WebContents {
  return contents as unknown as Electron.WebContents
}
