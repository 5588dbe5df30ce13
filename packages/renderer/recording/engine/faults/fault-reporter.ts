import { addRendererBreadcrumb, reportRendererError } from '#renderer/foundation/telemetry/renderer-reporter'
import { generateProvisionalHexEventId } from '#shared/diagnostic-feedback/event-id'
import type { FaultLevel } from '#shared/diagnostic-feedback/recent-fault-ring'
import { createNamedError, type FaultReference, isRecordingFailure } from '../recording-failure'
import {
  createOriginRecorder,
  type FaultContext,
  type FaultOrigin,
  type OriginSources,
  refreshOrigin,
} from './fault-origin'
import { summarizeSessionContext } from './state-summary'

const REPEAT_WINDOW_MS = 5000
const MAX_ORIGINS = 64
const MAX_RECENT_REPORTS = 128

const UNKNOWN_ORIGIN_CONTEXT = {
  ...summarizeSessionContext(null),
  originUnavailable: true,
  account: null,
  environment: null,
  observationTiming: 'unavailable',
}

/** The page cannot see whether a report arrived. */
const DELIVERY_CONTEXT = {
  delivery: 'unknown',
  offlineQueueLimit: 30,
  offlineQueuePersistence: 'unobserved',
  offlineQueueLossCount: null,
}

type FaultArea = 'domain' | 'storage' | 'protocol' | 'device' | 'worker' | 'worklet' | 'watchdog' | 'gum'

export interface FaultReportOptions {
  readonly origin?: FaultOrigin
  /** The earlier failure that this attempt repeats: the report keeps its trace and is never suppressed. */
  readonly fault?: FaultReference
  readonly scope?: string
  readonly fingerprint?: readonly [FaultArea, string]
  readonly level?: FaultLevel
  readonly context?: FaultContext
}

export type RecordingFaultReporter = ReturnType<typeof createRecordingFaultReporter>

interface RecentReport {
  readonly atMs: number
  readonly fault: FaultReference
  suppressed: number
}

function remember<Value>(map: Map<string, Value>, key: string, value: Value, limit: number): void {
  map.delete(key)
  map.set(key, value)
  const [oldest] = map.keys()
  if (map.size > limit && oldest !== undefined) map.delete(oldest)
}

export function createRecordingFaultReporter(sources: OriginSources, send = reportRendererError) {
  const recorder = createOriginRecorder(sources)
  const originsByTrace = new Map<string, FaultOrigin>()
  const recentReports = new Map<string, RecentReport>()

  function subjectOf({ origin, fault }: FaultReportOptions, base: FaultOrigin | undefined): string {
    if (origin) return origin.operationId
    if (fault) return `${base?.context.account ?? null}:${base?.context.recordingId ?? null}`
    return `${sources.getOwner()?.account ?? null}:${sources.getSnapshot().activeRecordingId}`
  }

  function report(thrown: unknown, options: FaultReportOptions = {}): FaultReference {
    const { fault: continued, scope, level = 'error' } = options
    const failure = isRecordingFailure(thrown) ? thrown : null
    const fingerprint = options.fingerprint ?? (failure ? ['domain', failure.code] : undefined)
    const base = continued ? originsByTrace.get(continued.traceId) : options.origin
    const key = `${subjectOf(options, base)}:${fingerprint?.join('|') ?? scope ?? 'none'}`
    const atMs = Date.now()
    const recent = recentReports.get(key)
    if (recent && !failure && !continued && atMs - recent.atMs < REPEAT_WINDOW_MS) {
      recent.suppressed += 1
      return recent.fault
    }

    const known = base ?? (continued ? undefined : recorder.captureOrigin({}, sources.getOwner(), () => true))
    const origin = known && refreshOrigin(known)
    const fault = {
      traceId: continued?.traceId ?? crypto.randomUUID(),
      eventId: generateProvisionalHexEventId(),
      attempt: (continued?.attempt ?? 0) + 1,
    }
    remember(recentReports, key, { atMs, fault, suppressed: 0 }, MAX_RECENT_REPORTS)
    if (origin) remember(originsByTrace, fault.traceId, origin, MAX_ORIGINS)

    const recording = {
      ...(origin?.context ?? UNKNOWN_ORIGIN_CONTEXT),
      ...options.context,
      ...(failure && { errorCode: failure.code, errorOrigin: failure.origin, errorRetryable: failure.retryable }),
      ...(recent !== undefined && recent.suppressed > 0 && { suppressedRepeats: recent.suppressed }),
      ...fault,
      operationId: origin?.operationId ?? null,
      attemptAtMs: atMs,
      ...DELIVERY_CONTEXT,
    }
    send(failure ? createNamedError('RecordingError', failure.message) : thrown, 'recording', {
      level,
      scope,
      fingerprint,
      eventId: fault.eventId,
      user: origin?.user ?? null,
      attachment: origin?.attachment,
      contexts: { recording },
    })
    return fault
  }

  return {
    ...recorder,
    report,
    breadcrumb(message: string, data?: FaultContext): void {
      addRendererBreadcrumb('recording', message, { ...data }, 'warning')
    },
  }
}

let currentReporter: RecordingFaultReporter | null = null

/** Null until the page's recording runtime exists. */
export function getRecordingFaultReporter(): RecordingFaultReporter | null {
  return currentReporter
}

export function setRecordingFaultReporter(reporter: RecordingFaultReporter): void {
  currentReporter = reporter
}
