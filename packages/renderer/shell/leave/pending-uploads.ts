import { getDesktopBridge } from '#renderer/foundation/platform/desktop-bridge'
import type { Off } from '#shared/state/disposables'

const holds = new Set<object>()

export function hasPendingUploads(): boolean {
  return holds.size > 0
}

export function reportPendingUploads(): void {
  void getDesktopBridge()?.uploads.setPending(hasPendingUploads())
}

/** Marks an upload as unfinished until the result is called. Meanwhile the core asks the user before the page goes. */
export function holdPendingUpload(): Off {
  const hold = {}
  holds.add(hold)
  if (holds.size === 1) reportPendingUploads()
  return () => {
    if (holds.delete(hold) && holds.size === 0) reportPendingUploads()
  }
}
