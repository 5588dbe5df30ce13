import type { QueryClient } from '@tanstack/react-query'
import { probeNote } from '#renderer/data/drafts/draft-note-backend'
import { savedNoteGate } from '#renderer/data/drafts/draft-note-controller'
import { unlessNoteIsOpen } from '#renderer/data/drafts/note-lock'
import { openDraftNote } from '#renderer/data/drafts/open-draft-note'
import { areDraftsRestored, draftContextOf } from '#renderer/data/drafts/page-drafts'
import { listNoteDrafts, listNotesToSend, listNotesWithLeftovers } from '#renderer/data/drafts/stored-drafts'
import { isNoteUnsent, unmarkNoteUnsent } from '#renderer/data/drafts/unsent-notes'
import { noteChanges } from '#renderer/data/sync/received-changes'
import { draftNeedsChoice, draftOfDeletedNote, draftShow } from '#renderer/messages/note-page'
import { toastApi } from '#renderer/ui/toast-api'
import { createDisposables, type Off } from '#shared/state/disposables'
import { createNoteSaves, resumeDrafts } from './note-saves'

const FIRST_DELAY_MS = 2000
const LONGEST_DELAY_MS = 30_000

interface KeptDraftsOptions {
  readonly client: QueryClient
  readonly token: string
  openNote(noteId: string): void
}

/** Why a note takes no text. From the trash, it may come back. */
type Refusal = 'trashed' | 'gone'

/** Rejects when a save has failed. */
async function sendDraftsOf(
  { client, token, openNote }: KeptDraftsOptions,
  noteId: string,
): Promise<Refusal | undefined> {
  const context = draftContextOf(token)
  const found = await probeNote(token, noteId)
  if (found === null && !isNoteUnsent(context, noteId)) {
    // No list leads to the note any more, but its page still offers the text.
    const hasText = listNoteDrafts(context, noteId).some(({ texts }) => texts.some((text) => text.trim()))
    const action = { label: draftShow(), run: () => openNote(noteId) }
    if (hasText) toastApi.warning(draftOfDeletedNote(), { id: `draft-of-deleted-note:${noteId}`, action })
    return 'gone'
  }
  if (found?.meta.isTrashed) return 'trashed'
  if (!listNotesToSend(context).includes(noteId)) return 'gone'
  if (found !== null) unmarkNoteUnsent(context, noteId)

  const { controller: gate, blankNote: note } =
    found === null ? openDraftNote(client, token, noteId) : { controller: savedNoteGate(noteId), blankNote: found }
  const saves = createNoteSaves({ client, token, noteId, gate }, note)
  resumeDrafts(saves, token, noteId, note)
  // Saving the draft of a deleted memo marks it as a leftover.
  const controllers = listNoteDrafts(context, noteId).map(({ memoId, isNew }) => saves.open(memoId, { isNew }))
  await saves.flush()

  const snapshots = controllers.map((controller) => controller.getSnapshot())
  if (snapshots.some(({ hasFailed }) => hasFailed)) throw new Error('A draft was not saved')
  if (snapshots.some(({ recovery }) => recovery?.blocked || recovery?.draft.conflict)) {
    toastApi.warning(draftNeedsChoice(), { id: `draft-needs-choice:${noteId}`, description: note.meta.title })
  }
  return undefined
}

/** Sends the drafts of notes that no page has open, such as those left while the backend was away. */
export function startSendingKeptDrafts(options: KeptDraftsOptions): Off {
  const context = draftContextOf(options.token)
  /** The revisions of drafts whose note did not take them. Newer text is offered again. */
  const refused = new Map<string, Refusal>()
  const revisionsOf = (noteId: string) =>
    listNoteDrafts(context, noteId)
      .map(({ revision }) => revision)
      .join()
  const waiting = () =>
    [...new Set([...listNotesToSend(context), ...listNotesWithLeftovers(context)])].filter(
      (noteId) => !refused.has(revisionsOf(noteId)),
    )
  const running = new AbortController()
  const { signal } = running
  let isScheduled = false
  let delayMs = FIRST_DELAY_MS

  async function sendAll(): Promise<void> {
    let hasFailed = false
    for (const noteId of waiting()) {
      if (signal.aborted) return
      await unlessNoteIsOpen(noteId, async () => {
        const refusal = await sendDraftsOf(options, noteId)
        if (refusal !== undefined) refused.set(revisionsOf(noteId), refusal)
      }).catch(() => {
        // The draft stays stored, and the next round tries again.
        hasFailed = true
      })
    }
    delayMs = hasFailed ? Math.min(delayMs * 1.5, LONGEST_DELAY_MS) : FIRST_DELAY_MS
    isScheduled = false
    if (waiting().length > 0) schedule()
  }

  function schedule(): void {
    if (isScheduled || !areDraftsRestored.get()) return
    isScheduled = true
    setTimeout(() => void sendAll(), delayMs)
  }

  function offerTrashedAgain(): void {
    for (const [revisions, refusal] of refused) if (refusal === 'trashed') refused.delete(revisions)
    if (waiting().length > 0) schedule()
  }

  // Raised by the drafts of other windows.
  window.addEventListener('storage', schedule, { signal })
  schedule()
  return createDisposables(
    () => running.abort(),
    context.storage.changeCount.subscribe(schedule),
    noteChanges.add(offerTrashedAgain),
    context.subscribeAccount(schedule),
    areDraftsRestored.subscribe(schedule),
  ).dispose
}
