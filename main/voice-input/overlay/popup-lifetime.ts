import {
  POPUP_AUTO_DISMISS_BASELINE_CHARS,
  POPUP_AUTO_DISMISS_MAX_MS,
  POPUP_AUTO_DISMISS_MIN_MS,
  POPUP_AUTO_DISMISS_MS_PER_CHAR,
  POPUP_AUTO_DISMISS_NOTICE_BONUS_MS,
  POPUP_COPY_FAILED_GRACE_MS,
  POPUP_POST_COPY_DISMISS_MS,
  POPUP_POST_INTERACTION_GRACE_MS,
} from '#shared/voice-input-domain/session-timings'
import type { VoiceInputSnapshot } from '#shared/voice-input-domain/voice-input-snapshot-schema'

export type PopupPauseReason = 'hover' | 'interaction' | 'focus'

/** How long the result card stays: the deadline is null exactly while the countdown is paused. */
export interface PopupLifetimeState extends Readonly<Record<PopupPauseReason, boolean>> {
  readonly version: number
  readonly phase: 'reading' | 'copied'
  readonly revealed: boolean
  readonly remainingMs: number
  readonly deadlineMs: number | null
  readonly lastCopyFailedToastId: number | null
}

/** Time enough to read the text, within limits. */
export function computePopupAutoDismissMs(body: string, hasNotice = false): number {
  const extraChars = Math.max(0, [...body.trim()].length - POPUP_AUTO_DISMISS_BASELINE_CHARS)
  const readingMs = POPUP_AUTO_DISMISS_MIN_MS + POPUP_AUTO_DISMISS_MS_PER_CHAR * extraChars
  return Math.min(POPUP_AUTO_DISMISS_MAX_MS, readingMs + (hasNotice ? POPUP_AUTO_DISMISS_NOTICE_BONUS_MS : 0))
}

export function isPopupLifetimePaused(state: PopupLifetimeState): boolean {
  if (!state.revealed) return true
  // Once copied, the card stays only while the user interacts with it.
  return state.phase === 'copied' ? state.interaction : state.hover || state.interaction || state.focus
}

export function snapshotPopupRemainingMs(state: PopupLifetimeState, nowMs: number): number {
  return state.deadlineMs === null ? state.remainingMs : Math.max(0, state.deadlineMs - nowMs)
}

function withRemaining(state: PopupLifetimeState, remainingMs: number, nowMs: number): PopupLifetimeState {
  return { ...state, remainingMs, deadlineMs: isPopupLifetimePaused(state) ? null : nowMs + remainingMs }
}

export function popupLifetime(
  current: PopupLifetimeState | undefined,
  { popup }: VoiceInputSnapshot,
  version: number,
  nowMs: number,
): PopupLifetimeState | undefined {
  if (!popup.visible || popup.result === null) return undefined
  const lifetime: PopupLifetimeState =
    current?.version === version
      ? current
      : {
          version,
          phase: 'reading',
          revealed: false,
          remainingMs: computePopupAutoDismissMs(popup.result.body, popup.notice !== null),
          deadlineMs: null,
          hover: false,
          interaction: false,
          focus: false,
          lastCopyFailedToastId: null,
        }
  const { feedback } = popup
  if (feedback?.kind !== 'copy_failed' || feedback.id === lifetime.lastCopyFailedToastId) return lifetime
  const remainingMs = Math.max(snapshotPopupRemainingMs(lifetime, nowMs), POPUP_COPY_FAILED_GRACE_MS)
  return withRemaining({ ...lifetime, phase: 'reading', lastCopyFailedToastId: feedback.id }, remainingMs, nowMs)
}

export function revealPopupLifetime(
  current: PopupLifetimeState | undefined,
  nowMs: number,
): PopupLifetimeState | undefined {
  if (current === undefined || current.revealed) return current
  return withRemaining({ ...current, revealed: true }, current.remainingMs, nowMs)
}

export function pausePopupLifetime(
  current: PopupLifetimeState | undefined,
  reason: PopupPauseReason,
  active: boolean,
  nowMs: number,
): PopupLifetimeState | undefined {
  if (current === undefined || current[reason] === active) return current
  const updated = { ...current, [reason]: active }
  const wasPaused = isPopupLifetimePaused(current)
  const isPaused = isPopupLifetimePaused(updated)
  if (!wasPaused && !isPaused) return updated
  const left = snapshotPopupRemainingMs(current, nowMs)
  if (isPaused) return { ...updated, remainingMs: left, deadlineMs: null }
  const least = current.phase === 'copied' ? POPUP_POST_COPY_DISMISS_MS : POPUP_POST_INTERACTION_GRACE_MS
  return withRemaining(updated, Math.max(left, least), nowMs)
}

export function markPopupLifetimeCopied(
  current: PopupLifetimeState | undefined,
  nowMs: number,
): PopupLifetimeState | undefined {
  return current && withRemaining({ ...current, phase: 'copied' }, POPUP_POST_COPY_DISMISS_MS, nowMs)
}
