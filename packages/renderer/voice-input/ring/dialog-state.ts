import { useState } from 'react'
import type { RingErrorCode } from '#shared/ring-domain/ring-errors'
import type { RingView } from '#shared/ring-domain/ring-snapshot'

/** Which menus, panels and dialogs of the ring block are open. A dialog about a ring keeps that ring. */
export function useRingDialogState() {
  const [menuOpen, setMenuOpen] = useState(false)
  const [moreOpen, setMoreOpen] = useState(false)
  const [howtoOpen, setHowtoOpen] = useState(false)
  const [localFirmwareTarget, setLocalFirmwareTarget] = useState<RingView | null>(null)
  const [unbindTarget, setUnbindTarget] = useState<RingView | null>(null)
  const [unbinding, setUnbinding] = useState(false)
  const [unbindError, setUnbindError] = useState<RingErrorCode | null>(null)

  return {
    ...{ menuOpen, setMenuOpen, moreOpen, setMoreOpen, howtoOpen, setHowtoOpen },
    ...{ localFirmwareTarget, setLocalFirmwareTarget },
    ...{ unbindTarget, unbinding, setUnbinding, unbindError, setUnbindError },
    promptUnbind(ring: RingView) {
      setUnbindError(null)
      setUnbindTarget(ring)
    },
    closeUnbind: () => setUnbindTarget(null),
    resetDialogs() {
      setMenuOpen(false)
      setHowtoOpen(false)
      setLocalFirmwareTarget(null)
      setUnbindTarget(null)
    },
  }
}

export type RingDialogState = ReturnType<typeof useRingDialogState>
