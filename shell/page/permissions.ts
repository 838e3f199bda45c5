type Ask = (question: string, ...values: unknown[]) => Promise<unknown>

/** The browser grants every recording request, so the application's rules are checked here first. */
export function guardRecording(ask: Ask): void {
  const { mediaDevices, permissions } = navigator
  // Pages on insecure origins have no media devices.
  if (!mediaDevices) return

  const record = mediaDevices.getUserMedia.bind(mediaDevices)
  mediaDevices.getUserMedia = async (constraints = {}) => {
    const mediaTypes = [constraints.audio && 'audio', constraints.video && 'video'].filter(Boolean)
    if (!(await ask('may record', mediaTypes))) throw new DOMException('Permission denied', 'NotAllowedError')
    return record(constraints)
  }

  const query = permissions.query.bind(permissions)
  permissions.query = async (descriptor) => {
    const status = await query(descriptor)
    const kind = { microphone: 'audio', camera: 'video' }[descriptor.name as string]
    if (!kind) return status
    const state = (await ask('is recording allowed', kind)) ? 'granted' : 'denied'
    return Object.defineProperty(status, 'state', { value: state })
  }
}
