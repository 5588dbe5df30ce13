import type { ReactNode } from 'react'
import type { NoteAudio } from '#renderer/data/notes/model/note'

export interface AudioWorkspaceProps {
  readonly audio: NoteAudio
  /** The note's title. */
  readonly title: string
  /** Names exported files, where `title` is not the note's. */
  readonly exportTitle?: string
  /** Without it the audio is read-only and is never refreshed. */
  readonly noteId?: string
  /** The audio belongs to somebody else's shared note. */
  readonly isShareSource: boolean
  readonly allowMemoEditing: boolean
  /** What to show first. Each new object leads there again. */
  readonly start?: { readonly seconds: number } | undefined
  /** Shown after the menu. */
  readonly headerActions?: ReactNode
  onClose(): void
}
