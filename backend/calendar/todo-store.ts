import { randomUUID } from 'node:crypto'
import type { CallBody } from '#shared/backend-api/call'
import { type createTodo, TODO_TYPE } from '#shared/backend-api/todos'
import type { Account } from '../account/account-store'

export interface StoredTodo {
  readonly todoId: string
  /** Null in the inbox. */
  readonly groupId: string | null
  readonly createTime: number
  content: string
  title?: string
  type: 0 | 1
  date: number | null
  time: string | null
  isCompleted: boolean
}

export interface StoredTodoGroup {
  readonly groupId: string
  readonly noteId: string | null
  readonly chatId: string | null
  readonly agentSessionId: string | null
  title: string
}

type NewTodo = CallBody<typeof createTodo> & { readonly todoId?: string; readonly isCompleted?: boolean }

export const createId = () => randomUUID().replaceAll('-', '')

/** The first todo of a note, chat or session starts its group, named by its `title`. The caller sends TODO_UPDATE. */
export function addTodo(account: Account, todo: NewTodo): StoredTodo {
  const stored: StoredTodo = {
    todoId: todo.todoId ?? createId(),
    groupId: openGroup(account, todo)?.groupId ?? null,
    // Those that are made at once are listed in this order, too.
    createTime: Math.max(Date.now(), (account.data.todos.at(-1)?.createTime ?? 0) + 1),
    content: todo.content,
    title: todo.title,
    type: todo.type ?? TODO_TYPE.normal,
    date: todo.date || null,
    time: (todo.date && todo.time) || null,
    isCompleted: todo.isCompleted ?? false,
  }
  account.data.todos.push(stored)
  return stored
}

export function findTodo({ data }: Account, todoId: string): StoredTodo | undefined {
  return data.todos.find((todo) => todo.todoId === todoId)
}

/** Returns the removed todos. A group goes with its last todo. */
export function removeTodos({ data }: Account, matches: (todo: StoredTodo) => boolean): StoredTodo[] {
  const removed = data.todos.filter(matches)
  data.todos = data.todos.filter((todo) => !matches(todo))
  data.todoGroups = data.todoGroups.filter(({ groupId }) => data.todos.some((todo) => todo.groupId === groupId))
  return removed
}

function openGroup({ data }: Account, { noteId, chatId, agentSessionId, title }: NewTodo): StoredTodoGroup | null {
  const source = { noteId: noteId ?? null, chatId: chatId ?? null, agentSessionId: agentSessionId ?? null }
  const key = (['noteId', 'chatId', 'agentSessionId'] as const).find((name) => source[name] !== null)
  if (key === undefined) return null
  const known = data.todoGroups.find((group) => group[key] === source[key])
  if (known !== undefined) return known
  const group = { groupId: createId(), ...source, title: title || data.notes[noteId ?? '']?.title || '' }
  data.todoGroups.push(group)
  return group
}
