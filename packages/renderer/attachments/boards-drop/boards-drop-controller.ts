/*
 * Carries a drop of files through upload and note creation, one request at a time, and publishes
 * each step in `session`. `run` asks `nextBoardsDropWork` for the next piece of work, `runWork`
 * performs it and turns errors into a session state, and the loop ends when no work is left. A
 * session that stopped for the user's decision goes on through `resume`, which starts a new run.
 * `running` belongs to the latest run, so `cancel` and `close` abort that one.
 */
import { planAttachmentUpload } from '#renderer/data/notes/attachment-quota'
import type { AttachmentSizeLimits } from '#renderer/data/notes/upload-rules'
import { createExternalStore } from '#renderer/foundation/browser/external-store'
import { boardsDropFailed, boardsDropUnconfirmed } from '#renderer/messages/attachments'
import { classifyDroppedFile, nameWithoutExtension, validateDroppedFile } from '../drop/classify-dropped-file'
import { toUploadItem } from '../uploads/note-upload-queue'
import { isPendingItem, passPlaceOn, requeue, type UploadFailure, type UploadItem } from '../uploads/upload-items'
import type { UploadRequests } from '../uploads/upload-requests'
import {
  advancePhase,
  type BoardsDropResult,
  type BoardsDropSession,
  type BoardsDropState,
  type BoardsDropWork,
  nextBoardsDropWork,
  stateAfterUploads,
  withItem,
} from './boards-drop-session'

type Requests = Pick<UploadRequests, 'upload' | 'createNote' | 'discardNotes' | 'explain'>

export interface BoardsDropControllerOptions {
  /** Its files share one check of the free space. */
  loadRequests(): Promise<Requests>
  getLimits(): AttachmentSizeLimits
}

export type BoardsDropController = ReturnType<typeof createBoardsDropController>

