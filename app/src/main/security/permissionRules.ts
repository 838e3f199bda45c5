import type { Session } from 'electron'

/** Besides the microphone: the Copy buttons, and speech services on this computer or in its network. */
const GRANTED = new Set(['clipboard-sanitized-write', 'local-network', 'local-network-access', 'loopback-network'])

/** Grants only the permissions that the pages use. By default Electron grants all of them. */
export function setupPermissionRules(session: Session): void {
  session.setPermissionRequestHandler((_page, permission, decide, details) => {
    const mediaTypes = ('mediaTypes' in details && details.mediaTypes) || []
    const wantsCamera = mediaTypes.includes('video')
    const isGranted = permission === 'media' ? mediaTypes.includes('audio') && !wantsCamera : GRANTED.has(permission)
    if (!isGranted) {
      console.warn(`Blocked ${wantsCamera ? 'camera' : permission} permission request.`, details.requestingUrl)
    }
    decide(isGranted)
  })
  session.setPermissionCheckHandler((_page, permission, _origin, { mediaType }) =>
    permission === 'media' ? mediaType === 'audio' : GRANTED.has(permission),
  )
}
