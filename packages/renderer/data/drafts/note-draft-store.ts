import { NOTE_TITLE_ENTITY } from './autosave-turns'
import type { DraftContext } from './draft-context'
import {
  chooseVersion,
  confirmDraft,
  type MemoValue,
  mergeDrafts,
  type NoteDraft,
  noteDraftSchema,
  reconcileDraft,
  startDraft,
  writeDraft,
  writeIntoDraft,
} from './note-draft'
import { draftKey, listNoteDrafts } from './stored-drafts'

export interface NoteDraftSnapshot {
  readonly draft: NoteDraft | null
  /** The last value that the backend is known to have. */
  readonly baseline: MemoValue
  /** The backend has not confirmed that the memo exists. */
  readonly isNew: boolean
  /** The draft came from storage and has not been compared with the backend yet. */
  readonly needsReconcile: boolean
  /** The draft is stored under the account's key. */
  readonly durable: boolean
  /** The memo is gone. It is the draft's own `unavailable` while there is a draft. */
  readonly blocked: boolean
}

export interface NoteDraftStoreOptions {
  readonly noteId: string
  readonly memoId: string
  readonly serverValue: MemoValue
  readonly isNew: boolean
}

export type NoteDraftStore = ReturnType<typeof createNoteDraftStore>

const newRevision = () => crypto.randomUUID()

/** The local draft of one memo. Creating the store only reads. */
export function createNoteDraftStore(context: DraftContext, { noteId, memoId, ...memo }: NoteDraftStoreOptions) {
  const isTitle = memoId === NOTE_TITLE_ENTITY
  const read = (from: string) => context.storage.read(from, noteDraftSchema)
  const fallbackKey = draftKey(context.fallback, noteId, memoId)
  let key = draftKey(context.account(), noteId, memoId)
  const adopted = fallbackKey === key ? null : read(fallbackKey)
  let staleKey = adopted === null ? null : fallbackKey

  const found = mergeDrafts(read(key), adopted, { revision: newRevision(), isTitle })
  let snapshot: NoteDraftSnapshot = {
    draft: found,
    baseline: found?.base ?? memo.serverValue,
    isNew: memo.isNew,
    needsReconcile: found !== null,
    durable: found !== null && adopted === null,
    blocked: found?.unavailable ?? false,
  }

  function withChange(change: Partial<NoteDraftSnapshot>): NoteDraftSnapshot {
    const next = { ...snapshot, ...change }
    return { ...next, blocked: next.draft?.unavailable ?? next.blocked }
  }

  function persist(change: Partial<NoteDraftSnapshot>): void {
    const next = withChange(change)
    const durable = context.storage.write(key, next.draft)
    if (durable && staleKey !== null && context.storage.write(staleKey, null)) staleKey = null
    snapshot = { ...next, durable }
  }

  /** Moves the draft to the account's key once the account of this sign-in is known. */
  function checkAccount(): void {
    const accountKey = draftKey(context.account(), noteId, memoId)
    if (accountKey === key) return
    staleKey = key
    key = accountKey
    const earlier = read(key)
    const draft = mergeDrafts(snapshot.draft, earlier, { revision: newRevision(), isTitle })
    persist({ draft, ...(earlier !== null && { needsReconcile: true }) })
  }

  /** Another window may have continued, saved or discarded the draft. Its `write` has kept this store's text. */
  function current(): NoteDraft | null {
    checkAccount()
    const { draft, durable } = snapshot
    return durable || draft === null ? read(key) : draft
  }

  /** Somebody else may have sent this very draft, and finding its text on the backend must not look like a conflict. */
  function caughtUp(draft: NoteDraft, stored: NoteDraft | null): NoteDraft {
    if (!snapshot.durable) return draft
    if (stored === null) return { ...draft, sent: draft.value }
    return stored.revision === draft.revision ? { ...draft, sent: stored.sent ?? draft.sent } : draft
  }

  function start({ baseline, isNew, blocked }: NoteDraftSnapshot): NoteDraft {
    // After the others, also when the clock was set back since.
    const latest = listNoteDrafts(context, noteId).at(-1)?.startedAt ?? 0
    return { ...startDraft(baseline, isNew, Math.max(Date.now(), latest + 1)), unavailable: blocked }
  }

  return {
    getSnapshot: () => snapshot,

    /** Calls the listener when the account changes, with the function that moves the draft to the account's key. */
    followAccount: (listener: (move: () => void) => void) => context.subscribeAccount(() => listener(checkAccount)),

    activate(): void {
      checkAccount()
      if (staleKey !== null) persist({})
    },

    write(value: MemoValue): void {
      checkAccount()
      const { draft, durable, baseline } = snapshot
      const stored = read(key)
      const isForeign = stored !== null && stored.revision !== draft?.revision && (draft === null || durable)
      const revision = newRevision()
      persist({
        draft: isForeign
          ? writeIntoDraft(stored, { shown: draft?.value ?? baseline, typed: value, isTitle }, revision)
          : writeDraft(draft === null ? start(snapshot) : caughtUp(draft, stored), value, revision),
      })
    },

    refresh(): void {
      snapshot = withChange({ draft: current() })
    },

    /** Records the value of a save before it leaves, since its reply may never come. */
    markSent(sent: MemoValue | null): void {
      const draft = current()
      persist({ draft: draft && writeDraft({ ...draft, sent }, draft.value, draft.revision) })
    },

    /** Takes in the backend's value, or null for a new memo that it does not have yet. */
    reconcile(server: MemoValue | null): void {
      const draft = current()
      if (server === null) persist({ draft, needsReconcile: false })
      else
        persist({
          draft: draft && reconcileDraft(draft, server, isTitle),
          baseline: server,
          isNew: false,
          needsReconcile: false,
        })
    },

    confirm(revision: string, saved: MemoValue): void {
      const draft = current()
      if (draft?.unavailable) return
      persist({ draft: draft && confirmDraft(draft, revision, saved), baseline: saved, isNew: false })
    },

    choose(value: MemoValue): void {
      const draft = current()
      if (draft !== null) persist({ draft: chooseVersion(draft, value, newRevision()) })
    },

    dismissAlternatives(): void {
      if (snapshot.draft?.confirmed) persist({ draft: null })
    },

    block(): void {
      const draft = current()
      persist({ draft: draft && { ...draft, unavailable: true }, blocked: true, needsReconcile: false })
    },

    discard(): void {
      checkAccount()
      persist({ draft: null, blocked: false, needsReconcile: false })
    },

    retryPersist: () => persist({}),
  }
}
