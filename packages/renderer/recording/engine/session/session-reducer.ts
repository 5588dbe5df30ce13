import { reduceRecordingCommand } from './command-transitions'
import { reduceRecordingHostEvent } from './host-transitions'
import type { RecordingSessionCommand, RecordingSessionEvent, SessionTransition } from './session-events'
import type { RecordingSessionState } from './session-state'

/** Commands are named in lower case, host events in upper case. */
function isCommand(event: RecordingSessionEvent): event is RecordingSessionCommand {
  return event.type === event.type.toLowerCase()
}

export function reduceRecordingSession(state: RecordingSessionState, event: RecordingSessionEvent): SessionTransition {
  return isCommand(event) ? reduceRecordingCommand(state, event) : reduceRecordingHostEvent(state, event)
}
