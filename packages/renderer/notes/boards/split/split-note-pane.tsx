import type { ReactNode } from 'react'
import { SavedNote } from '../../note-page/saved-note'

export interface SplitNotePaneProps {
  noteId: string
  token: string
  allowEditing: boolean
  /** The first content of the pane's header. */
  headerLeading: ReactNode
  /** Opens the page's confirmation for trashing the note. */
  onDelete?: (title: string) => void
}

/** The note beside the list. */
export function SplitNotePane({ allowEditing, ...props }: SplitNotePaneProps) {
  return <SavedNote {...props} appearance="column" allowMemoEditing={allowEditing} enableAiPanel={allowEditing} />
}