/** Turns a drop into one note, or several audio files into a note each. There is one session at a time. */
export function createBoardsDropController({ loadRequests, getLimits }: BoardsDropControllerOptions) {
  const session = createExternalStore<BoardsDropSession | null>(null)
  let running = new AbortController()
  /** A note is added before its files are, so a failed creation can leave it empty. */
  const unfinishedNoteIds = new Set<string>()

  // Returns the session that follows the work, and throws if a request fails; `runWork` decides
  // what a failure means.
  async function perform(current: BoardsDropSession, work: BoardsDropWork, requests: Requests, signal: AbortSignal) {
    if (work.kind === 'upload') {
      const { item } = work
      // Progress that arrives after an abort is dropped. It would overwrite the stopping state, or
      // bring back a session that was closed.
      const showProgress = (progress: number) =>
        signal.aborted || session.set(withItem(current, { ...item, status: 'uploading', progress }))
      const fileParam = await requests.upload(item.file, signal, showProgress)
      // An audio file is queued again, now with its attach step, so that the loop creates its note
      // next. In a single note the file just waits for the others.
      const status = current.creationMode === 'per-audio' ? 'queued' : 'complete'
      return withItem(current, { ...item, step: { kind: 'attach', fileParam }, status })
    }
    const { item, fileParams } = work
    // A shared note is named after the first file that was uploaded, so "a.png" gives the title
    // "a".
    const namesake = item ?? current.items.find(({ status }) => status === 'complete')
    const title = nameWithoutExtension(namesake?.file.name ?? '')
    // The id is the same on every attempt, so a repeated creation refers to the same note.
    const noteId = item?.id ?? current.id
    // Taken out before each attempt and put back only on failure, so a successful retry protects
    // the note from being discarded.
    unfinishedNoteIds.delete(noteId)
    await requests.createNote({ noteId, title, folderId: current.folderId, fileParams }, signal).catch((error) => {
      // After a cancel the note may well be complete, and the dialog says so.
      if (!signal.aborted) unfinishedNoteIds.add(noteId)
      throw error
    })
    return item === null ? settle(current, { kind: 'created' }) : withItem(current, { ...item, status: 'complete' })
  }

  async function runWork(
    current: BoardsDropSession,
    work: BoardsDropWork,
    load: typeof loadRequests,
    signal: AbortSignal,
  ): Promise<BoardsDropSession> {
    let requests: Requests | undefined
    try {
      // Loading happens inside the `try`, so a failed load fails this work and can be retried like
      // a failed request.
      requests = await load()
      const next = advancePhase(await perform(current, work, requests, signal))
      // The request got through in spite of the cancel, so its result is kept and only the
      // remaining work is called off.
      return signal.aborted && next.state.phase !== 'settled' ? settle(next, { kind: 'cancelled' }) : next
    } catch (error) {
      if (!signal.aborted) return fail(current, work, requests?.explain(error) ?? { error: null, retryable: true })
      return settle(
        current,
        work.kind === 'upload' ? { kind: 'cancelled' } : { kind: 'unconfirmed', errorMessage: boardsDropUnconfirmed() },
      )
    }
  }

  async function run(first: BoardsDropSession): Promise<void> {
    running = new AbortController()
    const { signal } = running
    let requests: Requests | undefined
    // Shared by all work of one run, while a retry loads anew. A failed load is not remembered, so
    // the next work tries again.
    const load = async () => (requests ??= await loadRequests())
    let current = advancePhase(first)
    for (let next = nextBoardsDropWork(current); next !== null; next = nextBoardsDropWork(current)) {
      // Published before the request starts, so the running step is visible and `resume` no longer
      // finds a waiting session.
      session.set(next.session)
      current = await runWork(next.session, next.work, load, signal)
      // The session was closed or replaced in the meantime, and writing this result would bring
      // the old one back.
      if (session.get()?.id !== current.id) return
    }
    session.set(current)
  }

  // Does nothing unless the session is waiting, which makes a second click harmless. The new state
  // replaces the old one together with its error message.
  function resume(change: (waiting: BoardsDropSession) => Partial<BoardsDropSession>): void {
    const current = session.get()
    if (current?.state.phase === 'awaiting-create') void run({ ...current, ...change(current) })
  }

  function closeIn(phase: BoardsDropState['phase']): void {
    if (session.get()?.state.phase !== phase) return
    session.set(null)
    // Copied and cleared before the request, so the ids cannot be discarded again with a later
    // session.
    const noteIds = [...unfinishedNoteIds]
    unfinishedNoteIds.clear()
    if (noteIds.length === 0) return
    // Where this fails too, an empty note remains and nothing is lost.
    loadRequests()
      .then((requests) => requests.discardNotes(noteIds))
      .catch(() => {})
  }

  return {
    session,

    start(files: readonly File[], folderId?: string): void {
      if (files.length === 0 || session.get() !== null) return
      const limits = getLimits()
      // Two audio files make two notes. One audio file alone, or audio mixed with an image, makes
      // a single note.
      const isPerAudio = files.length > 1 && files.every((file) => classifyDroppedFile(file, limits).kind === 'audio')
      // With a note for each file, the limit on files in one note does not apply, so it is set to
      // the number of files.
      const plan = planAttachmentUpload({
        limit: isPerAudio ? files.length : undefined,
        occupiedCount: 0,
        files,
        validateFile: (file) => validateDroppedFile(file, limits),
      })
      void run({
        id: crypto.randomUUID(),
        creationMode: isPerAudio ? 'per-audio' : 'single',
        folderId,
        state: { phase: 'uploading' },
        items: plan.kind === 'planned' ? plan.decisions.map(toUploadItem) : [],
        isStopping: false,
      })
    },

    cancel(): void {
      const current = session.get()
      if (current === null || current.state.phase === 'settled' || current.state.phase === 'awaiting-create') return
      // The flag only shows that the cancel was heard. The run works on its own copy of the
      // session, and what it publishes at the end replaces the flag.
      running.abort()
      session.set({ ...current, isStopping: true })
    },

    retry: () =>
      resume(({ items }) => ({
        state: { phase: 'uploading' },
        items: items.map((item) => (item.status === 'failed' && item.retryable ? requeue(item) : item)),
      })),
    // Failed files are left as they are, and the note is created from the complete ones.
    continueCreate: () => resume((waiting) => ({ state: stateAfterUploads(waiting) })),
    discard: () => closeIn('awaiting-create'),
    dismiss: () => closeIn('settled'),

    /** Ends all work, and returns the session for `takeOver` of a later controller. */
    close(): BoardsDropSession | null {
      // Read first, because the store is emptied next. The empty store also keeps the aborted run
      // from publishing its end.
      const left = session.get()
      running.abort()
      session.set(null)
      return left
    },

    takeOver(left: BoardsDropSession): void {
      // A session the user was cancelling is not revived. One that awaits a decision has no work,
      // so it is merely shown again.
      if (session.get() === null && left.state.phase !== 'settled' && !left.isStopping) void run(reopened(left))
    },
  }
}

/** The session before the work that was running when it was closed. Every step can be repeated. */
function reopened(session: BoardsDropSession): BoardsDropSession {
  // `nextBoardsDropWork` finds nothing to do in "creating-note", so the phase goes back one step
  // to have the creation sent again.
  return {
    ...session,
    state: session.state.phase === 'creating-note' ? { phase: 'ready-to-create' } : session.state,
    items: session.items.map((item) => (isPendingItem(item) ? requeue(item) : item)),
  }
}

function fail(session: BoardsDropSession, { item }: BoardsDropWork, failure: UploadFailure): BoardsDropSession {
  // A failed item leaves the others free to go on. Without an item it was the shared note that
  // failed, and the whole session waits.
  if (item !== null) {
    const next = withItem(session, { ...item, status: 'failed', ...failure })
    return advancePhase(failure.retryable ? next : { ...next, items: passPlaceOn(next.items) })
  }
  return { ...session, state: { phase: 'awaiting-create', errorMessage: failure.error ?? boardsDropFailed() } }
}

function settle(session: BoardsDropSession, result: BoardsDropResult): BoardsDropSession {
  // Without an error text these items count as failed but not among the `errors`, so no message
  // blames them.
  const leaveOut = (item: UploadItem): UploadItem => ({ ...item, status: 'failed', error: null, retryable: false })
  const items = session.items.map((item) => (isPendingItem(item) ? leaveOut(item) : item))
  return { ...session, items, state: { phase: 'settled', result }, isStopping: false }
}
