import type { QueryClient } from '@tanstack/react-query'
import { settingsRepo } from '#renderer/account/settings-repo'
import { userProfileRepo } from '#renderer/account/user-profile-repo'
import { noteDetailQuery } from '#renderer/notes/repository/note-queries'
import type { ContentWindowTarget } from '#shared/ipc/content-windows'

export const loadNoteView = () => import('./content-window-note')

/** Loads what the window shows before it appears. A failed request is left to the view, which offers a retry. */
export async function loadContent(client: QueryClient, token: string, target: ContentWindowTarget): Promise<void> {
  const content = [loadNoteView(), client.prefetchQuery(noteDetailQuery(target.id, token))]
  await Promise.all([
    ...content,
    client.prefetchQuery(settingsRepo.userSettingsQuery(token)),
    client.prefetchQuery(userProfileRepo.userProfileQuery(token)),
  ])
}
