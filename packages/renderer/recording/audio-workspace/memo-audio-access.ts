import type { QueryClient } from '@tanstack/react-query'
import type { DeletionPhase } from '#renderer/data/notes/deletion-registry'
import type { NoteAudio } from '#renderer/data/notes/model/note'
import { updateNoteAudio } from '#renderer/data/notes/model/update-note-audio'
import { findMemoAudio } from '#renderer/data/notes/note-audio'
import { fetchNoteDetail } from '#renderer/data/notes/note-fetches'
import { noteKeys } from '#renderer/data/notes/note-keys'
import { editMemo, noteWriteSource, watchMemo } from '#renderer/data/notes/note-writes'
import { reportActionFailure } from '#renderer/foundation/errors/report-action-failure'
import { getBusinessCode } from '#renderer/foundation/http/request-errors'
import { currentAccessToken } from '#renderer/foundation/session/session'
import { doesServiceTake } from '#renderer/foundation/system-config'
import { applyNoteChange } from '#renderer/memos/editor/note-persistence'
import { API_CODE } from '#shared/backend-api/codes'

/** Each is JSON text and replaces the stored field as a whole. */
export type MemoAudioPatch = Partial<
  Record<'modifiedSentences' | 'translatedSentences' | 'speakers' | 'markers', string>
>

export interface MemoAudioTarget {
  readonly token: string
  readonly noteId: string
  readonly memoId: string
}

/**
 * One memo's audio on the backend. The backend can acknowledge an edit without storing it, so corrections, speakers and
 * markers all follow the same steps: read, edit, read again, and only then cache the result.
 */
export interface MemoAudioAccess {
  readonly target: MemoAudioTarget
  /** False once the user who opened the audio is no longer signed in. */
  isSignedIn(): boolean
  /** Bypasses the cache. `audio` is absent when the note no longer holds it. */
  read(): Promise<{ readonly audio: NoteAudio | undefined; readonly isTrashed: boolean }>
  /** Rejects when the memo is not as it was `read`; see `onTopOfOthers`. */
  edit(patch: MemoAudioPatch, read: NoteAudio): Promise<void>
  /** Puts fields that were read from the backend into the cached note. */
  cache(fields: Partial<NoteAudio>): void
  watch(listener: (phase: DeletionPhase) => void): () => void
  report(error: unknown, action: string): void
}

/** Reads and edits again when another device has edited the memo between the two. */
export async function onTopOfOthers<Result>(readAndEdit: () => Promise<Result>): Promise<Result> {
  try {
    return await readAndEdit()
  } catch (error) {
    if (getBusinessCode(error) !== API_CODE.textChanged) throw error
    return onTopOfOthers(readAndEdit)
  }
}

export function memoIdOf(audio: NoteAudio): string {
  return audio.transcriptionSourceId ?? audio.id
}

export function createMemoAudioAccess(client: QueryClient, target: MemoAudioTarget): MemoAudioAccess {
  const { token, noteId, memoId } = target
  return {
    target,
    isSignedIn: () => currentAccessToken() === token,
    async read() {
      const note = await fetchNoteDetail(noteId, token)
      const queryKey = noteKeys.detail(noteId, token)
      if (client.getQueryData(queryKey) === undefined && currentAccessToken() === token) {
        client.setQueryData(queryKey, note)
      }
      return { audio: findMemoAudio(note, memoId) ?? undefined, isTrashed: note.meta.isTrashed }
    },
    edit(patch, { memoVersion }) {
      const version = (doesServiceTake(client, token, 'memo_versions') && memoVersion) || undefined
      return editMemo(token, { memoId, source: noteWriteSource(), version, ...patch })
    },
    cache(fields) {
      applyNoteChange({ client, token, noteId }, (note) =>
        updateNoteAudio(note, memoId, (audio) => ({ ...audio, ...fields })),
      )
    },
    watch: (listener) => watchMemo(token, memoId, listener),
    report: (error, action) => reportActionFailure(error, action, { noteId, memoId }),
  }
}
