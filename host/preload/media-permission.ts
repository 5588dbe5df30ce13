/** Asks the core before the page may use a microphone or camera. */
export function askBeforeMedia(mayUse: (mediaTypes: string[]) => Promise<boolean>): void {
  // Missing outside a secure context.
  const devices = navigator.mediaDevices as MediaDevices | undefined
  if (devices === undefined) return
  const getUserMedia = devices.getUserMedia.bind(devices)
  devices.getUserMedia = async (constraints = {}) => {
    const mediaTypes = (['audio', 'video'] as const).filter((type) => constraints[type])
    if (await mayUse(mediaTypes)) return getUserMedia(constraints)
    throw new DOMException('Permission denied', 'NotAllowedError')
  }
}
