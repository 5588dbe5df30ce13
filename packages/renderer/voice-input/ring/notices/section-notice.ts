import type { RingErrorCode } from '#shared/ring-domain/ring-errors'
import type { RingPairingFlow, RingView } from '#shared/ring-domain/ring-snapshot'
import type { RingActionError } from '../action-error'
import { isRingBusy, isRingTransitioning } from '../ring-view'
import {
  isPersistentRingCode,
  ringBannerText,
  ringErrorCopy,
  ringFirmwareErrorCopy,
  ringStatusErrorCode,
} from './error-texts'

export interface RingNoticeSource {
  readonly hasRings: boolean
  readonly radioCode: RingErrorCode | null
  readonly current: RingView | undefined
  /** Belongs to the current ring, or to none. */
  readonly actionError: RingActionError | null
  readonly pairingFlow: RingPairingFlow
}

interface RingNoticeCode {
  readonly code: RingErrorCode | null
  readonly actionFailed: boolean
}

export type RingNotice =
  | { readonly kind: 'connection_limit' }
  | { readonly kind: 'inline_alert'; readonly copy: string; readonly code: RingErrorCode }
  | {
      readonly kind: 'error_banner'
      readonly errorCode: RingErrorCode
      readonly actionFailed: boolean
      readonly dismissible: boolean
    }

const NO_CODE: RingNoticeCode = { code: null, actionFailed: false }
const failedAction = (code: RingErrorCode | null): RingNoticeCode => ({ code, actionFailed: code !== null })
const state = (code: RingErrorCode | null): RingNoticeCode => ({ code, actionFailed: false })

const alertCopy = (code: RingErrorCode | null) => ringFirmwareErrorCopy(code) ?? ringErrorCopy(code)

function resolveCurrentRingCode(current: RingView, error: RingActionError | null): RingNoticeCode {
  const { connectionState, errorCode, dfuState } = current
  if (connectionState === 'error') {
    const code = error?.code ?? errorCode
    return alertCopy(code) === null ? NO_CODE : state(code)
  }
  if (isRingTransitioning(current) || isRingBusy(current)) {
    return error === null || error.connectionScoped ? NO_CODE : failedAction(error.code)
  }
  const toldByStatus = ringStatusErrorCode(current)
  if (error !== null) return error.code === toldByStatus ? NO_CODE : failedAction(error.code)
  if (dfuState.status === 'failed') return failedAction(dfuState.code)
  const isTold = errorCode === toldByStatus || (errorCode !== 'RING_CONNECTION_LIMIT' && alertCopy(errorCode) === null)
  return isTold ? NO_CODE : state(errorCode)
}

/** The one code that the block tells below its rows. Dialogs and the status row tell theirs. */
export function resolveRingSectionNoticeCode(source: RingNoticeSource): RingNoticeCode {
  const { hasRings, radioCode, current, actionError, pairingFlow } = source
  const isToldByDialog = pairingFlow.stage === 'failed' && pairingFlow.code === actionError?.code
  const error = isToldByDialog ? null : actionError
  if (!hasRings) return error === null ? state(radioCode) : failedAction(error.code)
  if (radioCode !== null) {
    const isWipeOwed = [error?.code, current?.errorCode].includes('RING_WIPE_FAILED')
    return isWipeOwed ? state('RING_WIPE_FAILED') : NO_CODE
  }
  return current === undefined ? NO_CODE : resolveCurrentRingCode(current, error)
}

export function resolveRingSectionNotice({ code, actionFailed }: RingNoticeCode, source: RingNoticeSource) {
  if (code === null) return null
  if (code === 'RING_CONNECTION_LIMIT') return { kind: 'connection_limit' } satisfies RingNotice
  const copy = alertCopy(code)
  if (copy !== null) return { kind: 'inline_alert', copy, code } satisfies RingNotice
  const isToldByStatus = source.hasRings && source.radioCode !== null
  if (code === 'RING_NOT_FOUND' || isToldByStatus || ringBannerText(code, actionFailed) === null) return null
  const dismissible = actionFailed || !isPersistentRingCode(code)
  return { kind: 'error_banner', errorCode: code, actionFailed, dismissible } satisfies RingNotice
}
