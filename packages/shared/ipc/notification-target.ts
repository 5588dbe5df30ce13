import { isDay } from '../calendar-domain/day'
import { CHAT_SESSION_ID } from '../voice-input-domain/chat-session-id'
import type { platformChannels } from './channels'

/** Where a click on a system notification leads. */
export type NotificationNavigateTarget =
  { kind: 'app-update' } | { kind: 'agent-session'; sessionId: string } | { kind: 'calendar'; date: string }

export function isNotificationNavigateTarget(value: unknown): value is NotificationNavigateTarget {
  if (typeof value !== 'object' || value === null || !('kind' in value)) return false
  if (value.kind === 'app-update') return true
  if (value.kind === 'calendar') return 'date' in value && isDay(value.date)
  const sessionId = 'sessionId' in value ? value.sessionId : undefined
  return value.kind === 'agent-session' && typeof sessionId === 'string' && CHAT_SESSION_ID.test(sessionId)
}

export interface NotificationTargetPushes {
  [platformChannels.notification.navigate]: NotificationNavigateTarget
}
