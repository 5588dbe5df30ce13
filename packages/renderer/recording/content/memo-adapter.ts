import type { MemoValue } from '#renderer/data/drafts/note-draft'
import type { MemoEditorInputAdapter } from '#renderer/memos/editor/adapter-save-controller'
import type { RecordingMemo } from '#shared/recording-domain/recording-manifest'
import type { LocalRecordingHandle } from '../engine/custody/handle'

/** Lets the note's memo editor write into a recording that exists only on this machine. */
export function createRecordingMemoAdapter(recording: LocalRecordingHandle): MemoEditorInputAdapter {
  function toMemo(memoId: string, { content, color }: MemoValue, atMs: number): RecordingMemo {
    const known = recording.getSnapshot().content.memos.find((memo) => memo.memoId === memoId)
    return { memoId, title: '', createTime: atMs, ...known, content, color: color || undefined, updateTime: atMs }
  }

  return {
    drafts: { capture: recording.captureMemo, release: recording.releaseMemo },
    async save(memoId, content, { version, color }) {
      const memo = toMemo(memoId, { content, color }, Date.now())
      recording.updateContent({ type: 'memo', memo, sourceVersion: version })
      await recording.flushContent()
      return memoId
    },
  }
}
