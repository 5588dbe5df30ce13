/** Where a diagnostic report was opened from. */
export const FEEDBACK_SCENES = ['global', 'recording', 'voice-input', 'error-boundary'] as const

export type FeedbackScene = (typeof FEEDBACK_SCENES)[number]

export function resolveFeedbackScene(scene: unknown): FeedbackScene {
  return FEEDBACK_SCENES.find((known) => known === scene) ?? 'global'
}

export const MANIFEST_MAX_BYTES = 16 * 1024
export const PROBES_MAX_BYTES = 80 * 1024
export const MAX_SANITIZED_MESSAGE_BYTES = 8 * 1024
/** How recent a fault must be to count as what the feedback is about. */
export const ASSOCIATED_FAULT_WINDOW_MS = 15 * 60 * 1000

/** Marks feedback of a user who is signed out, so that no user is added to it pending. */
export const ANONYMOUS_FEEDBACK_EXTRA_KEY = '__tessaloomAnonymousFeedback'
