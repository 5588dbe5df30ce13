import { useCallback, useRef, useState } from 'react'
import type { AgentSkill } from '#shared/backend-api/agent-skills'
import type { FolderReference, NoteReference, Question, SendInput } from '../engine/agent-chat-request'
import { modelTier } from './model-tier'
import { useComposerAttachments } from './use-composer-attachments'

export interface Selection<Entry> {
  readonly entries: readonly Entry[]
  isSelected(id: string): boolean
  toggle(entry: Entry): void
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
    clear: () => setEntries([]),
  }
}

export type Composer = ReturnType<typeof useComposer>

/** The question that is being written, with everything that goes with it. */
export function useComposer(token: string, initial: Question = { query: '' }) {
  const [text, setText] = useState(initial.query)
  const [skill, setSkill] = useState<AgentSkill | null>(null)
  const notes = useSelection<NoteReference>(initial.notes)
  const folders = useSelection<FolderReference>(initial.folders)
  const attachments = useComposerAttachments(token, initial.attachments)
  const fieldRef = useRef<HTMLTextAreaElement>(null)
  const focus = useCallback(() => fieldRef.current?.focus({ preventScroll: true }), [])

  const hasFiles = attachments.list.some(({ status }) => status === 'done')
  const canSubmit = (query = text) => !attachments.isUploading && (query.trim() !== '' || hasFiles)

  /** Hands the question to `send`, and empties the composer if that takes it. Returns whether it did. */
  function submit(
    send: (input: SendInput) => boolean,
    { query = text, queryId }: { query?: string; queryId?: string } = {},
  ): boolean {
    const input = {
      query: query.trim(),
      queryId,
      tier: modelTier.get(),
      attachments: attachments.toApiAttachments(),
      notes: notes.entries,
      folders: folders.entries,
      skills: skill === null ? undefined : [skill],
    }
    if (!canSubmit(query) || !send(input)) return false
    setText('')
    setSkill(null)
    notes.clear()
    folders.clear()
    attachments.clear()
    return true
  }

  return { text, setText, skill, setSkill, notes, folders, attachments, fieldRef, focus, canSubmit, submit }
}
