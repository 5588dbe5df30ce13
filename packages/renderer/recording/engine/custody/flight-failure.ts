import { createDeferred } from '#shared/async/deferred'
import type { FaultReportOptions } from '../faults/fault-reporter'
import { CustodyError, errorMessageOf, isQuotaError, type RecordingFailureCode } from '../recording-failure'
import { RecordingStoreUnavailableError } from '../store/store-errors'
import { blockStart } from './capture-lease'
import { type Custody, phaseOf } from './custody'
import type { CustodyFlight, FlightOutcome, StopResult } from './flight'
import { deactivate, drainCapture } from './release-capture'

function failureCodeOf({ session }: Custody, flight: CustodyFlight, error: unknown): RecordingFailureCode {
  if (isQuotaError(error)) return 'storage-full'
  const isUnavailable =
    error instanceof RecordingStoreUnavailableError ||
    (flight.run === null && session.read().storage.kind === 'unavailable')
  return isUnavailable ? 'storage-unavailable' : 'persist-failed'
}

/** Reports a storage error under the step in which it happened, unless it was reported already. */
export function toCustodyError(
  custody: Custody,
  flight: CustodyFlight,
  error: unknown,
  step: string,
  key = step,
): CustodyError {
  if (error instanceof CustodyError) return error
  const fault = reportFlightFault(custody, flight, error, { scope: `host:${step}`, fingerprint: ['storage', key] })
  return new CustodyError(errorMessageOf(error), failureCodeOf(custody, flight, error), fault, error)
}

export function reportFlightFault(
  custody: Custody,
  flight: CustodyFlight,
  error: unknown,
  options: FaultReportOptions,
) {
  const origin = custody.reporter.captureOrigin({ recordingId: flight.id }, flight.record.owner)
  return custody.reporter.report(error, { origin, ...options })
}

export function beginStop(flight: FlightOutcome): Promise<StopResult> {
  flight.stopping = createDeferred<StopResult>()
  return flight.stopping.promise
}

export function settleStop(flight: FlightOutcome, result: StopResult): void {
  flight.stopping?.resolve(result)
  flight.stopping = null
}

/** Ends capture and keeps everything that was recorded. The flight can still be read, stopped and discarded. */
export function failFlight(custody: Custody, flight: CustodyFlight & FlightOutcome, error: unknown): CustodyError {
  const failure = toCustodyError(custody, flight, error, 'local-custody')
  flight.failure = failure
  blockStart(flight, null)
  settleStop(flight, { kind: 'blocked', recordingId: flight.id, error: failure })

  if (custody.active === flight && phaseOf(custody) !== 'error') {
    const { code, message, fault } = failure
    const blocked = { code, origin: 'pipeline', retryable: true, message, fault }
    custody.apply({ type: 'LOCAL_CAPTURE_BLOCKED', recordingId: flight.id, error: blocked })
  }
  custody.notify(flight)
  return failure
}

/** The first failure also closes the pipeline. A failure of that close arrives as a signal and does not try again. */
export function failAndDrain(custody: Custody, flight: CustodyFlight, error: unknown): CustodyError {
  const notify = () => custody.notify(flight)
  if (flight.failure === null) drainCapture(flight).then(notify, notify)
  return failFlight(custody, flight, error)
}

/** What comes next fails again if the cause is still there. */
export function forgetFailure(flight: FlightOutcome): void {
  flight.failure = null
}

/** A recording that was capturing becomes an interrupted one, which Resume continues. */
export function clearFailure(custody: Custody, flight: CustodyFlight): void {
  forgetFailure(flight)
  if (phaseOf(custody) === 'error') deactivate(custody, flight)
  custody.notify(flight)
}
