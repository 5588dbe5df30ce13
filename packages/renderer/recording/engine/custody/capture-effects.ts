import { withinBudget } from '#shared/async/within-budget'
import { assertNever } from '#shared/state/assert-never'
import { SUSPEND_DRAIN_TIMEOUT_MS } from '../limits'
import type { CapturePlan, RecordingEffect } from '../session/session-events'
import type { EffectBatch } from '../session/session-store'
import { beginCaptureEpoch, blockStart, releaseCaptureLease, takeCaptureLease } from './capture-lease'
import { type Custody, phaseOf } from './custody'
import { type CustodyFlight, type FlightCaptions, isUnfinished } from './flight'
import { failAndDrain } from './flight-failure'
import { requestAudioCheckpoint, scheduleFlush } from './manifest-writes'
import { acceptInterruption, openStorage } from './open-storage'
import { sealRecording } from './seal'

/** After sleep, a locked screen or the loss of every source the pipeline is still open, but its sources are not. */
function openSources(custody: Custody, flight: CustodyFlight, plan: CapturePlan): void | Promise<void> {
  if (flight.run === null) return openStorage(custody, flight)
  if (phaseOf(custody) !== 'starting') return
  if (acceptInterruption(flight)) scheduleFlush(custody, flight)
  flight.run.openSources(plan.sources)
}

/** A paused recording holds no capture lease, so that it can be played and another window can record. */
async function followUpPause(
  custody: Custody,
  flight: CustodyFlight & FlightCaptions,
  drained: Promise<unknown> | undefined,
): Promise<void> {
  const isCurrent = beginCaptureEpoch(flight)
  flight.pauseDrain = drained
  await drained
  if (!isCurrent() || !isUnfinished(flight)) return
  releaseCaptureLease(flight)
  requestAudioCheckpoint(custody, flight)
}

async function resumeCapture(custody: Custody, flight: CustodyFlight): Promise<void> {
  const isCurrent = () => custody.active === flight && isUnfinished(flight) && phaseOf(custody) === 'recording'
  beginCaptureEpoch(flight)
  blockStart(flight, null)
  try {
    if (await takeCaptureLease(custody, flight, isCurrent)) flight.run?.openGate()
    else if (flight.startBlocked !== null) custody.apply({ type: 'pause' })
    custody.notify(flight)
  } catch (error) {
    failAndDrain(custody, flight, error)
  }
}

function runEffect(custody: Custody, flight: CustodyFlight, effect: RecordingEffect): void | Promise<void> {
  const { run } = flight
  switch (effect.type) {
    case 'open_pipeline':
      return openSources(custody, flight, effect.plan)
    case 'drain_and_close_pipeline':
      return sealRecording(custody, flight)
    // The two pauses are not awaited: a quick resume must be able to overtake their drain.
    case 'pause_pipeline':
      return void followUpPause(custody, flight, run?.closeGate())
    case 'suspend_pipeline':
      return void followUpPause(
        custody,
        flight,
        withinBudget(run?.suspend() ?? Promise.resolve(), SUSPEND_DRAIN_TIMEOUT_MS),
      )
    case 'resume_pipeline':
      return resumeCapture(custody, flight)
    case 'reopen_microphone':
      return run ? run.reopenMic(effect.deviceId) : openStorage(custody, flight)
    case 'set_system_capture':
      return run || !effect.enabled ? run?.setSystemCapture(effect.enabled) : openStorage(custody, flight)
    default:
      return assertNever(effect)
  }
}

/** Runs the session's effects on the flight that is active now, for as long as it stays active. */
export function createEffectBatch(custody: Custody): EffectBatch {
  const flight = custody.active
  return {
    isCurrent: () => flight !== null && custody.active === flight,
    run: (effect) => (flight === null ? undefined : runEffect(custody, flight, effect)),
  }
}
