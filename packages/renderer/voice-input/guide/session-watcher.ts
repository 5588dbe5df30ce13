import { type RefObject, useEffect, useEffectEvent } from 'react'
import { isRecordingLike } from '#shared/voice-input-domain/session-selectors'
import type { VoiceInputSessionKind } from '#shared/voice-input-domain/session-state'
import type { VoiceInputSnapshot } from '#shared/voice-input-domain/voice-input-snapshot-schema'
import {
  IDLE_VOICE_INPUT_SNAPSHOT,
  useVoiceInputSnapshot,
  voiceInputSnapshots,
} from '../snapshot/voice-input-snapshots'
import type { VoiceGuideEvent, VoiceGuideState } from './guide-state'

/** How long pasted text may lag behind the end of its session. */
const NOTHING_DELIVERED_MS = 1200

const isQuiet = (kind: VoiceInputSessionKind) => kind === 'idle' || kind === 'recoverable_result'
const isFailure = (kind: VoiceInputSessionKind) => kind === 'error' || kind === 'retryable_error'
const cardKindOf = ({ popup }: VoiceInputSnapshot) => (popup.visible ? popup.result?.kind : undefined)

export const isSessionRunning = (kind: VoiceInputSessionKind) => kind !== 'idle' && !isFailure(kind)

/** Null when the guide does not have the user's attention, so that a press is not meant for it. */
type Attention = { readonly hasSelection: boolean } | null

function describeKindChange(
  { sessionKind: last, toast: lastToast }: VoiceInputSnapshot,
  next: VoiceInputSnapshot,
  attention: Attention,
  atMs: number,
): VoiceGuideEvent[] {
  const kind = next.sessionKind
  if (isRecordingLike(kind)) {
    if (isRecordingLike(last) || attention === null) return []
    return [{ type: 'session-started', atMs, ...attention, slot: next.activeSlot, mode: next.mode }]
  }
  // Such as a microphone that is missing. That ends the session at once, however long the keys are held.
  const isRefused = isRecordingLike(last) && isQuiet(kind) && next.toast !== null && next.toast.id !== lastToast?.id
  if (isRefused) return [{ type: 'session-failed', toast: next.toast }]
  const events: VoiceGuideEvent[] = []
  if (isRecordingLike(last)) events.push({ type: isQuiet(kind) ? 'session-aborted' : 'session-ended', atMs })
  if (kind === 'thinking') events.push({ type: 'session-thinking' })
  if (last === 'thinking' && isQuiet(kind)) events.push({ type: 'thinking-exited' })
  if (!isRecordingLike(last) && isFailure(kind)) events.push({ type: 'session-failed', toast: next.toast })
  return events
}

/** Returns the guide events between two snapshots. */
export function watchGuideSession(
  last: VoiceInputSnapshot,
  next: VoiceInputSnapshot,
  attention: Attention,
  atMs: number,
): VoiceGuideEvent[] {
  const { sessionKind, mode } = next
  const isKindChanged = sessionKind !== last.sessionKind
  const events = isKindChanged ? describeKindChange(last, next, attention, atMs) : []
  if ((isKindChanged || mode !== last.mode) && (isRecordingLike(sessionKind) || sessionKind === 'transcribing')) {
    events.push({ type: 'session-mode-changed', mode })
  }
  const card = cardKindOf(next)
  if (card !== cardKindOf(last) && (card === 'rewrite' || card === 'assistant')) events.push({ type: `${card}-card` })
  return events
}

export function useGuideSessionWatcher(
  { step, phase, pressStartedAtMs }: VoiceGuideState,
  box: RefObject<HTMLTextAreaElement | null>,
  dispatch: (event: VoiceGuideEvent) => void,
): void {
  const readAttention = useEffectEvent((): Attention => {
    if (!document.hasFocus()) return null
    if (step === 'ask') return { hasSelection: false }
    const field = box.current
    return field !== null && field === document.activeElement
      ? { hasSelection: field.selectionEnd > field.selectionStart }
      : null
  })

  // Subscribes to the store itself, since a render may skip a short-lived session kind.
  useEffect(() => {
    const read = () => voiceInputSnapshots.getSnapshot() ?? IDLE_VOICE_INPUT_SNAPSHOT
    let last = read()
    return voiceInputSnapshots.subscribe(() => {
      const events = watchGuideSession(last, read(), readAttention(), Date.now())
      last = read()
      for (const event of events) dispatch(event)
    })
  }, [dispatch])

  const isIdle = useVoiceInputSnapshot().sessionKind === 'idle'
  useEffect(() => {
    if (pressStartedAtMs === null || phase === 'hold' || !isIdle) return
    const timer = setTimeout(() => dispatch({ type: 'nothing-delivered' }), NOTHING_DELIVERED_MS)
    return () => clearTimeout(timer)
  }, [pressStartedAtMs, phase, isIdle, dispatch])
}
