import type { ComponentType } from 'react'
import type { Note } from '../repository/model/note'
import { NoteAttachments } from './note-attachments'

export interface NoteSlotProps {
  readonly token: string
  readonly noteId: string
  readonly note: Note
  readonly readOnly: boolean
}

interface NoteSlots {
  /** The side panel's conversation about the note. Without it the page has no side panel. */
  readonly AiPanel: ComponentType<NoteSlotProps> | null
  /** Stands between the title and the memos. */
  readonly Attachments: ComponentType<NoteSlotProps>
}

/** What other features add to a note's page. */
export const noteSlots: NoteSlots = { AiPanel: null, Attachments: NoteAttachments }
