import type { QueryClient } from '@tanstack/react-query'
import { createOnce } from '#renderer/foundation/changes/create-once'
import { pendingChangesOf } from '#renderer/foundation/changes/pending-changes'
import { getBusinessCode } from '#renderer/foundation/http/request-errors'
import * as m from '#renderer/messages/todos'
import { API_CODE } from '#shared/backend-api/codes'
import { createKeyedQueue } from '#shared/state/keyed-queue'
import { calendarQueryKeys, groupedTodosQuery } from '../data/calendar-queries'
import {
  applyTodoUpdate,
  type GroupedTodos,
  isSameNewTodo,
  listTodos,
  type NewTodo,
  type TodoUpdate,
  toTodoCreateRequest,
  toTodoUpdateRequest,
  withoutTodos,
} from './grouped-todos'
import type { todoRepo } from './todo-repo'

interface TodoMutationsOptions {
  readonly client: QueryClient
  readonly token: string
  readonly repo: typeof todoRepo
  onFailure(text: string): void
}

/** An operation shows its change at once, takes it back when it fails, and resolves to whether it succeeded. */
export function createTodoMutations({ client, token, repo, onFailure }: TodoMutationsOptions) {
  const query = groupedTodosQuery(token)
  const pending = pendingChangesOf(client)
  const inTurn = createKeyedQueue()

  /** Requests go out in order, so that the last of two quick clicks is the one that counts. */
  const change = (send: () => Promise<unknown>, apply?: (todos: GroupedTodos) => GroupedTodos) =>
    pending.run({ queryKey: calendarQueryKeys.todosRoot, apply, send: () => inTurn('todos', send) })

  async function run(
    send: () => Promise<unknown>,
    failureText: () => string,
    apply?: (todos: GroupedTodos) => GroupedTodos,
  ): Promise<boolean> {
    try {
      await change(send, apply)
      return true
    } catch (error) {
      onFailure(getBusinessCode(error) === API_CODE.notFound ? m.todoGone() : failureText())
      return false
    }
  }

  async function create(todo: NewTodo): Promise<unknown> {
    const body = toTodoCreateRequest(todo)
    // Without them, a double would have to stay.
    const known =
      client.getQueryData(query.queryKey) ??
      (await client.fetchQuery({ ...query, retry: false }).catch(() => undefined))
    return createOnce({
      content: ['todo', body],
      knownIds: known && listTodos(known).map((target) => target.todo.todoId),
      send: async () => ({ id: await repo.createTodo(token, body) }),
      async findEqual() {
        // An answer that is on its way may be from before.
        await client.cancelQueries(query)
        const stored = await client.fetchQuery({ ...query, staleTime: 0, retry: false })
        return listTodos(stored).flatMap((target) => (isSameNewTodo(target, todo) ? { id: target.todo.todoId } : []))
      },
      remove: ({ id }) => repo.deleteTodo(token, id),
      listKey: calendarQueryKeys.todosRoot,
    })
  }

  return {
    /** Rejects when it fails. */
    createTodo: (todo: NewTodo) => change(() => create(todo)),
    /** Takes back a double. Rejects when it fails. */
    removeDouble: (todoId: string) => change(() => repo.deleteTodo(token, todoId)),
    updateTodo: (update: TodoUpdate) =>
      run(
        () => repo.updateTodo(token, toTodoUpdateRequest(update)),
        updateFailureText(update),
        (todos) => applyTodoUpdate(todos, update),
      ),
    deleteTodo: (todoId: string) =>
      run(
        () => repo.deleteTodo(token, todoId),
        m.todoDeleteFailed,
        (todos) => withoutTodos(todos, (todo) => todo.todoId === todoId),
      ),
    clearCompletedTodos: () =>
      run(
        () => repo.clearCompleted(token),
        m.todosClearFailed,
        (todos) => withoutTodos(todos, (todo) => todo.isCompleted),
      ),
  }
}

function updateFailureText(update: TodoUpdate): () => string {
  if (update.kind === 'rename-group') return m.todoRenameFailed
  return update.patch.schedule === undefined ? m.todoUpdateFailed : m.todoMoveFailed
}
