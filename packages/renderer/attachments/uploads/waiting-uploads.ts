import { z } from 'zod'
import * as m from '#renderer/messages/attachments'
import { voiceSettingsListSeparator } from '#renderer/messages/voice-input-settings'
import { type DraftContext, listAccountKeys } from '#renderer/notes/drafts/draft-context'
import { areDraftsRestored, draftContextOf } from '#renderer/notes/drafts/page-drafts'
import { toastApi } from '#renderer/ui/toast-api'
import { createDisposables, type Off } from '#shared/state/disposables'
import { pickFiles } from '../drop/pick-files'
import type { NoteUploadQueue } from './note-upload-queue'
import { isWaitingItem } from './upload-items'

const PREFIX = 'tessaloom.waiting-uploads:'
const recordSchema = z.object({ noteId: z.string(), names: z.array(z.string()) })

const PAGE_ID = crypto.randomUUID()

/** Held by the page that has the files. The browser frees it when the page ends, however that happens. */
const lockName = (pageId: string) => `${PREFIX}${pageId}`
void navigator.locks.request(lockName(PAGE_ID), () => new Promise(() => {}))

/** Keeps the names of the files that have not reached their notes, and tells which ones an earlier page has lost. */
export function keepWaitingUploads(queue: NoteUploadQueue, token: string): Off {
  const context = draftContextOf(token)
  const kept = new Map<string, { readonly key: string; readonly text: string }>()

  function keep(): void {
    const all = queue.items.get()
    for (const noteId of new Set([...kept.keys(), ...all.keys()])) {
      const names = (all.get(noteId) ?? []).filter(isWaitingItem).map(({ file }) => file.name)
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
    if (areDraftsRestored.get()) void reportLostUploads(context, queue)
  }
  keep()
  tellLost()
  return createDisposables(
    queue.items.subscribe(keep),
    areDraftsRestored.subscribe(tellLost),
    context.subscribeAccount(tellLost),
  ).dispose
}

async function reportLostUploads(context: DraftContext, queue: NoteUploadQueue): Promise<void> {
  for (const { key, rest } of listAccountKeys(context, PREFIX)) {
    const [pageId = ''] = rest.split(':')
    await navigator.locks.request(lockName(pageId), { ifAvailable: true }, (lock) => {
      const lost = lock && context.storage.read(key, recordSchema)
      if (!lost) return
      context.storage.write(key, null)
      const chooseAgain = () => void pickFiles().then((files) => queue.submit(lost.noteId, files))
      toastApi.warning(m.uploadsLost({ names: lost.names.join(voiceSettingsListSeparator()) }), {
        action: { label: m.uploadsChooseAgain(), run: chooseAgain },
      })
    })
  }
}
