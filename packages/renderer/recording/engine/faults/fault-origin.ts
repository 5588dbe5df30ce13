import { sameRecordingOwner } from '#renderer/foundation/session/same-recording-owner'
import type { AudioDeviceCategory } from '#shared/diagnostic-feedback/audio-device-category'
import type { PayloadAttachment } from '#shared/diagnostic-feedback/json-attachment'
import type { RecordingOwner } from '#shared/recording-domain/storage/vault-owner'
import type { RecordingEventLog } from '../session/event-log'
import type { RecordingSessionSnapshot } from '../session/session-state'
import { buildRecordingStateAttachment, summarizeSessionContext } from './state-summary'

export type FaultContext = Readonly<Record<string, unknown>>

export interface ReportedDevice {
  readonly kind: AudioDeviceCategory
  readonly idHash: string | null
}

interface Observation {
  readonly context: FaultContext
  readonly attachment: PayloadAttachment
}

/** Who began an operation and what the session looked like then. */
export interface FaultOrigin extends Observation {
  readonly operationId: string
  readonly user: { readonly id: string } | null
  /** The session as it is now; null once the operation is no longer current. */
  observe?(): Observation | null
}

export interface OriginSources {
  getSnapshot(): RecordingSessionSnapshot
  getOwner(): RecordingOwner | null
  readonly eventLog: RecordingEventLog
}

/** Takes the observations that reports carry, and remembers the device and the timing marks for them. */
export function createOriginRecorder({ getSnapshot, getOwner, eventLog }: OriginSources) {
  const marks: Record<string, number> = {}
  let device: ReportedDevice | null = null

  function observe(snapshot: RecordingSessionSnapshot | null, timing: string, own: FaultContext): Observation {
    const seenDevice = snapshot && device
    const context = {
      ...summarizeSessionContext(snapshot),
      observationTiming: snapshot ? timing : 'unavailable',
      observedAtMs: Date.now(),
      ...(snapshot && marks),
      deviceKind: seenDevice?.kind ?? 'unknown',
      deviceIdHash: seenDevice?.idHash ?? null,
      online: globalThis.navigator?.onLine ?? null,
      ...own,
    }
    return { context, attachment: buildRecordingStateAttachment(snapshot, snapshot ? eventLog.snapshot() : []) }
  }

  function captureOrigin(own: FaultContext = {}, owner = getOwner(), isStillCurrent?: () => boolean): FaultOrigin {
    // Another account's session never goes into this owner's report.
    const isCurrent = () =>
      (isStillCurrent?.() ?? true) && (owner === getOwner() || sameRecordingOwner(owner, getOwner()))
    const ownerContext = { account: owner?.account ?? null, environment: owner?.environment ?? null }
    return {
      operationId: crypto.randomUUID(),
      user: owner?.account.startsWith('uid-') ? { id: owner.account.slice('uid-'.length) } : null,
      ...observe(isCurrent() ? getSnapshot() : null, 'operation-start', { ...ownerContext, ...own }),
      ...(isStillCurrent && { observe: () => (isCurrent() ? observe(getSnapshot(), 'fault', own) : null) }),
    }
  }

  return {
    captureOrigin,
    mark(name: string, value: number): void {
      if (Number.isFinite(value)) marks[name] = Math.round(value)
    },
    setDevice(next: ReportedDevice | null): void {
      device = next
    },
  }
}

/** Adds what the session looks like now. The operation keeps the recording and task that it began with. */
export function refreshOrigin(origin: FaultOrigin): FaultOrigin {
  const observed = origin.observe?.()
  if (!observed) return origin
  const { recordingId, taskId } = origin.context
  return { ...origin, ...observed, context: { ...origin.context, ...observed.context, recordingId, taskId } }
}
