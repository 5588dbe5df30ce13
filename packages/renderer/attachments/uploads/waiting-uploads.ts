import { z } from 'zod'
import { type DraftContext, listAccountKeys } from '#renderer/data/drafts/draft-context'
import { areDraftsRestored, draftContextOf } from '#renderer/data/drafts/page-drafts'
import { currentAccessToken } from '#renderer/foundation/session/session'
import * as m from '#renderer/messages/attachments'
import { uiListSeparator } from '#renderer/messages/ui'
import { toastApi } from '#renderer/ui/toast-api'
import { createDisposables, type Off } from '#shared/state/disposables'
import { shortenText } from '#shared/text/cut-text'
import type { BoardsDropController } from '../boards-drop/boards-drop-controller'
import { pickFiles } from '../drop/pick-files'
import type { NoteUploadQueue } from './note-upload-queue'
import { isWaitingItem, type UploadItem } from './upload-items'

const PREFIX = 'tessaloom.waiting-uploads:'
const recordSchema = z.object({ noteId: z.string(), names: z.array(z.string()) })

const PAGE_ID = crypto.randomUUID()

/** Held by the page that has the files. The browser frees it when the page ends, however that happens. */
const lockName = (pageId: string) => `${PREFIX}${pageId}`
void navigator.locks.request(lockName(PAGE_ID), () => new Promise(() => {}))

/** A few names. A folder full of photos would fill the window. */
const MAX_SHOWN_CHARACTERS = 120

/** Stands for the notes that are made from dropped files. */
const NEW_NOTE = ''

interface Uploads {
  readonly queue: NoteUploadQueue
  readonly boards: BoardsDropController
}

function listWaiting({ queue, boards }: Uploads): ReadonlyMap<string, readonly UploadItem[]> {
  const waiting = new Map([...queue.items.get()].map(([noteId, items]) => [noteId, items.filter(isWaitingItem)]))
  const session = boards.session.get()
  if (session === null || session.state.phase === 'settled') return waiting
  // A note of its own is there as soon as its file is complete. A common one comes last.
  const isCommon = session.creationMode === 'single'
  const isLeft = (item: UploadItem) => isWaitingItem(item) || (isCommon && item.status === 'complete')
  return waiting.set(NEW_NOTE, session.items.filter(isLeft))
}

/** Keeps the names of the files that have not reached their notes, and tells which ones an earlier page has lost. */
export function keepWaitingUploads(uploads: Uploads, token: string): Off {
  const context = draftContextOf(token)
  const kept = new Map<string, { readonly key: string; readonly text: string }>()

  function keep(): void {
    const all = listWaiting(uploads)
    for (const noteId of new Set([...kept.keys(), ...all.keys()])) {
      const names = (all.get(noteId) ?? []).map(({ file }) => file.name)
      const text = names.join('\n')
      // The account's part of the key can change meanwhile.
      const { key, text: last } = kept.get(noteId) ?? {
        key: `${PREFIX}${context.account()}:${PAGE_ID}:${noteId}`,
        text: '',
      }
      if (text === last) continue
      kept.set(noteId, { key, text })
      context.storage.write(key, names.length > 0 ? { noteId, names } : null)
    }
  }

  function tellLost(): void {
    if (areDraftsRestored.get()) void reportLostUploads(context, uploads, token)
  }
  keep()
  tellLost()
  return createDisposables(
    uploads.queue.items.subscribe(keep),
    uploads.boards.session.subscribe(keep),
    areDraftsRestored.subscribe(tellLost),
    context.subscribeAccount(tellLost),
  ).dispose
}

async function reportLostUploads(context: DraftContext, { queue, boards }: Uploads, token: string): Promise<void> {
  for (const { key, rest } of listAccountKeys(context, PREFIX)) {
    const [pageId = ''] = rest.split(':')
    await navigator.locks.request(lockName(pageId), { ifAvailable: true }, (lock) => {
      const lost = lock && context.storage.read(key, recordSchema)
      if (!lost) return
      // This page can end, too, before the user has seen the notice.
      const shownKey = `${PREFIX}${context.account()}:${PAGE_ID}:${crypto.randomUUID()}`
      context.storage.write(shownKey, lost)
      context.storage.write(key, null)
      const submit = (files: File[]) =>
        lost.noteId === NEW_NOTE ? boards.start(files) : queue.submit(lost.noteId, files)
      const chooseAgain = () => void pickFiles().then(submit)
      const names = shortenText(lost.names.join(uiListSeparator()), MAX_SHOWN_CHARACTERS)
      toastApi.warning(m.uploadsLost({ names }), {
        action: { label: m.uploadsChooseAgain(), run: chooseAgain },
        isLasting: true,
        // The end of a session closes it, too.
        onClose: () => void (token === currentAccessToken() && context.storage.write(shownKey, null)),
      })
    })
  }
}
