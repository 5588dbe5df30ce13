import { noteItemChange } from '#renderer/foundation/changes/create-once'
import { callBackend } from '#renderer/foundation/http/call-backend'
import type { CallBody } from '#shared/backend-api/call'
import * as api from '#shared/backend-api/todos'

const domain = 'todo'

/** Returns the new todo's id. */
async function createTodo(token: string, body: CallBody<typeof api.createTodo>): Promise<string> {
  return callBackend(api.createTodo, { token, domain, body: api.createTodo.body.parse(body) })
}

export async function updateTodo(token: string, body: CallBody<typeof api.updateTodo>): Promise<void> {
  await callBackend(api.updateTodo, { token, domain, body: api.updateTodo.body.parse(body) })
  noteItemChange(body.todoId)
}

async function deleteTodo(token: string, todoId: string): Promise<void> {
  await callBackend(api.deleteTodo, { token, domain, body: api.deleteTodo.body.parse({ todoId }) })
  noteItemChange(todoId)
}

async function clearCompleted(token: string, body: CallBody<typeof api.clearCompletedTodos> = {}): Promise<void> {
  await callBackend(api.clearCompletedTodos, { token, domain, body: api.clearCompletedTodos.body.parse(body) })
}

/** An invalid body is rejected before anything is sent. The callers show failures. */
export const todoRepo = { createTodo, updateTodo, deleteTodo, clearCompleted }
