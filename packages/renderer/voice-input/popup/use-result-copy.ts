import { useRef, useState } from 'react'
import { useMoment } from '../use-moment'

const CONFIRMATION_MS = 1600

interface ResultCopyOptions {
  readonly isVisible: boolean
  /** The presentation that is being copied from; results for an older one are not shown. */
  readonly version: number
  readonly onCopy: () => Promise<void>
}

/** The state of the copy button. The core reports a failure in the card's next snapshot. */
export function useResultCopy({ isVisible, version, onCopy }: ResultCopyOptions) {
  const [pendingVersion, setPendingVersion] = useState<number | null>(null)
  const copied = useMoment<number>(CONFIRMATION_MS)
  const inFlight = useRef<number | null>(null)

  async function copy(): Promise<void> {
    if (inFlight.current === version) return
    inFlight.current = version
    setPendingVersion(version)
    try {
      await onCopy()
      copied.start(version)
    } catch {
      // The core has noted it, and says so on the card.
    } finally {
      if (inFlight.current === version) inFlight.current = null
      setPendingVersion((pending) => (pending === version ? null : pending))
    }
  }

  return {
    copy: () => void copy(),
    isPending: isVisible && pendingVersion === version,
    isCopied: isVisible && copied.value === version,
  }
}
