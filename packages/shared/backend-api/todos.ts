import { z } from 'zod'
import { defineCall, noData } from './call'
import { lenient, lenientFlag, lenientList, lenientNumber, lenientText } from './lenient'

export const TODO_TYPE = { priority: 0, normal: 1 } as const

const id = z.string().trim().min(1)
const type = z.literal([TODO_TYPE.priority, TODO_TYPE.normal])

/** `date` is the local midnight of the day, plus `time` ("HH:mm") when there is one. */
export const createTodo = defineCall({
  method: 'POST',
  path: '/todo/create',
  body: z.strictObject({
    content: z.string().trim().min(1),
    title: z.string().optional(),
    noteId: id.optional(),
    chatId: id.optional(),
    agentSessionId: id.optional(),
    type: type.optional(),
    date: z.number().min(0).nullish(),
    time: z.string().nullish(),
  }),
  reply: id,
})

/** A `date` without a `time` removes the time. With a group's id, `title` renames the group. */
export const updateTodo = defineCall({
  method: 'POST',
  path: '/todo/update',
  body: z
    .strictObject({
      todoId: id,
      title: z.string().optional(),
      content: z.string().optional(),
      isCompleted: z.boolean().optional(),
      date: z.number().min(0, 'date must be non-negative').nullish(),
      time: z.string().optional(),
      clearDate: z.boolean().nullish(),
      type: type.nullish(),
    })
    .refine(
      ({ title, content, isCompleted, clearDate, type, date }) =>
        (title ?? content ?? isCompleted ?? type ?? null) !== null || clearDate === true || (date ?? 0) > 0,
      'todo update requires at least one editable field',
    ),
  reply: noData,
})

export const deleteTodo = defineCall({
  method: 'POST',
  path: '/todo/delete',
  body: z.strictObject({ todoId: id }),
  reply: noData,
})

export const clearCompletedTodos = defineCall({
  method: 'POST',
  path: '/todo/clear-completed',
  body: z.strictObject({}),
  reply: z.object({ deletedCount: z.number().int().min(0).nullish() }).nullish(),
})

const nullableText = lenientText.nullable()

const todoSchema = z.object({
  todoId: id,
  content: lenientText,
  title: lenientText,
  type: lenientNumber,
  date: lenientNumber.nullable(),
  time: nullableText,
  isCompleted: lenientFlag,
  createTime: lenientNumber,
})
export type ServerTodo = z.infer<typeof todoSchema>

const groupSchema = z.object({
  groupId: lenientText,
  title: lenientText,
  noteId: nullableText,
  chatId: nullableText,
  agentSessionId: nullableText,
  todos: lenientList(todoSchema),
})

/** Todos of one note, chat or session form a group. A group with open and completed todos is in both lists. */
export const listGroupedTodos = defineCall({
  method: 'GET',
  path: '/todo/grouped',
  reply: lenient(
    z.object({
      inbox: lenientList(todoSchema),
      openGroups: lenientList(groupSchema),
      completedGroups: lenientList(groupSchema),
    }),
  ),
})
