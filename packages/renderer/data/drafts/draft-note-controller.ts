import { createExternalStore } from '#renderer/foundation/browser/external-store'

export interface CreateSeed {
  readonly title: string
}

export interface EnsuredNote {
  readonly noteId: string
  readonly didCreate: boolean
}

type DraftNoteState =
  | { readonly tag: 'draft' | 'created' }
  | { readonly tag: 'creating'; readonly inflight: Promise<EnsuredNote> }
  | { readonly tag: 'failed' | 'mismatch'; readonly error: string }

export type WritePhase = 'active' | 'deleting' | 'deleted'

/** How far the note got. "unconfirmed" means that a create failed, so the backend may or may not have it. */
export type NotePersistence = 'persisted' | 'unconfirmed' | 'local'

export class DraftNoteRemovedError extends Error {
  override readonly name = 'DraftNoteRemovedError'
}

export interface DraftNoteControllerOptions {
  readonly draftId: string
  /** Resolves to the id that the backend gave the note. */
  createNote(draftId: string, seed?: CreateSeed): Promise<string>
  onPersisted(seed?: CreateSeed): void
  /** Follows `onPersisted`, unless the note is being removed. */
  onCreated(seed?: CreateSeed): void
  onMismatch(ids: { draftId: string; serverId: string }): void
}

type DraftNoteController = ReturnType<typeof createDraftNoteController>

/** What a save needs from a note that may not exist yet. */
export type DraftGate = Pick<DraftNoteController, 'ensureNoteId' | 'write' | 'isNoteCreated'>

const MISMATCH_MESSAGE = 'The backend created the note under another id'

/** Creates a new note on the backend when there is something to keep, and orders its writes and its removal. */
export function createDraftNoteController(options: DraftNoteControllerOptions) {
  const { draftId } = options
  const phase = createExternalStore<WritePhase>('active')
  const writes = new Set<Promise<unknown>>()
  let state: DraftNoteState = { tag: 'draft' }
  let removal: Promise<void> | undefined
  let announceCreated: (() => void) | undefined

  async function create(seed?: CreateSeed): Promise<EnsuredNote> {
    const serverId = await options.createNote(draftId, seed).catch((error: unknown) => {
      state = { tag: 'failed', error: error instanceof Error ? error.message : String(error) }
      throw error
    })
    if (serverId !== draftId) {
      state = { tag: 'mismatch', error: MISMATCH_MESSAGE }
      options.onMismatch({ draftId, serverId })
      throw new Error(MISMATCH_MESSAGE)
    }
    state = { tag: 'created' }
    options.onPersisted(seed)
    if (phase.get() === 'active') options.onCreated(seed)
    else announceCreated = () => options.onCreated(seed)
    return { noteId: draftId, didCreate: true }
  }

  async function runRemoval(removeFromBackend: (persistence: NotePersistence) => Promise<void>): Promise<void> {
    try {
      await Promise.allSettled([...writes, state.tag === 'creating' && state.inflight])
      if (state.tag === 'mismatch') throw new Error(state.error)
      await removeFromBackend(state.tag === 'created' ? 'persisted' : state.tag === 'failed' ? 'unconfirmed' : 'local')
      phase.set('deleted')
    } catch (error) {
      announceCreated?.()
      phase.set('active')
      throw error
    } finally {
      announceCreated = undefined
      removal = undefined
    }
  }

  return {
    draftId,
    getState: () => state,
    getWritePhase: phase.get,
    isNoteCreated: () => state.tag === 'created',

    async ensureNoteId(seed?: CreateSeed): Promise<EnsuredNote> {
      if (phase.get() !== 'active') throw new DraftNoteRemovedError('The note was removed')
      if (state.tag === 'created') return { noteId: draftId, didCreate: false }
      if (state.tag === 'mismatch') throw new Error(state.error)
      if (state.tag === 'creating') return { ...(await state.inflight), didCreate: false }
      const inflight = create(seed)
      state = { tag: 'creating', inflight }
      return inflight
    },

    async write<Result>(save: () => Promise<Result>): Promise<Result> {
      // The caller of `remove` handles its failure.
      while (removal !== undefined) await removal.catch(() => {})
      if (phase.get() === 'deleted') throw new DraftNoteRemovedError('The note was removed')
      const running = save()
      writes.add(running)
      return running.finally(() => writes.delete(running))
    },

    remove(removeFromBackend: (persistence: NotePersistence) => Promise<void>): Promise<void> {
      if (phase.get() === 'deleted') return Promise.resolve()
      removal ??= runRemoval(removeFromBackend)
      phase.set('deleting')
      return removal
    },

    /** Calls the listener now and on every change of the write phase. */
    observe(listener: (phase: WritePhase) => void): () => void {
      listener(phase.get())
      return phase.subscribe(() => listener(phase.get()))
    },
  }
}

/** The gate of a note that the backend already has. */
export function savedNoteGate(noteId: string): DraftGate {
  return {
    ensureNoteId: async () => ({ noteId, didCreate: false }),
    write: (save) => save(),
    isNoteCreated: () => true,
  }
}
