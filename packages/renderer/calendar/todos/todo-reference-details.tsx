import { useQueryClient } from '@tanstack/react-query'
import { useEffect, useEffectEvent, useMemo } from 'react'
import { showApiErrorToast } from '#renderer/foundation/errors/api-error-toast'
import { todoGone, todosLoadFailed } from '#renderer/messages/todos'
import { toastApi } from '#renderer/ui/toast-api'
import { groupedTodosQuery } from '../data/calendar-queries'
import { CalendarSessionContext, calendarSessionOf } from '../page/calendar-session'
import { createTodoController, TodoControllerContext } from './todo-controller'
import { CalendarTodoDialogHost } from './todo-dialog-host'

interface TodoReferenceDetailsProps {
  token: string
  todoId: string
  onClose: () => void
}

/** Opens a todo outside the calendar. The todos are read afresh first, since the reference may be old or very new. */
export default function TodoReferenceDetails({ token, todoId, onClose }: TodoReferenceDetailsProps) {
  const client = useQueryClient()
  const close = useEffectEvent(onClose)
  const controller = useMemo(
    () => createTodoController({ client, token, notify: (text, tone) => toastApi[tone](text) }),
    [client, token],
  )

  useEffect(() => {
    let isCurrent = true
    const stopListening = controller.dialog.subscribe(() => controller.dialog.get().kind === 'closed' && close())

    function open(): void {
      if (controller.findTodo(todoId) === undefined) {
        toastApi.info(todoGone())
        close()
      } else {
        controller.edit(todoId)
      }
    }
    function fail(error: unknown): void {
      showApiErrorToast(error, todosLoadFailed)
      close()
    }

    client.fetchQuery({ ...groupedTodosQuery(token), staleTime: 0 }).then(
      () => isCurrent && open(),
      (error: unknown) => isCurrent && fail(error),
    )
    return () => {
      isCurrent = false
      stopListening()
    }
  }, [client, controller, token, todoId])

  return (
    <CalendarSessionContext value={calendarSessionOf(client, token)}>
      <TodoControllerContext value={controller}>
        <CalendarTodoDialogHost />
      </TodoControllerContext>
    </CalendarSessionContext>
  )
}
