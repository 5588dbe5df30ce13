import { getRouteApi } from '@tanstack/react-router'
import { WorkspaceHeaderSpace } from '#renderer/shell/header/workspace-header-space'
import { SplitNotePane } from '../boards/split/split-note-pane'

const route = getRouteApi('/(authenticated)/(workspace)/boards/$noteId')

export function NoteRoutePage() {
  const { token } = route.useRouteContext()
  const { noteId } = route.useParams()
  return <SplitNotePane {...{ noteId, token }} allowEditing={false} headerLeading={<WorkspaceHeaderSpace firstVisible />} />
}
