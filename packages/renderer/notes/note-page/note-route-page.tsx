import { getRouteApi, useNavigate } from '@tanstack/react-router'
import { useState } from 'react'
import { wasCreatedHere } from '#renderer/data/drafts/open-draft-note'
import { useAccessToken } from '#renderer/foundation/session/session'
import { ContentLocationBoundary } from '#renderer/shell/content-windows/content-location-boundary'
import { WorkspaceHeaderSpace } from '#renderer/shell/header/workspace-header-space'
import { SurfaceHeaderBackButton } from '#renderer/ui/surface-header'
import { validateNoteListSearch } from '../boards/boards-search'
import { DraftNotePage } from './draft-note-page'
import { SavedNotePage } from './saved-note-page'
import type { NoteRouteProps } from './use-note-navigation'

const route = getRouteApi('/(authenticated)/(workspace)/boards/$noteId')

export function NoteRoutePage() {
  const token = useAccessToken()
  const { noteId } = route.useParams()
  const search = route.useSearch()
  const navigate = useNavigate()
  if (token === '') return null

  const headerLeading = (
    <>
      <WorkspaceHeaderSpace firstVisible />
      <SurfaceHeaderBackButton
        onClick={() => void navigate({ to: '/boards', search: validateNoteListSearch(search) })}
      />
    </>
  )
  return (
    <ContentLocationBoundary
      key={noteId}
      target={{ kind: 'note', id: noteId }}
      token={token}
      headerLeading={headerLeading}
    >
      <NoteRouteBody key={token} {...{ token, noteId, search, headerLeading }} />
    </ContentLocationBoundary>
  )
}

/** A draft page stays mounted when its note is created, so that typing goes on undisturbed. */
function NoteRouteBody(props: NoteRouteProps) {
  const [isDraft, setDraft] = useState(false)
  if (!isDraft && props.search.draft && !wasCreatedHere(props.noteId)) setDraft(true)
  return isDraft ? <DraftNotePage {...props} /> : <SavedNotePage {...props} />
}
