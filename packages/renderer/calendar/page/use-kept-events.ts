import { useQueryClient } from '@tanstack/react-query'
import { useEffect } from 'react'
import { reportActionFailure } from '#renderer/foundation/errors/report-action-failure'
import { useAccessToken } from '#renderer/foundation/session/session'
import { useIsKeptTextReady } from '#renderer/shell/leave/kept-form'
import { hasUnansweredCards } from '../cards/kept-editor'
import { hasKeptTicks } from '../todos/send-tick'

/** Repeats the saves and ticks that had no answer when the account's last session ended, whichever page is open. */
export function useKeptEvents(): void {
  const client = useQueryClient()
  const token = useAccessToken()
  const isReady = useIsKeptTextReady()
  useEffect(() => {
    if (!isReady || !(hasUnansweredCards(token) || hasKeptTicks(token))) return
    import('./calendar-session')
      .then(({ calendarSessionOf }) => {
        const { keptEditor, todos } = calendarSessionOf(client, token)
        return Promise.all([keptEditor.bringBack(), todos.sendKeptTicks()])
      })
      .catch((error: unknown) => reportActionFailure(error, 'kept-events'))
  }, [client, token, isReady])
}
