/*
 * Holds the rules of a drop session as pure functions: each takes a session and returns a new one,
 * or a value derived from it. The usual path is "uploading", "ready-to-create", "creating-note",
 * "settled"; with a note per audio file the two middle phases are skipped. `nextBoardsDropWork`
 * picks the work, the controller performs it, and `advancePhase` then decides whether uploading is
 * over. Outcome and status text are computed from phase and item counts, so they are not stored.
 */
import * as m from '#renderer/messages/attachments'
import type { FileParam } from '#shared/backend-api/notes'
import { isPendingItem, type UploadItem } from '../uploads/upload-items'

/**
 * "unconfirmed" means that a creation was interrupted and the note may exist or not.
 */
export type BoardsDropResult =
  { readonly kind: 'created' | 'cancelled' } | { readonly kind: 'unconfirmed'; readonly errorMessage: string }

/**
 * While awaiting, an `errorMessage` means that creating the shared note failed. Without one, it
 * was files that failed.
 */
export type BoardsDropState =
  | { readonly phase: 'uploading' | 'ready-to-create' | 'creating-note' }
  | { readonly phase: 'awaiting-create'; readonly errorMessage?: string }
  | { readonly phase: 'settled'; readonly result: BoardsDropResult }

/** Files on their way to becoming notes. The ids of the session and its items are those of the new notes. */
export interface BoardsDropSession {
  readonly id: string
  readonly creationMode: 'single' | 'per-audio'
  readonly folderId: string | undefined
  readonly state: BoardsDropState
  /** In the mode "per-audio" an item's attach step creates its note. */
  readonly items: readonly UploadItem[]
  /** The user has cancelled, and the running work has not ended yet. */
  readonly isStopping: boolean
}

/**
 * An `item` of null stands for the one note that all files share.
 */
export type BoardsDropWork =
  | { readonly kind: 'upload'; readonly item: UploadItem }
  | { readonly kind: 'create'; readonly item: UploadItem | null; readonly fileParams: FileParam[] }

/**
 * Null as long as there is no result to show.
 */
export type BoardsDropOutcome = 'success' | 'partial' | 'failure' | 'cancelled' | null

export function withItem(session: BoardsDropSession, item: UploadItem): BoardsDropSession {
  return { ...session, items: session.items.map((each) => (each.id === item.id ? item : each)) }
}

/**
 * Returns the work together with the session that shows it as running. The caller must publish
 * that session, or the same work would be picked again.
 */
export function nextBoardsDropWork(
  session: BoardsDropSession,
): { session: BoardsDropSession; work: BoardsDropWork } | null {
  const { state, items } = session
  if (state.phase === 'ready-to-create') {
    // Failed files drop out here, and the others keep their order.
    const fileParams = items.flatMap(({ status, step }) =>
      status === 'complete' && step.kind === 'attach' ? step.fileParam : [],
    )
    return {
      session: { ...session, state: { phase: 'creating-note' } },
      work: { kind: 'create', item: null, fileParams },
    }
  }
  const item = items.find(isPendingItem)
  // One item runs at a time, so no work is given out while another is under way.
  const isRunning = items.some(({ status }) => status === 'uploading' || status === 'attaching')
  if (state.phase !== 'uploading' || isRunning || item === undefined) return null
  if (item.step.kind === 'upload') {
    return { session: withItem(session, { ...item, status: 'uploading', progress: 0 }), work: { kind: 'upload', item } }
  }
  return {
    session: withItem(session, { ...item, status: 'attaching' }),
    work: { kind: 'create', item, fileParams: [item.step.fileParam] },
  }
}

/**
 * Ends the uploading phase once no item is left to run. Failures stop the session for the user to decide; where the notes
 * are already there, only whether to try again.
 */
