import type { VoiceInputSnapshot } from '#shared/voice-input-domain/voice-input-snapshot-schema'

/** What a surface is asked to show. */
export interface PresentationFacts {
  readonly visible: boolean
  readonly sessionId: string | null
  readonly noticeId: number | null
  readonly mouseEligible: boolean
  readonly keyboardEligible: boolean
}

export interface SurfacePresentation extends PresentationFacts {
  readonly version: number
  /** The surface's page has drawn this version. */
  readonly ready: boolean
}

export const initialPresentation: SurfacePresentation = {
  visible: false,
  sessionId: null,
  noticeId: null,
  mouseEligible: false,
  keyboardEligible: false,
  version: 0,
  ready: false,
}

export function isHudChatReceiptToast({ toast }: VoiceInputSnapshot): boolean {
  return toast?.kind === 'server_askai_submitted' || toast?.kind === 'server_askai_unconfirmed'
}

export function isHudKeyboardFocusableToast(snapshot: VoiceInputSnapshot): boolean {
  return isHudChatReceiptToast(snapshot) || snapshot.toast?.kind === 'compose_unsupported'
}

export function isHudInteractiveEligible({ hud, toast }: VoiceInputSnapshot): boolean {
  if (hud.visible && (hud.showCancel || hud.visual.phase === 'retryable-error')) return true
  return toast !== null && ('action' in toast || toast.kind === 'compose_unsupported')
}

export function presentationFacts(snapshot: VoiceInputSnapshot): { hud: PresentationFacts; popup: PresentationFacts } {
  const { hud, popup, toast, sessionId } = snapshot
  return {
    hud: {
      visible: hud.visible || toast !== null,
      sessionId,
      noticeId: toast?.id ?? null,
      mouseEligible: isHudInteractiveEligible(snapshot),
      keyboardEligible: isHudKeyboardFocusableToast(snapshot),
    },
    popup: {
      visible: popup.visible && popup.result !== null,
      sessionId,
      noticeId: null,
      mouseEligible: true,
      keyboardEligible: true,
    },
  }
}

/** Whether the content changed, so that the page must render it before it is shown. */
export function requiresPresentationVersion(current: SurfacePresentation, next: PresentationFacts): boolean {
  if (current.visible !== next.visible) return true
  return next.visible && (current.sessionId !== next.sessionId || current.noticeId !== next.noticeId)
}

export function updatePresentation(
  current: SurfacePresentation,
  next: PresentationFacts,
  version: number,
): SurfacePresentation {
  return { ...next, version, ready: current.ready && current.version === version }
}
