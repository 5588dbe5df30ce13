import type { CustodySignal, RecordingSessionEvent, Stamped } from './session-events'

const CAPACITY = 100

export type LoggedEvent = Stamped<RecordingSessionEvent | CustodySignal>

export type EventSummary = Readonly<Record<string, string | number | boolean>>

export interface RecordingEventLog {
  record(event: LoggedEvent): void
  /** The recent events, oldest first. */
  snapshot(): readonly EventSummary[]
}

/** The members of an event that may go into a report: no device names or ids, no error texts. */
export function summarizeEvent(event: LoggedEvent): EventSummary {
  return {
    type: event.type,
    atMs: event.atMs,
    ...('recordingId' in event && { recordingId: event.recordingId }),
    ...('source' in event && { source: event.source }),
    ...('error' in event && { errorCode: event.error.code }),
    ...('upToSeq' in event && { upToSeq: event.upToSeq }),
    ...('devices' in event && { deviceCount: event.devices.length }),
    ...('enabled' in event && { enabled: event.enabled }),
    ...('ok' in event && { ok: event.ok }),
    ...('reason' in event && { reason: event.reason }),
  }
}

export function createRecordingEventLog(): RecordingEventLog {
  const events: EventSummary[] = []
  return {
    record(event) {
      // Progress arrives five times a second and would push everything else out.
      if (event.type === 'FRAMES_PERSISTED' && events.at(-1)?.type === event.type) events.pop()
      // In a silence the devices are listed every 20 seconds.
      const listed = events.findLast(({ type }) => type === 'DEVICES_CHANGED')
      if (event.type === 'DEVICES_CHANGED' && event.devices.length === listed?.deviceCount) return
      events.push(summarizeEvent(event))
      if (events.length > CAPACITY) events.shift()
    },
    snapshot: () => [...events],
  }
}
