import {
  countOccupiedAttachments,
  planAttachmentUpload,
  type UploadDecision,
} from '#renderer/data/notes/attachment-quota'
import type { Note } from '#renderer/data/notes/model/note'
import type { AttachmentSizeLimits } from '#renderer/data/notes/upload-rules'
import { createExternalStore } from '#renderer/foundation/browser/external-store'
import { attachmentLimitReached } from '#renderer/messages/attachments'
import { requestSignedOut } from '#renderer/messages/request-errors'
import { MAX_ATTACHMENTS } from '#shared/note-domain/limits'
import { validateDroppedFile } from '../drop/classify-dropped-file'
import {
  fileIdOf,
  isPendingItem,
  isRemovableItem,
  isWaitingItem,
  passPlaceOn,
  requeue,
  type UploadItem,
} from './upload-items'
import type { UploadRequests } from './upload-requests'

type Requests = Pick<UploadRequests, 'upload' | 'attach' | 'refreshNote' | 'explain'>

export interface NoteUploadQueueOptions {
  readonly isSignedIn: boolean
  /** Its files share one check of the free space. */
  loadRequests(): Promise<Requests>
  getLimits(): AttachmentSizeLimits
  getPersistedNote(noteId: string): Note | undefined
  onLimitReached(): void
}

interface Runner {
  isStopped: boolean
  active?: { readonly itemId: string; readonly controller: AbortController }
  requests?: Requests
  done: Promise<void>
}

export type UploadsByNote = ReadonlyMap<string, readonly UploadItem[]>

export type NoteUploadQueue = ReturnType<typeof createNoteUploadQueue>

