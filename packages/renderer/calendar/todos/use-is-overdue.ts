import { useSyncExternalStore } from 'react'
import { followMinutes } from '../time-grid/minute-clock'
import { type CalendarTodo, isOverdue } from './grouped-todos'

export function useIsOverdue(todo: CalendarTodo): boolean {
  return useSyncExternalStore(followMinutes, () => isOverdue(todo, Date.now()))
}
