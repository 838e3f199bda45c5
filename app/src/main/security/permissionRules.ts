import type { Session } from 'electron'

/** The pages record sound, never pictures: the camera stays closed, everything else is granted. */
export function setupPermissionRules(session: Session): void {
  session.setPermissionRequestHandler((_page, permission, decide, details) => {
    const wantsCamera = permission === 'media' && 'mediaTypes' in details && details.mediaTypes?.includes('video')
    if (wantsCamera) console.warn('Blocked camera permission request.', details.requestingUrl)
    decide(!wantsCamera)
  })
  session.setPermissionCheckHandler(
    (_page, permission, _origin, details) => !(permission === 'media' && details.mediaType === 'video'),
  )
}