/** Uploads and attaches the files of each note one at a time. Notes do not wait for each other. */
export function createNoteUploadQueue(options: NoteUploadQueueOptions) {
  const items = createExternalStore<UploadsByNote>(new Map())
  const runners = new Map<string, Runner>()
  const paused = new Set<string>()

  const itemsOf = (noteId: string) => items.get().get(noteId) ?? []
  const nextOf = (noteId: string) => itemsOf(noteId).find(({ status }) => status === 'queued')

  function store(noteId: string, list: readonly UploadItem[]): void {
    const all = new Map(items.get())
    if (list.length > 0) all.set(noteId, list)
    else all.delete(noteId)
    items.set(all)
  }

  function replace(noteId: string, item: UploadItem): void {
    store(
      noteId,
      itemsOf(noteId).map((each) => (each.id === item.id ? item : each)),
    )
  }

  function removeWhere(noteId: string, matches: (item: UploadItem) => boolean): void {
    const active = runners.get(noteId)?.active
    if (itemsOf(noteId).some((item) => item.id === active?.itemId && matches(item))) active?.controller.abort()
    store(
      noteId,
      itemsOf(noteId).filter((item) => !matches(item)),
    )
  }

  async function runItem(
    noteId: string,
    { id, file, step }: UploadItem,
    runner: Runner,
    signal: AbortSignal,
  ): Promise<void> {
    const update = (item: UploadItem) => signal.aborted || replace(noteId, item)
    const showProgress = (progress: number) => update({ id, file, step, status: 'uploading', progress })
    if (step.kind === 'upload') showProgress(0)
    else update({ id, file, step, status: 'attaching' })

    let { requests } = runner
    try {
      requests ??= runner.requests = await options.loadRequests()
      if (step.kind === 'upload') {
        const fileParam = await requests.upload(file, signal, showProgress)
        update({ id, file, step: { kind: 'attach', fileParam }, status: 'queued' })
        return
      }
      await requests.attach(noteId, step.fileParam, signal)
    } catch (error) {
      if (signal.aborted) return
      const failure = requests?.explain(error) ?? { error: null, retryable: true }
      update({ id, file, step, status: 'failed', ...failure })
      if (!failure.retryable) store(noteId, passPlaceOn(itemsOf(noteId)))
      return
    }
    // The backend has the attachment, even if the item was aborted meanwhile.
    replace(noteId, { id, file, step, status: 'complete' })
    void removeOnceShown(noteId, id, requests)
  }

  /** The next file does not wait for this. The note's own query shows a failed refresh. */
  async function removeOnceShown(noteId: string, itemId: string, requests: Requests): Promise<void> {
    await requests.refreshNote(noteId).catch(() => {})
    store(
      noteId,
      itemsOf(noteId).filter(({ id }) => id !== itemId),
    )
  }

  async function drain(noteId: string, runner: Runner): Promise<void> {
    for (let item = nextOf(noteId); item !== undefined && !runner.isStopped; item = nextOf(noteId)) {
      runner.active = { itemId: item.id, controller: new AbortController() }
      await runItem(noteId, item, runner, runner.active.controller.signal)
      runner.active = undefined
    }
    runners.delete(noteId)
  }

  function startRunner(noteId: string): void {
    if (paused.has(noteId) || runners.has(noteId)) return
    const runner: Runner = { isStopped: false, done: Promise.resolve().then(() => drain(noteId, runner)) }
    runners.set(noteId, runner)
  }

  async function stopRunner(noteId: string): Promise<void> {
    const runner = runners.get(noteId)
    if (runner === undefined) return
    runner.isStopped = true
    runner.active?.controller.abort()
    await runner.done
  }

  function plan(noteId: string, files: readonly File[]): UploadDecision<File>[] | null {
    if (!options.isSignedIn) return files.map((file) => ({ kind: 'invalid', file, error: requestSignedOut() }))
    const pending = itemsOf(noteId).map((item) => ({ status: item.status, fileId: fileIdOf(item) }))
    const result = planAttachmentUpload({
      occupiedCount: countOccupiedAttachments(options.getPersistedNote(noteId), pending),
      files,
      validateFile: (file) => validateDroppedFile(file, options.getLimits()),
    })
    return result.kind === 'at-limit' ? null : result.decisions
  }

  return {
    /** By note id. */
    items,

    submit(noteId: string, files: readonly File[]): void {
      if (files.length === 0) return
      const decisions = plan(noteId, files)
      if (decisions === null) options.onLimitReached()
      else store(noteId, [...itemsOf(noteId), ...decisions.map(toUploadItem)])
      startRunner(noteId)
    },

    retry(noteId: string, itemId: string): void {
      const item = itemsOf(noteId).find(({ id }) => id === itemId)
      if (item?.status !== 'failed' || !item.retryable) return
      replace(noteId, requeue(item))
      startRunner(noteId)
    },

    remove(noteId: string, itemId: string): void {
      removeWhere(noteId, (item) => item.id === itemId && isRemovableItem(item))
    },

    removeByFileIds(noteId: string, fileIds: readonly string[]): void {
      removeWhere(noteId, (item) => fileIds.some((fileId) => fileId === fileIdOf(item)))
    },

    async pause(noteId: string): Promise<void> {
      paused.add(noteId)
      await stopRunner(noteId)
      store(
        noteId,
        itemsOf(noteId).map((item) => (isPendingItem(item) ? requeue(item) : item)),
      )
      // For a resume that came while the runner was stopping.
      startRunner(noteId)
    },

    resume(noteId: string): void {
      paused.delete(noteId)
      startRunner(noteId)
    },

    /** True only when every file has reached the note. The queued files of a paused note have not. */
    async wait(noteId: string): Promise<boolean> {
      while (runners.has(noteId)) await runners.get(noteId)?.done
      return itemsOf(noteId).every(({ status }) => status === 'complete')
    },

    async cancel(noteId: string): Promise<void> {
      await stopRunner(noteId)
      store(noteId, [])
      paused.delete(noteId)
    },

    /** Ends all work, and returns the files for `takeOver` of a later queue. */
    close(): UploadsByNote {
      const left = items.get()
      for (const noteId of runners.keys()) void stopRunner(noteId)
      items.set(new Map())
      return left
    },

    takeOver(left: UploadsByNote): void {
      for (const [noteId, list] of left) {
        store(noteId, [...itemsOf(noteId), ...list.filter(isWaitingItem).map(requeue)])
        startRunner(noteId)
      }
    },
  }
}

export function toUploadItem(decision: UploadDecision<File>): UploadItem {
  const item = { id: crypto.randomUUID(), file: decision.file, step: { kind: 'upload' } } as const
  if (decision.kind === 'accept') return { ...item, status: 'queued' }
  const error = decision.kind === 'invalid' ? decision.error : attachmentLimitReached({ limit: MAX_ATTACHMENTS })
  return { ...item, status: 'failed', error, retryable: false, isOverLimit: decision.kind === 'skip-limit' }
}
