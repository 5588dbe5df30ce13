/** Where a diagnostic report was opened from. */
export const FEEDBACK_SCENES = ['global', 'recording', 'voice-input', 'error-boundary'] as const

export type FeedbackScene = (typeof FEEDBACK_SCENES)[number]

export function resolveFeedbackScene(scene: unknown): FeedbackScene {
  return FEEDBACK_SCENES.find((known) => known === scene) ?? 'global'
}

/** What a report can be about. */
export const FEEDBACK_ISSUE_TAGS = [
  'no_audio',
  'stuck_or_frozen',
  'save_or_transcribe',
  'voice_input',
  'ai_chat',
  'note_sync',
  'crash_or_blank',
  'other',
] as const

export type FeedbackIssueTag = (typeof FEEDBACK_ISSUE_TAGS)[number]

export function parseIssueTag(tag: unknown): FeedbackIssueTag | null {
  return FEEDBACK_ISSUE_TAGS.find((known) => known === tag) ?? null
}

/** The tags that the form offers, in the order in which it shows them. */
export const FEEDBACK_TAGS_BY_SCENE: Readonly<Record<FeedbackScene, readonly FeedbackIssueTag[]>> = {
  recording: ['no_audio', 'stuck_or_frozen', 'save_or_transcribe', 'other'],
  'voice-input': ['no_audio', 'stuck_or_frozen', 'voice_input', 'other'],
  global: ['save_or_transcribe', 'voice_input', 'ai_chat', 'note_sync', 'other'],
  'error-boundary': ['crash_or_blank', 'save_or_transcribe', 'voice_input', 'note_sync', 'other'],
}

/** The reported fault that a screen shows. */
export interface FeedbackFault {
  readonly traceId: string
  readonly eventId: string
  readonly attempt?: number | undefined
}

/** What opened the form. */
export interface FeedbackTrigger {
  readonly scene: FeedbackScene
  /** Names the button or menu item. */
  readonly entryPoint: string
  readonly defaultTag?: FeedbackIssueTag | undefined
  /** The id of what the report is about, such as a recording. */
  readonly subjectId?: string | undefined
  readonly fault?: FeedbackFault | undefined
}

export const MANIFEST_MAX_BYTES = 16 * 1024
export const PROBES_MAX_BYTES = 80 * 1024
export const MAX_SANITIZED_MESSAGE_BYTES = 8 * 1024
/** How recent a fault must be to count as what the feedback is about. */
export const ASSOCIATED_FAULT_WINDOW_MS = 15 * 60 * 1000

/** Marks feedback of a user who is signed out, so that no user is added to it pending. */
export const ANONYMOUS_FEEDBACK_EXTRA_KEY = '__tessaloomAnonymousFeedback'
