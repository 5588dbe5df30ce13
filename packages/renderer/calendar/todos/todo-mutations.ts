import type { QueryClient } from '@tanstack/react-query'
import { pendingChangesOf } from '#renderer/foundation/changes/pending-changes'
import { getBusinessCode } from '#renderer/foundation/http/request-errors'
import * as m from '#renderer/messages/todos'
import { API_CODE } from '#shared/backend-api/codes'
import { createKeyedQueue } from '#shared/state/keyed-queue'
import { calendarQueryKeys } from '../data/calendar-queries'
import { readTodos } from '../data/read-stored'
import {
  applyTodoUpdate,
  findTodo,
  type GroupedTodos,
  isAsCreated,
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

  const create = (todo: NewTodo, key?: string) => repo.createTodo(token, toTodoCreateRequest(todo), key)

  async function withdraw(todo: NewTodo, key: string): Promise<void> {
    const todoId = await create(todo, key)
    const stored = findTodo(await readTodos(client, token), todoId)
    if (stored && isAsCreated(stored, todo)) await repo.deleteTodo(token, todoId)
  }

  return {
    /** Rejects when it fails. */
    createTodo: (todo: NewTodo, key?: string) => change(() => create(todo, key)),
    /** Takes back what was sent with the key, unless somebody has changed it since. Rejects when it fails. */
    withdrawTodo: (todo: NewTodo, key: string) => change(() => withdraw(todo, key)),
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