export function advancePhase(session: BoardsDropSession): BoardsDropSession {
  if (session.state.phase !== 'uploading' || session.items.some(isPendingItem)) return session
  // One failed file out of four holds up a shared note, which would lack it. With a note for each
  // file the session waits only if that failure can be retried, and settles otherwise.
  const { failed, retryable } = countItems(session.items)
  const isOpen = session.creationMode === 'per-audio' ? retryable > 0 : failed > 0
  return { ...session, state: isOpen ? { phase: 'awaiting-create' } : stateAfterUploads(session) }
}

/**
 * Also the way past failed files when the user continues. Audio notes exist by now, so only a
 * shared note is still to be created.
 */
export function stateAfterUploads({ creationMode }: BoardsDropSession): BoardsDropState {
  return creationMode === 'per-audio' ? { phase: 'settled', result: { kind: 'created' } } : { phase: 'ready-to-create' }
}

/**
 * `errors` and `retryable` are parts of `failed` and may overlap. Of three failed items, one left
 * out by a cancel has no error text, which gives `failed` 3 and `errors` 2.
 */
export function countItems(items: readonly UploadItem[]) {
  const failed = items.filter((item) => item.status === 'failed')
  return {
    completed: items.filter(({ status }) => status === 'complete').length,
    failed: failed.length,
    errors: failed.filter(({ error }) => error !== null).length,
    retryable: failed.filter(({ retryable }) => retryable).length,
  }
}

export function deriveBoardsDropOutcome({ state, items }: BoardsDropSession): {
  outcome: BoardsDropOutcome
  errorMessage?: string
} {
  const { completed, failed, errors: count } = countItems(items)
  if (state.phase === 'settled') {
    const { result } = state
    if (result.kind === 'cancelled') return { outcome: 'cancelled' }
    if (result.kind === 'unconfirmed') return { outcome: 'failure', errorMessage: result.errorMessage }
    // "created" covers incomplete results too: two files in the note and one failed give
    // "partial".
    return {
      outcome: failed > 0 ? 'partial' : 'success',
      ...(count > 0 && { errorMessage: m.boardsDropLeftOut({ count }) }),
    }
  }
  if (state.phase !== 'awaiting-create') return { outcome: null }
  // Checked before the counts, since a note that could not be created is a failure even if all its
  // files were uploaded.
  if (state.errorMessage !== undefined) return { outcome: 'failure', errorMessage: state.errorMessage }
  if (failed === 0) return { outcome: null }
  return {
    outcome: completed > 0 ? 'partial' : 'failure',
    ...(count > 0 && { errorMessage: m.boardsDropNotUploaded({ count }) }),
  }
}

export function boardsDropStatusText(session: BoardsDropSession): string {
  const { state, creationMode, isStopping } = session
  const { outcome } = deriveBoardsDropOutcome(session)
  // The names shift here: `failed` counts only items with an error text, and `withoutText` counts
  // all failed items.
  const { completed, failed: withoutText, errors: failed } = countItems(session.items)
  const isAwaiting = state.phase === 'awaiting-create'
  // The order of these checks matters: a cancel and its stopping come before the phase texts,
  // which would otherwise still announce an upload.
  if (outcome === 'cancelled') return m.boardsDropCancelled()
  if (isStopping) return m.boardsDropStopping()
  // The failed items have no error text to report, so the status stays empty instead of claiming
  // zero failures.
  if (isAwaiting && state.errorMessage === undefined && failed === 0 && withoutText > 0) return ''
  if (creationMode === 'per-audio' && (isAwaiting || state.phase === 'settled'))
    return m.boardsDropPerAudio({ completed, failed })
  if (state.phase === 'uploading') return m.boardsDropUploading()
  if (state.phase === 'ready-to-create' || state.phase === 'creating-note') return m.boardsDropCreating()
  // With no failed upload to report, the files are ready and only the note is missing, so the text
  // asks the user to continue.
  if (isAwaiting) return failed > 0 ? m.boardsDropSomeFailed({ completed, failed }) : m.boardsDropReady()
  if (outcome === 'success') return m.boardsDropSucceeded()
  return outcome === 'partial' ? m.boardsDropPartial({ count: completed }) : m.boardsDropFailed()
}
