type MayUse = (mediaTypes: string[], isMainFrame: boolean) => Promise<boolean>

/** Asks the core before the page, or an empty frame that it made, may use a microphone or camera. */
export function askBeforeMedia(mayUse: MayUse): void {
  const guarded = new WeakSet<MediaDevices>()

  // Missing outside a secure context.
  function guard(devices: MediaDevices | undefined, isMainFrame: boolean): void {
    if (devices === undefined || guarded.has(devices)) return
    guarded.add(devices)
    const getUserMedia = devices.getUserMedia.bind(devices)
    devices.getUserMedia = async (constraints = {}) => {
      const mediaTypes = (['audio', 'video'] as const).filter((type) => constraints[type])
      if (await mayUse(mediaTypes, isMainFrame)) return getUserMedia(constraints)
      throw new DOMException('Permission denied', 'NotAllowedError')
    }
  }

  guard(navigator.mediaDevices, true)
  const contentWindow = Object.getOwnPropertyDescriptor(HTMLIFrameElement.prototype, 'contentWindow')
  Object.defineProperty(HTMLIFrameElement.prototype, 'contentWindow', {
    ...contentWindow,
    get() {
      const view: Window | null = contentWindow?.get?.call(this)
      // Null for a frame of another origin.
      if (this.contentDocument !== null) guard(view?.navigator.mediaDevices, false)
      return view
    },
  })
}
