/*
 * Keeps the application's request listeners, one per event, and puts requests to them. Registering
 * through webRequest turns the arguments into a Rule, stores it in place of the previous one and
 * then calls onChange. check asks the two rules that apply before sending, in order, while
 * headersReceived is readable from outside for use once a response is there.
 */
import type Protocol from 'devtools-protocol'
import { refuseUnknown } from '../missing'

type BeforeRequest = (
  details: Electron.OnBeforeRequestListenerDetails,
  respond: (response: Electron.CallbackResponse) => void,
) => void
type BeforeSendHeaders = (
  details: Electron.OnBeforeSendHeadersListenerDetails,
  respond: (response: Electron.BeforeSendResponse) => void,
) => void
type HeadersReceived = (
  details: Electron.OnHeadersReceivedListenerDetails,
  respond: (response: Electron.HeadersReceivedResponse) => void,
) => void

/**
 * Where a rule is stored, null means that the application has set no listener.
 */
export interface Rule<Listener> {
  listener: Listener
  concerns: (url: string) => boolean
}

type Details = Omit<Electron.OnBeforeSendHeadersListenerDetails, 'requestHeaders'>

/** The application's listeners for the requests of its pages. */
export class WebRequestRules {
  private beforeRequest: Rule<BeforeRequest> | null = null
  private beforeSendHeaders: Rule<BeforeSendHeaders> | null = null
  headersReceived: Rule<HeadersReceived> | null = null

  constructor(private readonly onChange: () => void) {}

  readonly webRequest = refuseUnknown(
    {
      onBeforeRequest: (...args: unknown[]) => {
        // Stored before onChange runs, so a callback that reads concernRequests or headersReceived
        // sees the new state.
        this.beforeRequest = ruleFrom<BeforeRequest>(args)
        this.onChange()
      },
      onBeforeSendHeaders: (...args: unknown[]) => {
        this.beforeSendHeaders = ruleFrom<BeforeSendHeaders>(args)
        this.onChange()
      },
      onHeadersReceived: (...args: unknown[]) => {
        this.headersReceived = ruleFrom<HeadersReceived>(args)
        this.onChange()
      },
    } satisfies Partial<Electron.WebRequest>,
    'electron.WebRequest',
  )

  /**
   * headersReceived does not count here, since it matters only at the response stage.
   */
  get concernRequests(): boolean {
    return this.beforeRequest !== null || this.beforeSendHeaders !== null
  }

  /** Whether a request may be sent, and its headers if the application sets them. */
  async check(details: Details, requestHeaders: Record<string, string>): Promise<Electron.BeforeSendResponse> {
    // Both rules are read once, so replacing a listener while the first one is still deciding does
    // not affect this request.
    const { beforeRequest, beforeSendHeaders } = this
    if (beforeRequest?.concerns(details.url)) {
      const { cancel } = await new Promise<Electron.CallbackResponse>((respond) =>
        beforeRequest.listener({ ...details, uploadData: [] }, respond),
      )
      // A cancelled request does not reach the second listener.
      if (cancel) return { cancel }
    }
    // An empty answer means that the request goes ahead with its own headers.
    if (!beforeSendHeaders?.concerns(details.url)) return {}
    return new Promise((respond) => beforeSendHeaders.listener({ ...details, requestHeaders }, respond))
  }
}

/** The listener may be preceded by a filter. Passing no listener removes the rule. */
function ruleFrom<Listener>(args: unknown[]): Rule<Listener> | null {
  // The last argument is the listener in both forms, (listener) and (filter, listener).
  const listener = args.at(-1) as Listener | null
  if (!listener) return null
  const urls = args.length > 1 ? (args[0] as Electron.WebRequestFilter).urls : ['<all_urls>']
  const patterns = urls.map(patternFrom)
  // The patterns are compiled once, at registration, and one match is enough.
  return { listener, concerns: (url) => patterns.some((pattern) => pattern.test(url)) }
}

function patternFrom(pattern: string): RegExp {
  if (pattern === '<all_urls>') return /^/
  const text = pattern.replace(/[.+?^${}()|[\]\\]/g, '\\$&').replaceAll('*', '.*')
  return new RegExp(`^${text}$`)
}

const RESOURCE_TYPES: Partial<
  Record<Protocol.Network.ResourceType, Electron.OnBeforeRequestListenerDetails['resourceType']>
> = {
  Document: 'mainFrame',
  Stylesheet: 'stylesheet',
  Script: 'script',
  Image: 'image',
  Font: 'font',
  Media: 'media',
  XHR: 'xhr',
  Fetch: 'xhr',
  EventSource: 'xhr',
  Ping: 'ping',
  CSPViolationReport: 'cspReport',
}

/**
 * A Document outside a main frame is a 'subFrame', which the table alone cannot tell. Types that
 * the table lacks, such as WebSocket, become 'other'.
 */
export function resourceType(type: Protocol.Network.ResourceType, isMainFrame: boolean) {
  return type === 'Document' && !isMainFrame ? 'subFrame' : (RESOURCE_TYPES[type] ?? 'other')
}
