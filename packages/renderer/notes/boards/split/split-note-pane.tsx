import { useQuery } from '@tanstack/react-query'
import type { ReactNode } from 'react'
import { errorUserText } from '#renderer/foundation/errors/api-error-toast'
import { requestFailed } from '#renderer/messages/request-errors'
import { untitledNote } from '#renderer/messages/workspace'
import { SurfaceHeader } from '#renderer/ui/surface-header'
import type { NoteRecord } from '#shared/backend-api/notes'
import { noteDetailQuery } from '../../repository/note-queries'

export interface SplitNotePaneProps {
  noteId: string
  /** The note's row of the list, to show until its detail has loaded. */
  record?: NoteRecord
  token: string
  allowEditing: boolean
  /** The first content of the pane's header. */
  headerLeading: ReactNode
  /** Opens the page's confirmation for trashing the note, or for deleting it for good. */
  onDelete?: () => void
}

/** The note beside the list, as plain text. */
export function SplitNotePane({ noteId, record, token, headerLeading }: SplitNotePaneProps) {
  const { data: note, error } = useQuery(noteDetailQuery(noteId, token))
  return (
    <>
      <SurfaceHeader className="ps-3">{headerLeading}</SurfaceHeader>
      <div className="min-h-0 flex-1 overflow-y-auto">
        <article className="mx-auto flex max-w-180 flex-col gap-6 px-10 pb-10 text-read whitespace-pre-wrap">
          <h2 className="font-serif text-2xl font-semibold">{(note?.meta ?? record)?.title || untitledNote()}</h2>
          {note?.timeline.map(({ id, content, audio }) => (
            <p key={id}>{content || audio?.text}</p>
          ))}
          {error && !note && <p className="text-muted-foreground">{errorUserText(error, requestFailed)}</p>}
        </article>
      </div>
    </>
  )
}
