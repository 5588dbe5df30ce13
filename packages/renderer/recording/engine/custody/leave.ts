import { retryFailedAssets } from './assets'
import { flushContent } from './content'
import type { Custody, LeaveResult } from './custody'
import type { CustodyFlight } from './flight'
import { stopRecording } from './seal'

async function makeSafe(custody: Custody, flight: CustodyFlight, isRepeated: boolean): Promise<LeaveResult> {
  try {
    if (isRepeated) retryFailedAssets(custody, flight)
    // A discard that is on disk continues at the next start.
    if (flight.record.abandon) return { kind: 'ready' }
    if (custody.active === flight || flight.stopping !== null || flight.accepted.abandon) {
      const stopped = await stopRecording(custody, flight)
      if (stopped.kind === 'blocked') return stopped
    }
    if (!flight.accepted.abandon) await flushContent(custody, flight)
    return { kind: 'ready' }
  } catch (error) {
    return { kind: 'blocked', recordingId: flight.id, error }
  }
}

/** Nobody can do anything about another account's recording, or should hear of it. It is only saved if it can be. */
async function makeSafeForUser(custody: Custody, flight: CustodyFlight, isRepeated: boolean): Promise<LeaveResult> {
  const result = await makeSafe(custody, flight, isRepeated)
  return custody.isSignedIn(flight.record.owner) ? result : { kind: 'ready' }
}

async function makeAllSafe(custody: Custody, isRepeated: boolean): Promise<LeaveResult> {
  const results = await Promise.all(
    [...custody.flights.values()].map((flight) => makeSafeForUser(custody, flight, isRepeated)),
  )
  const blocked = results.find((result) => result.kind === 'blocked')
  custody.reporter.breadcrumb('local-leave-prepared', {
    flightCount: results.length,
    ...(blocked ? { outcome: 'blocked', blockedRecordingId: blocked.recordingId } : { outcome: 'ready' }),
  })
  return blocked ?? { kind: 'ready' }
}

/** Freezes all input, stops the active recording and saves every other one. A blocked leave can be asked again. */
export function prepareLocalLeave(custody: Custody): Promise<LeaveResult> {
  const isRepeated = custody.leave !== null
  const leave = custody.leave ?? { pending: null }
  custody.leave = leave
  leave.pending ??= makeAllSafe(custody, isRepeated).then((result) => {
    if (result.kind === 'blocked') leave.pending = null
    return result
  })
  return leave.pending
}

/** The page goes on after all: lifts the freeze and wakes the work that it held back. */
export function resumeAfterLeave(custody: Custody): void {
  if (custody.leave === null) return
  custody.leave = null
  for (const flight of custody.flights.values()) custody.wake.emit(flight)
}
