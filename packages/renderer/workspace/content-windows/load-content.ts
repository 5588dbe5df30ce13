import type { QueryClient } from '@tanstack/react-query'
import { sessionDetailQuery } from '#renderer/chat/sessions/session-detail-query'
import { settingsRepo } from '#renderer/data/account/settings-repo'
import { userProfileRepo } from '#renderer/data/account/user-profile-repo'
import { noteDetailQuery } from '#renderer/data/notes/note-queries'
import type { ContentWindowTarget } from '#shared/ipc/content-windows'

export const loadNoteView = () => import('./content-window-note')
export const loadChatView = () => import('./content-window-chat')

/** Loads what the window shows before it appears. A failed request is left to the view, which offers a retry. */
export async function loadContent(client: QueryClient, token: string, target: ContentWindowTarget): Promise<void> {
  const content =
    target.kind === 'note'
      ? [loadNoteView(), client.prefetchQuery(noteDetailQuery(target.id, token))]
      : [loadChatView(), client.prefetchQuery(sessionDetailQuery(token, target.id))]
  await Promise.all([
    ...content,
    client.prefetchQuery(settingsRepo.userSettingsQuery(token)),
    client.prefetchQuery(userProfileRepo.userProfileQuery(token)),
  ])
}
