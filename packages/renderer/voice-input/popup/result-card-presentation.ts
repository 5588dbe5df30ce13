import { useState } from 'react'
import type { VoiceInputResult } from '#shared/voice-input-domain/result-card'
import { resolvePopupTitleKind } from '#shared/voice-input-domain/voice-input-snapshot'
import type { VoiceInputSnapshot } from '#shared/voice-input-domain/voice-input-snapshot-schema'
import { isSameData } from '../snapshot/snapshot-equality'

type PopupSnapshot = VoiceInputSnapshot['popup']

/** The card of one result. It outlives its snapshot, so that there is something to fade out. */
export interface ResultCardPresentation {
  /** Changes for each appearance, which resets the card. */
  readonly appearanceKey: number
  readonly isVisible: boolean
  /** Its window has been shown, be it for a moment. */
  readonly wasRevealed: boolean
  readonly result: VoiceInputResult
  readonly titleKind: NonNullable<PopupSnapshot['titleKind']>
  readonly placementMode: NonNullable<PopupSnapshot['placementMode']>
  readonly notice: PopupSnapshot['notice']
  readonly feedback: PopupSnapshot['feedback']
}

export function presentResultCard(
  last: ResultCardPresentation | null,
  popup: PopupSnapshot,
): ResultCardPresentation | null {
  const { visible, result, placementMode = 'bottom', revealed = true, notice, feedback } = popup
  if (!visible || result === null) return last?.isVisible ? { ...last, isVisible: false } : last
  const next: ResultCardPresentation = {
    appearanceKey: last === null ? 1 : last.appearanceKey + (last.isVisible ? 0 : 1),
    isVisible: true,
    wasRevealed: revealed || (last?.isVisible === true && last.wasRevealed),
    result,
    titleKind: popup.titleKind ?? resolvePopupTitleKind(result),
    placementMode,
    notice,
    feedback,
  }
  return isSameData(last, next) ? last : next
}

export function useResultCardPresentation(popup: PopupSnapshot): ResultCardPresentation | null {
  const [last, setLast] = useState<ResultCardPresentation | null>(null)
  const next = presentResultCard(last, popup)
  if (next !== last) setLast(next)
  return next
}
