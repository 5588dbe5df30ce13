import type { CallBody } from '#shared/backend-api/call'
import { API_CODE } from '#shared/backend-api/codes'
import * as api from '#shared/backend-api/todos'
import { groupBy } from '#shared/state/group-by'
import type { Account } from '../account/account-store'
import type { BackendServices } from '../area'
import { answerId, answerNothing } from '../http/call-routes'
import { ApiRefusal } from '../http/refusals'
import { addTodo, findTodo, removeTodos, type StoredTodo } from './todo-store'

export function addTodoCalls({ routes, sockets }: BackendServices): void {
  function remove(account: Account, matches: (todo: StoredTodo) => boolean): number {
    const removed = removeTodos(account, matches)
    for (const { todoId } of removed) sockets.sendChange(account.name, 'TODO_DELETE', { todoId })
    return removed.length
  }

  routes.read(api.listGroupedTodos, ({ account }) => groupTodos(account))

  routes.change(api.createTodo, answerId, ({ account, body }) => {
    const { todoId } = addTodo(account, body)
    sockets.sendChange(account.name, 'TODO_UPDATE', { todoId })
    return todoId
  })

  routes.change(api.updateTodo, answerNothing, ({ account, body }) => {
    const todo = findTodo(account, body.todoId)
    const group = account.data.todoGroups.find(({ groupId }) => groupId === body.todoId)
    if (todo !== undefined) applyUpdate(todo, body)
    else if (group !== undefined) group.title = body.title ?? group.title
    else throw new ApiRefusal(API_CODE.notFound, 'No such todo')
    sockets.sendChange(account.name, 'TODO_UPDATE', { todoId: body.todoId })
    return body.todoId
  })

  routes.answer(api.deleteTodo, ({ account, body }) => void remove(account, ({ todoId }) => todoId === body.todoId))

  routes.answer(api.clearCompletedTodos, ({ account }) => ({
    deletedCount: remove(account, ({ isCompleted }) => isCompleted),
  }))
}

function groupTodos({ data }: Account) {
  const byGroup = groupBy(data.todos, ({ groupId }) => groupId)
  const todosOf = (groupId: string | null) => (byGroup.get(groupId) ?? []).map(({ groupId: _, ...todo }) => todo)
  const groupsOf = (isCompleted: boolean) =>
    data.todoGroups.flatMap((group) => {
      const todos = todosOf(group.groupId).filter((todo) => todo.isCompleted === isCompleted)
      return todos.length === 0 ? [] : { ...group, todos }
    })
  return {
    inbox: todosOf(null).sort((a, b) => Number(a.isCompleted) - Number(b.isCompleted)),
    openGroups: groupsOf(false),
    completedGroups: groupsOf(true),
  }
}

function applyUpdate(todo: StoredTodo, update: CallBody<typeof api.updateTodo>): void {
  todo.title = update.title ?? todo.title
  todo.content = update.content ?? todo.content
  todo.type = update.type ?? todo.type
  todo.isCompleted = update.isCompleted ?? todo.isCompleted
  if (update.clearDate) Object.assign(todo, { date: null, time: null })
  else if (update.date) Object.assign(todo, { date: update.date, time: update.time ?? null })
}
