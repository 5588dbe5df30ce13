import type { Off } from '#shared/state/disposables'
import { createListeners } from '#shared/state/listeners'
import type { RecordingFaultReporter } from '../faults/fault-reporter'
import { type RecordingEventLog, summarizeEvent } from './event-log'
import type { CustodySignal, RecordingEffect, RecordingSessionEvent, Stamped } from './session-events'
import { reduceRecordingSession } from './session-reducer'
import {
  createInitialSessionState,
  type RecordingSessionSnapshot,
  type RecordingSessionState,
  type SourceName,
  toSessionSnapshot,
} from './session-state'

export interface MeterReading {
  readonly rms: number
  readonly peak: number
}

export interface EffectBatch {
  isCurrent(): boolean
  run(effect: RecordingEffect): void | Promise<void>
}

interface ApplyOptions {
  /** Without a batch the event's effects are dropped. */
  createEffectBatch?(): EffectBatch
  onBeforeNotify?(state: RecordingSessionState): void
}

export interface RecordingSessionStore {
  read(): RecordingSessionState
  /** The same object until the state changes. */
  getSnapshot(): RecordingSessionSnapshot
  subscribe(listener: () => void): Off
  /** Levels have their own listeners, so that they never re-render ordinary subscribers. */
  subscribeMeter(source: SourceName, listener: (reading: MeterReading) => void): Off
  meter(source: SourceName, reading: MeterReading): void
  recordCustodyEvent(event: Stamped<CustodySignal>): void
  apply(event: Stamped<RecordingSessionEvent>, options?: ApplyOptions): RecordingSessionState
}

const UNTRACED_EVENTS: readonly RecordingSessionEvent['type'][] = ['FRAMES_PERSISTED', 'DEVICES_CHANGED']

export function createRecordingSessionStore(
  { eventLog }: { readonly eventLog: RecordingEventLog },
  reporter: RecordingFaultReporter,
): RecordingSessionStore {
  const subscribers = createListeners()
  const meters = { microphone: createListeners<[MeterReading]>(), system: createListeners<[MeterReading]>() }
  let state = createInitialSessionState()
  let snapshot = toSessionSnapshot(state)
  let effectChain = Promise.resolve()
  let startedAtMs: number | null = null

  function withReportedError(next: RecordingSessionState, { type }: RecordingSessionEvent): RecordingSessionState {
    if (next === state || next.phase.kind !== 'error' || next.phase.error.fault !== undefined) return next
    const fault = reporter.report(next.phase.error, { scope: `host:${type.toLowerCase()}` })
    return { ...next, phase: { kind: 'error', error: { ...next.phase.error, fault } } }
  }

  function timeFirstFrame({ type, atMs }: Stamped<RecordingSessionEvent>, isAccepted: boolean): void {
    if (type === 'LOCAL_CAPTURE_STARTED' && isAccepted) startedAtMs = atMs
    if (type === 'FRAMES_PERSISTED' && startedAtMs !== null) {
      reporter.breadcrumb('start-to-first-frame', { ms: atMs - startedAtMs })
      reporter.mark('startToFirstFrameMs', atMs - startedAtMs)
    }
    if (['FRAMES_PERSISTED', 'LOCAL_CAPTURE_RELEASED', 'LOCAL_CAPTURE_BLOCKED'].includes(type)) startedAtMs = null
  }

  function enqueue(effects: readonly RecordingEffect[], batch: EffectBatch): void {
    const origin = reporter.captureOrigin()
    effectChain = effectChain.then(async () => {
      try {
        for (const effect of effects) {
          if (!batch.isCurrent()) return
          await batch.run(effect)
        }
      } catch (error) {
        reporter.report(error, { origin, scope: 'host:effect-batch', fingerprint: ['protocol', 'effect-batch'] })
      }
    })
  }

  function apply(event: Stamped<RecordingSessionEvent>, options: ApplyOptions = {}): RecordingSessionState {
    eventLog.record(event)
    const { state: reduced, effects, rejection } = reduceRecordingSession(state, event)
    const next = withReportedError(reduced, event)
    const hasChanged = next !== state
    const isAccepted = hasChanged || effects.length > 0
    if (isAccepted && !UNTRACED_EVENTS.includes(event.type)) reporter.breadcrumb(event.type, summarizeEvent(event))
    if (rejection !== undefined) reporter.breadcrumb('command-rejected', { command: event.type, reason: rejection })
    timeFirstFrame(event, isAccepted)

    if (hasChanged) {
      state = next
      snapshot = toSessionSnapshot(next)
    }
    if (effects.length > 0 && options.createEffectBatch) enqueue(effects, options.createEffectBatch())
    if (hasChanged) {
      options.onBeforeNotify?.(next)
      subscribers.emit()
    }
    return state
  }

  return {
    read: () => state,
    getSnapshot: () => snapshot,
    subscribe: subscribers.add,
    subscribeMeter: (source, listener) => meters[source].add(listener),
    meter: (source, reading) => meters[source].emit(reading),
    recordCustodyEvent(event) {
      eventLog.record(event)
      if (event.type === 'PERSIST_FAILED') reporter.breadcrumb(event.type, summarizeEvent(event))
    },
    apply,
  }
}
