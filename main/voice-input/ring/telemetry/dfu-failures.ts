/*
 * Reduces the phases and failures of a firmware update to words from two fixed lists, so free text
 * does not pass through. A failure is judged cause by cause, and the first cause that is
 * recognised decides. Null means that nothing matched.
 */
import { isRingDomainError, readFailureMessage } from '#shared/ring-domain/ring-errors'
import { listCauses } from '../cause-chain'

export const RING_DFU_PHASES = [
  'zip-parse',
  'connect',
  'enter-bootloader',
  'scan-bootloader',
  'init-packet',
  'firmware',
  'complete',
] as const

/**
 * The classifier below answers null, not `unknown`, when it recognises nothing.
 */
export const RING_DFU_FAILURE_REASONS = [
  'target_not_found',
  'bootloader_not_found',
  'multiple_bootloaders',
  'dfu_service_missing',
  'not_in_bootloader_mode',
  'buttonless_rejected',
  'buttonless_timeout',
  'buttonless_disconnect_timeout',
  'control_point_timeout',
  'gatt_timeout',
  'dfu_connection_interrupted',
  'client_closed',
  'zip_invalid',
  'dfu_in_progress',
  'prn_crc_mismatch',
  'dfu_operation_failed',
  'reboot_reconnect_failed',
  'watchdog_timeout',
  'unknown',
] as const

export type RingDfuPhase = (typeof RING_DFU_PHASES)[number]
export type RingDfuFailureReason = (typeof RING_DFU_FAILURE_REASONS)[number]

/** Lower-case fragments of the messages of the ring SDK, the worker and the link. The first match wins. */
const DFU_FAILURE_MESSAGE_RULES: readonly (readonly [string, RingDfuFailureReason])[] = [
  ['dfu target not found', 'target_not_found'],
  ['dfu connection interrupted', 'dfu_connection_interrupted'],
  ['dfu client closed', 'client_closed'],
  ['dfu zip is invalid', 'zip_invalid'],
  ['dfu already in progress', 'dfu_in_progress'],
  ['firmware update is already in progress', 'dfu_in_progress'],
  ['dfu operation failed', 'dfu_operation_failed'],
  ['did not advertise after dfu reboot', 'reboot_reconnect_failed'],
]

export function normalizeRingDfuPhase(phase: string | null | undefined): RingDfuPhase | null {
  // Forgives case and outer spaces: ' Init-Packet ' becomes 'init-packet'. A missing phase matches
  // nothing and gives null.
  const name = phase?.trim().toLowerCase()
  return RING_DFU_PHASES.find((known) => known === name) ?? null
}

export function classifyRingDfuFailureReason(failure: unknown): RingDfuFailureReason | null {
  // A general error around 'DFU connection interrupted.' has no match itself, so the search goes
  // on to the inner one and gives `dfu_connection_interrupted`.
  return listCauses(failure).map(classifySingleDfuFailureReason).find(Boolean) ?? null
}

function classifySingleDfuFailureReason(cause: unknown): RingDfuFailureReason | null {
  // The code is checked before the text, so the wording of a watchdog error cannot put it under
  // another reason.
  if (isRingDomainError(cause) && cause.code === 'RING_FIRMWARE_WATCHDOG_TIMEOUT') return 'watchdog_timeout'
  const message = readFailureMessage(cause).toLowerCase()
  return DFU_FAILURE_MESSAGE_RULES.find(([fragment]) => message.includes(fragment))?.[1] ?? null
}
