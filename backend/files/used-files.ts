import type { Account } from '../account/account-store'
import type { StoredNote } from '../notes/stored-note'

/** An id within a longer text stands in a link or in JSON. */
const ID_IN_TEXT = /["/][\w-]{16,}/g

/** Those of the ids that stand anywhere in the value, as a text of their own or within one. */
export function findNamed(value: unknown, ids: ReadonlySet<string>): Set<string> {
  const found = new Set<string>()
  const add = (text: string) => ids.has(text) && found.add(text)

  function visit(inner: unknown): void {
    if (typeof inner === 'string') {
      add(inner)
      for (const [id] of inner.matchAll(ID_IN_TEXT)) add(id.slice(1))
    } else if (typeof inner === 'object' && inner !== null) {
      for (const each of Object.values(inner)) visit(each)
    }
  }

  if (ids.size > 0) visit(value)
  return found
}

/** Those of the files that nothing in the account uses. Notes, chats, contacts and others can share one. */
export function findUnused({ data, unknown }: Account, fileIds: ReadonlySet<string>): string[] {
  if (fileIds.size === 0) return []
  const { files, audioTasks, finishReceipts, notes, ...others } = data
  const used = findNamed([Object.values(notes).map(withoutTranscripts), others, unknown], fileIds)
  return [...fileIds].filter((fileId) => !used.has(fileId))
}

/** They are most of an account's text, and name no files. */
function withoutTranscripts({ memos, ...note }: StoredNote): unknown[] {
  return [note, memos.map(({ audio, ...memo }) => [memo, audio?.markers])]
}
