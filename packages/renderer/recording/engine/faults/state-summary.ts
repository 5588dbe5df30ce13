import { type PayloadAttachment, sanitizeJsonAttachment } from '#shared/diagnostic-feedback/json-attachment'
import { utf8ByteLength } from '#shared/diagnostic-feedback/utf8-text'
import type { EventSummary } from '../session/event-log'
import type { RecordingPhase, RecordingSessionSnapshot, SourceTrack } from '../session/session-state'

const FILE_NAME = 'recording-state.json'
const MAX_ATTACHMENT_BYTES = 16 * 1024

function summarizeTrack(track: SourceTrack | undefined) {
  if (track?.status !== 'failed') return { status: track?.status ?? 'missing' }
  return { status: track.status, errorCode: track.error.code, retryable: track.error.retryable }
}

export function summarizeRecordingPhase(phase: RecordingPhase) {
  const { kind } = phase
  if (phase.kind === 'error') {
    const { code, origin, retryable } = phase.error
    return { kind, error: { code, origin, retryable } }
  }
  if (phase.kind !== 'recording' && phase.kind !== 'paused') return { kind }
  const { microphone, system } = phase.tracks
  return { kind, tracks: { microphone: summarizeTrack(microphone), system: summarizeTrack(system) } }
}

/** The few values that every report carries in its context. */
export function summarizeSessionContext(snapshot: RecordingSessionSnapshot | null) {
  return {
    phase: snapshot?.phase.kind ?? null,
    recordingId: snapshot?.activeRecordingId ?? null,
    storage: snapshot?.storage.kind ?? null,
    activeMs: snapshot?.activeMs ?? null,
  }
}

/** The session without device names and ids. */
export function summarizeSessionSnapshot(snapshot: RecordingSessionSnapshot) {
  const { enabled, deviceId, devices } = snapshot.sources.microphone
  return {
    ...summarizeSessionContext(snapshot),
    phase: summarizeRecordingPhase(snapshot.phase),
    startGate: snapshot.startGate,
    microphone: { enabled, selection: deviceId === null ? 'automatic' : 'explicit', deviceCount: devices.length },
    system: snapshot.sources.system,
  }
}

function buildDocument(snapshot: RecordingSessionSnapshot | null, events: readonly EventSummary[]) {
  if (snapshot === null) {
    const meta = { schemaVersion: 1, observation: 'unavailable', capturedEventCount: 0, droppedEventCount: null }
    return { snapshot: null, recentEvents: [], meta }
  }
  const summary = summarizeSessionSnapshot(snapshot)
  for (let dropped = 0; ; dropped++) {
    const meta = {
      schemaVersion: 1,
      observation: 'live',
      capturedEventCount: events.length,
      droppedEventCount: dropped,
    }
    const document = { snapshot: summary, recentEvents: events.slice(dropped), meta }
    if (dropped === events.length || utf8ByteLength(JSON.stringify(document)) < MAX_ATTACHMENT_BYTES) return document
  }
}

/** The oldest events are dropped until the file fits. */
export function buildRecordingStateAttachment(
  snapshot: RecordingSessionSnapshot | null,
  events: readonly EventSummary[],
): PayloadAttachment {
  const document = buildDocument(snapshot, events)
  return sanitizeJsonAttachment(document, FILE_NAME, MAX_ATTACHMENT_BYTES) ?? { filename: FILE_NAME, data: '{}' }
}
