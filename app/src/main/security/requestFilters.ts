/**
 * A session keeps only its last `onBeforeRequest` listener, so all request filters must be added through this module.
 */
import type { OnBeforeRequestListenerDetails, Session } from 'electron'

/** Called for every request of the session, whatever its scheme. Returns whether to allow it. */
export type RequestFilter = (request: OnBeforeRequestListenerDetails) => boolean

const filtersBySession = new WeakMap<Session, RequestFilter[]>()

/** A request is cancelled by the first filter that refuses it or throws. */
export function addRequestFilter(session: Session, filter: RequestFilter): void {
  const filters = [...(filtersBySession.get(session) ?? []), filter]
  filtersBySession.set(session, filters)
  session.webRequest.onBeforeRequest((request, respond) => {
    let isAllowed = false
    try {
      isAllowed = filters.every((allows) => allows(request))
    } finally {
      respond({ cancel: !isAllowed })
    }
  })
}
