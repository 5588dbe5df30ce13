import { API_CODE } from '#shared/backend-api/codes'
import { completeMemo } from '#shared/backend-api/memo-completion'
import { TRANSCRIPTION_STATE } from '#shared/backend-api/notes'
import type { BackendServices } from '../area'
import { ApiRefusal } from '../http/refusals'
import { polishText } from '../speech/polish-text'
import { requireMemo } from './memo-calls'
import type { NoteChanges } from './note-changes'
import type { StoredMemo } from './stored-note'

type CompletableMemo = Pick<StoredMemo, 'content' | 'audio'>

const MARKUP = /[\n#*_`$|[<]|^\s*([->]|\d+\.)\s/

/** No language model runs here: a recording gets its polished transcript, and a plain paragraph is polished. */
function completedText({ content, audio }: CompletableMemo): string {
  return polishText(content.trim() || audio?.text || '', 'deep')
}

export function canCompleteMemo(memo: CompletableMemo): boolean {
  const content = memo.content.trim()
  if (content === '') return memo.audio !== undefined
  return !MARKUP.test(content) && completedText(memo) !== content
}

export function addMemoCompletionCall({ routes, store }: BackendServices, changes: NoteChanges): void {
  routes.stream(completeMemo, ({ account, body }, open) => {
    const { note, memo } = requireMemo(account, body.memoId, body.noteId)
    const content = completedText(memo)
    const isTranscribed = memo.audio === undefined || memo.audio.state === TRANSCRIPTION_STATE.done
    if (!isTranscribed || content === '') throw new ApiRefusal(API_CODE.memoNotReady, 'The memo is not ready')

    Object.assign(memo, { content, version: memo.version + 1, editTime: Date.now() })
    changes.touch(account, note)
    store.save()
    const stream = open()
    for (const text of content.split(/(?<=[.!?。！？])/u)) stream.send('delta', { text })
    stream.send('completed', { content })
    stream.end()
  })
}
