import { createContext, useState } from 'react'
import { toastApi } from '#renderer/ui/toast-api'
import type { RingCommandResult } from '#shared/ring-domain/ring-command'
import type { RingErrorCode } from '#shared/ring-domain/ring-errors'
import type { RingFleetSnapshot, RingPairingFlow, RingScanCandidate } from '#shared/ring-domain/ring-snapshot'
import type { RingActionError } from '../action-error'
import type { RingActions } from '../device-controller'
import { RADIO_TOAST, ringToastCopy } from '../notices/error-texts'

/** A failure of the page's own command is void as soon as the flow has gone on to one of these. */
const NEW_BEGINNINGS: readonly RingPairingFlow['stage'][] = ['idle', 'scanning', 'succeeded']

/** The code of a pairing command that failed, for as long as its step is shown. */
export function useRingPairingErrorState({ pairingFlow }: RingFleetSnapshot) {
  const [pairingErrorCode, setPairingErrorCode] = useState<RingErrorCode | null>(null)
  if (pairingErrorCode !== null && NEW_BEGINNINGS.includes(pairingFlow.stage)) setPairingErrorCode(null)
  return { pairingErrorCode, setPairingErrorCode }
}

interface RingPairingModelOptions {
  readonly disabled: boolean
  readonly snapshot: RingFleetSnapshot
  readonly pairingErrorCode: RingErrorCode | null
  readonly setPairingErrorCode: (code: RingErrorCode | null) => void
  /** The answer to a search that began in this page is still to be handled. */
  readonly isSearching: boolean
  readonly actions: RingActions
  readonly setViewRingId: (ringId: string) => void
  readonly setActionError: (error: RingActionError | null) => void
  readonly onRescan: () => Promise<void>
}

export function createRingPairingModel(options: RingPairingModelOptions) {
  const { disabled, snapshot, pairingErrorCode, setPairingErrorCode, isSearching, actions } = options
  const { pairingFlow, rings, primaryRingId } = snapshot

  async function handleResult(candidateId: string, result: RingCommandResult): Promise<void> {
    // The flow itself leads on to the confirmation for a ring of another account.
    if (result.ok || 'cancelled' in result || result.code === 'RING_BOUND_TO_OTHER_ACCOUNT') return
    const { code } = result
    const toastText = ringToastCopy(code)
    if (code === 'RING_WIPE_FAILED') {
      // The ring is the account's by now, and its details tell what is left to do.
      options.setViewRingId(candidateId)
      options.setActionError({ ringId: candidateId, code, connectionScoped: false })
    } else if (toastText !== null) {
      toastApi.info(toastText, RADIO_TOAST)
    } else {
      setPairingErrorCode(code)
      return
    }
    await actions.dismissPairingFlow(false)
  }

  function send(command: () => Promise<RingCommandResult>, candidateId?: string): void {
    setPairingErrorCode(null)
    void command().then((result) => (candidateId === undefined ? undefined : handleResult(candidateId, result)))
  }

  return {
    state: { disabled, pairingFlow, pairingErrorCode, isSearching, rings, primaryRingId },
    actions: {
      cancelScan: () => send(actions.cancelScan),
      dismissFlow: (returnToCandidates: boolean) => send(() => actions.dismissPairingFlow(returnToCandidates)),
      dismissFailedStage() {
        const { stage } = pairingFlow
        // The dialog has told it, so the block need not.
        options.setActionError(null)
        if (stage === 'idle') setPairingErrorCode(null)
        else send(() => actions.dismissPairingFlow(stage === 'rebind_confirm_required'))
      },
      cancelConnecting: () => send(() => actions.dismissPairingFlow(false)),
      chooseCandidate: ({ id }: RingScanCandidate) => send(() => actions.connectCandidate(id), id),
      rescan: () => void options.onRescan(),
      completeSuccess(ringId: string) {
        options.setViewRingId(ringId)
        send(() => actions.dismissPairingFlow(false))
      },
      advanceRebindStep: (id: string) => send(() => actions.confirmRebindStep(id, 1), id),
      confirmRebind: (id: string) => send(() => actions.confirmRebindStep(id, 2), id),
    },
  }
}

export type RingPairingModel = ReturnType<typeof createRingPairingModel>

export const RingPairingContext = createContext<RingPairingModel | null>(null)
