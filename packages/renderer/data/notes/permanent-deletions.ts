import { createExternalStore } from '#renderer/foundation/browser/external-store'

export type PermanentDeletion =
  /** "isElsewhere": perhaps by another device, whose user does not know what is unsent here. */
  | { readonly kind: 'notes'; readonly noteIds: readonly string[]; readonly isElsewhere?: boolean }
  | { readonly kind: 'memo'; readonly noteId: string; readonly memoId: string }
  | { readonly kind: 'trash' }

/** What this window has deleted last, once the backend has confirmed that it is gone for good. */
export const latestPermanentDeletion = createExternalStore<PermanentDeletion | null>(null)
