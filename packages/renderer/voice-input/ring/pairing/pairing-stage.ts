import type { RingErrorCode } from '#shared/ring-domain/ring-errors'
import type { RingPairingFlow } from '#shared/ring-domain/ring-snapshot'
import { ringToastCopy } from '../notices/error-texts'
import type { RingVisualTone } from '../picture/ring-device-visual'
import type { RingPairingModel } from './pairing-model'

/** What the pairing dialog can show. Taking over another account's ring has a dialog of its own. */
export type RingPairingStage =
  | Exclude<RingPairingFlow, { stage: 'idle' | 'rebind_confirm_required' | 'failed' | 'scanning' }>
  | { readonly stage: 'scanning' }
  | { readonly stage: 'failed'; readonly code: RingErrorCode }

/** Null while the dialog is closed. */
export function resolvePairingStage(state: RingPairingModel['state']): RingPairingStage | null {
  const { disabled, pairingFlow, pairingErrorCode, isSearching } = state
  if (disabled) return null
  if (pairingErrorCode !== null) return { stage: 'failed', code: pairingErrorCode }
  switch (pairingFlow.stage) {
    case 'idle':
    case 'rebind_confirm_required':
      return null
    case 'scanning':
      return { stage: 'scanning' }
    case 'failed':
      // A toast is about to tell it.
      return isSearching && ringToastCopy(pairingFlow.code) !== null ? null : pairingFlow
    default:
      return pairingFlow
  }
}

/** The look of the ring's picture above a stage; null leaves the room to a list. */
export function pairingPictureTone({ stage }: RingPairingStage, showList: boolean): RingVisualTone | 'default' | null {
  switch (stage) {
    case 'scanning':
    case 'connecting':
    case 'rebinding':
      return 'search'
    case 'selecting':
      return showList ? null : 'default'
    case 'succeeded':
      return 'default'
    case 'failed':
      return 'dim'
  }
}

/** Ends the stage on screen, when the dialog is closed by its button or with Escape. */
export function closePairingStage(shown: RingPairingStage, actions: RingPairingModel['actions']): void {
  if (shown.stage === 'succeeded') actions.completeSuccess(shown.ringId)
  else if (shown.stage === 'failed') actions.dismissFailedStage()
  else if (shown.stage === 'scanning' || shown.stage === 'selecting') actions.cancelScan()
  else actions.cancelConnecting()
}
