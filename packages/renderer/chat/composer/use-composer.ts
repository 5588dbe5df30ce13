import { useCallback, useLayoutEffect, useMemo, useRef, useState } from 'react'
import type { FolderReference, NoteReference, Question, SendInput } from '#renderer/data/agent/agent-chat-request'
import type { AgentSkill } from '#shared/backend-api/agent-skills'
import type { ComposerDraft } from './chat-drafts'
import { keptFilesOf, uploadedFilesOf } from './composer-attachments'
import { joinById, joinTexts } from './join-questions'
import { modelTier } from './model-tier'
import { useComposerAttachments } from './use-composer-attachments'

export interface Selection<Entry> {
  readonly entries: readonly Entry[]
  isSelected(id: string): boolean
  toggle(entry: Entry): void
  add(entries: readonly Entry[] | undefined): void
  clear(): void
}

function useSelection<Entry extends { readonly id: string }>(initial: readonly Entry[] = []): Selection<Entry> {
  const [entries, setEntries] = useState(initial)
  return {
    entries,
    isSelected: (id) => entries.some((entry) => entry.id === id),
    toggle: (entry) =>
      setEntries((last) =>
        last.some(({ id }) => id === entry.id) ? last.filter(({ id }) => id !== entry.id) : [...last, entry],
      ),
    add: useCallback((added) => setEntries((last) => joinById(last, added)), []),
    clear: useCallback(() => setEntries([]), []),
  }
}

export type Composer = ReturnType<typeof useComposer>

/** The question that is being written, with everything that goes with it. */
export function useComposer(token: string, initial: ComposerDraft = { query: '' }) {
  const [writing, setWriting] = useState<{ text: string; caret?: number }>({ text: initial.query })
  const { text } = writing
  const setText = useCallback((written: string) => setWriting({ text: written }), [])
  const [sentCount, setSentCount] = useState(0)
  const [skill, setSkill] = useState<AgentSkill | null>(initial.skill ?? null)
  const notes = useSelection<NoteReference>(initial.notes)
  const folders = useSelection<FolderReference>(initial.folders)
  const attachments = useComposerAttachments(token, initial.attachments)
  const fieldRef = useRef<HTMLTextAreaElement>(null)
  const focus = useCallback(() => fieldRef.current?.focus({ preventScroll: true }), [])

  const question = useMemo(
    (): Question => ({
      query: text,
      attachments: uploadedFilesOf(attachments.list),
      notes: notes.entries,
      folders: folders.entries,
    }),
    [text, attachments.list, notes.entries, folders.entries],
  )
  const draft = useMemo(
    (): ComposerDraft => ({ ...question, attachments: keptFilesOf(attachments.list), skill }),
    [question, attachments.list, skill],
  )
  const hasFiles = attachments.list.some(({ status }) => status === 'done')
  /** Not with a file that failed: the answer would ignore it, and the user would not know why. */
  const canSubmit = (query = text) =>
    !attachments.isUploading && !attachments.hasFailed && (query.trim() !== '' || hasFiles)

  const { add: addNotes, clear: clearNotes } = notes
  const { add: addFolders, clear: clearFolders } = folders
  const { addUploaded, clear: clearAttachments } = attachments
  /** Puts a question below what was begun. The caret stays where the user may be typing, unless the text is a start. */
  const add = useCallback(
    (added: ComposerDraft, { isStart = false } = {}) => {
      const place = isStart ? undefined : fieldRef.current?.selectionEnd
      setWriting(({ text: begun }) => ({
        text: joinTexts(begun, added.query),
        caret: begun === '' ? undefined : place,
      }))
      setSkill((chosen) => chosen ?? added.skill ?? null)
      addNotes(added.notes)
      addFolders(added.folders)
      addUploaded(added.attachments)
    },
    [addNotes, addFolders, addUploaded],
  )

  useLayoutEffect(() => {
    const { caret } = writing
    if (caret !== undefined) fieldRef.current?.setSelectionRange(caret, caret)
  }, [writing])

  const clear = useCallback(() => {
    setText('')
    setSkill(null)
    clearNotes()
    clearFolders()
    clearAttachments()
  }, [setText, clearNotes, clearFolders, clearAttachments])

  /** Hands the question to `send`, and empties the composer if that takes it. Returns whether it did. */
  function submit(
    send: (input: SendInput) => boolean,
    { query = text, queryId }: { query?: string; queryId?: string } = {},
  ): boolean {
    const input = {
      ...question,
      query: query.trim(),
      queryId,
      tier: modelTier.get(),
      skills: skill === null ? undefined : [skill],
    }
    if (!canSubmit(query) || !send(input)) return false
    clear()
    setSentCount(sentCount + 1)
    return true
  }

  return {
    text,
    setText,
    sentCount,
    skill,
    setSkill,
    notes,
    folders,
    attachments,
    draft,
    add,
    clear,
    fieldRef,
    focus,
    canSubmit,
    submit,
  }
}
