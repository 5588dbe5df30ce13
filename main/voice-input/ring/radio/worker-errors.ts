/*
 * Builds and recognises the errors with which a worker run ends, keeping a crash apart from an
 * intended stop.
 */
import { listCauses } from '../cause-chain'
import { INTENTIONAL_WORKER_TERMINATION_PREFIX } from '../telemetry/noise'

export class RingWorkerUnexpectedExitError extends Error {
  override readonly name = 'RingWorkerUnexpectedExitError'
  readonly exitCode: number
  readonly exitedGeneration: number

  constructor(exitCode: number, exitedGeneration: number) {
    super(`Ring BLE utility process exited unexpectedly (code=${exitCode}, generation=${exitedGeneration}).`)
    this.exitCode = exitCode
    this.exitedGeneration = exitedGeneration
  }
}

/** Whether the failure is a crash of the worker, or was caused by one. */
export function isRingWorkerUnexpectedExitError(failure: unknown): boolean {
  // Looks through the causes too, so a crash wrapped in another error still counts.
  return listCauses(failure).some((cause) => cause instanceof RingWorkerUnexpectedExitError)
}

/**
 * A plain Error, so the client does not report it as a crash. The code 0 is fixed text.
 */
export function createWorkerTerminatedError(generation: number): Error {
  return new Error(`${INTENTIONAL_WORKER_TERMINATION_PREFIX}(code=0, generation=${generation}).`)
}

export function formatExitCodeKey(exitCode: number): string {
  // -11 gives "exit_neg_11", 9 gives "exit_code_9", and NaN counts as 1.
  const code = Number.isFinite(exitCode) ? Math.trunc(exitCode) : 1
  return code < 0 ? `exit_neg_${-code}` : `exit_code_${code}`
}
