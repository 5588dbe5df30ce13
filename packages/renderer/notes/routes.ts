import { createRoute } from '@tanstack/react-router'
import { screen } from '#renderer/foundation/routing/screen'
import { workspaceRoute } from '#renderer/shell/workspace-route'
import { validateBoardsSearch, validateNoteSearch } from './boards/boards-search'

const boardsRoute = createRoute({
  getParentRoute: () => workspaceRoute,
  path: '/boards',
  validateSearch: validateBoardsSearch,
  component: screen(() => import('./boards/boards-page'), 'BoardsPage'),
})

const noteRoute = createRoute({
  getParentRoute: () => workspaceRoute,
  path: '/boards/$noteId',
  validateSearch: validateNoteSearch,
  // Starts the read when a link is hovered or focused; the page does not wait for it.
  async loader({ context: { queryClient, token }, params, location }) {
    if (validateNoteSearch(location.search).draft) {
      // A new note opens with its editor, or the first keys would go nowhere.
      await (await import('#renderer/memos/editor/load-memo-editor')).loadMemoEditor()
      return
    }
    const { noteDetailQuery } = await import('#renderer/data/notes/note-queries')
    void queryClient.prefetchQuery(noteDetailQuery(params.noteId, token))
  },
  component: screen(() => import('./note-page/note-route-page'), 'NoteRoutePage'),
})

const publishedRoute = createRoute({
  getParentRoute: () => workspaceRoute,
  path: '/published',
  component: screen(() => import('./shares/published-shares-page'), 'PublishedSharesPage'),
})

export const notesRoutes = [boardsRoute, noteRoute, publishedRoute] as const
