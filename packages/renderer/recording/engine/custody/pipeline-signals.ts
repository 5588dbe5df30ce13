import { CustodyError, type RecordingFailure } from '../recording-failure'
import type { HostSignal } from '../session/session-events'
import type { Custody } from './custody'
import { type CustodyFlight, isSealed, positionAt, raiseWatermark } from './flight'
import { failAndDrain } from './flight-failure'

function withFault({ reporter }: Custody, type: string, error: RecordingFailure): Required<RecordingFailure> {
  return { ...error, fault: error.fault ?? reporter.report(error, { scope: `host:${type.toLowerCase()}` }) }
}

function failWith(custody: Custody, flight: CustodyFlight, { message, code, fault }: Required<RecordingFailure>): void {
  failAndDrain(custody, flight, new CustodyError(message, code, fault))
}

/** Takes what a flight's own pipeline reports. */
export function handlePipelineSignal(custody: Custody, flight: CustodyFlight, signal: HostSignal): void {
  if (signal.type === 'FRAMES_FLUSHED') {
    const audio = positionAt(flight, { totalFrames: signal.upToSeq + 1, tailBytes: signal.tailBytes })
    if (!isSealed(flight) && raiseWatermark(flight, audio)) custody.notify(flight)
  } else if (signal.type === 'PERSIST_FAILED') {
    const error = withFault(custody, signal.type, signal.error)
    custody.session.recordCustodyEvent({ ...signal, error, atMs: Date.now() })
    failWith(custody, flight, error)
  } else if (custody.active === flight) {
    custody.apply('error' in signal ? { ...signal, error: withFault(custody, signal.type, signal.error) } : signal)
    // No source could be opened.
    const { phase } = custody.session.read()
    if (phase.kind === 'error' && flight.failure === null)
      failWith(custody, flight, withFault(custody, signal.type, phase.error))
  }
}
