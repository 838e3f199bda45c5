import type Protocol from 'devtools-protocol'
import { refuseUnknown } from '../missing'

type BeforeRequest = (
  details: Electron.OnBeforeRequestListenerDetails,
  respond: (response: Electron.CallbackResponse) => void,
) => void
type HeadersReceived = (
  details: Electron.OnHeadersReceivedListenerDetails,
  respond: (response: Electron.HeadersReceivedResponse) => void,
) => void

export interface Rule<Listener> {
  listener: Listener
  concerns: (url: string) => boolean
}

/** The application's listeners for the requests of its pages. */
export class WebRequestRules {
  beforeRequest: Rule<BeforeRequest> | null = null
  headersReceived: Rule<HeadersReceived> | null = null

  constructor(private readonly onChange: () => void) {}

  readonly webRequest = refuseUnknown(
    {
      onBeforeRequest: (...args: unknown[]) => {
        this.beforeRequest = ruleFrom<BeforeRequest>(args)
        this.onChange()
      },
      onHeadersReceived: (...args: unknown[]) => {
        this.headersReceived = ruleFrom<HeadersReceived>(args)
        this.onChange()
      },
    } satisfies Partial<Electron.WebRequest>,
    'electron.WebRequest',
  )
}

/** The listener may be preceded by a filter. Passing no listener removes the rule. */
function ruleFrom<Listener>(args: unknown[]): Rule<Listener> | null {
  const listener = args.at(-1) as Listener | null
  if (!listener) return null
  const urls = args.length > 1 ? (args[0] as Electron.WebRequestFilter).urls : ['<all_urls>']
  const patterns = urls.map(patternFrom)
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

export function resourceType(type: Protocol.Network.ResourceType, isMainFrame: boolean) {
  return type === 'Document' && !isMainFrame ? 'subFrame' : (RESOURCE_TYPES[type] ?? 'other')
}
