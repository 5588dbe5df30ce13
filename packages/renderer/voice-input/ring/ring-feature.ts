import { createExternalStore } from '#renderer/foundation/browser/external-store'
import { useStore } from '#renderer/foundation/browser/use-store'
import { getDesktopBridge } from '#renderer/foundation/platform/desktop-bridge'

const bridge = getDesktopBridge()
const isRingOn = createExternalStore(bridge?.env.labsFeatures.ring ?? false)
bridge?.labsFeatures.onChanged((features) => isRingOn.set(features.ring ?? false))

/** Whether the experiment is switched on. The core refuses every ring command while it is off. */
export function useRingFeature(): boolean {
  return useStore(isRingOn)
}
