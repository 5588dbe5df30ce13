import { MutationObserver, type QueryClient } from '@tanstack/react-query'
import * as m from '#renderer/messages/todos'
import { calendarQueryKeys, groupedTodosQuery } from '../data/calendar-queries'
import {
  applyTodoUpdate,
  type GroupedTodos,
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

export const TODO_MUTATION_KEY = ['calendar', 'todos', 'mutation']

/** Each operation shows its change at once, takes it back when it fails, and resolves to whether it succeeded. */
export function createTodoMutations({ client, token, repo, onFailure }: TodoMutationsOptions) {
  const { queryKey } = groupedTodosQuery(token)

  async function run(
    send: () => Promise<unknown>,
    failureText: () => string,
    change?: (todos: GroupedTodos) => GroupedTodos,
  ): Promise<boolean> {
    const mutation = new MutationObserver(client, {
      mutationKey: TODO_MUTATION_KEY,
      // Requests go out in order, so that the last of two quick clicks is the one that counts.
      scope: { id: 'todos' },
      mutationFn: send,
      async onMutate() {
        if (change === undefined) return undefined
        await client.cancelQueries({ queryKey })
        const snapshot = client.getQueryData(queryKey)
        client.setQueryData(queryKey, snapshot && change(snapshot))
        return snapshot
      },
      onError: (_error, _variables, snapshot) => client.setQueryData(queryKey, (current) => current && snapshot),
      onSettled() {
        const isLast = client.isMutating({ mutationKey: TODO_MUTATION_KEY }) === 1
        if (isLast) void client.invalidateQueries({ queryKey: calendarQueryKeys.todosRoot })
      },
    })
    try {
      await mutation.mutate()
      return true
    } catch {
      onFailure(failureText())
      return false
    } finally {
      mutation.reset()
    }
  }

  return {
    createTodo: (todo: NewTodo) => run(() => repo.createTodo(token, toTodoCreateRequest(todo)), m.todoCreateFailed),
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
