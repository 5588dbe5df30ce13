import { useQuery } from '@tanstack/react-query'
import { useWithPendingChanges } from '#renderer/foundation/changes/pending-changes'
import { groupedTodosQuery } from '../data/calendar-queries'

/** The todos as the user has left them, also while the backend has yet to confirm it. */
export function useGroupedTodos(token: string) {
  const query = groupedTodosQuery(token)
  const { data, isError, refetch } = useQuery(query)
  return { data: useWithPendingChanges(query.queryKey, data), isError, refetch }
}
