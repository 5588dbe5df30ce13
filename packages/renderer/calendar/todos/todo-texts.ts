import * as m from '#renderer/messages/todos'
import { dayTimeText } from '../time-texts'
import type { CalendarTodo, CalendarTodoGroup } from './grouped-todos'

export function todoTitle({ content }: CalendarTodo): string {
  return content.trim() || m.todoUntitled()
}

/** The name of the button that opens the todo, where its day is not told otherwise. */
export function todoEditLabel(todo: CalendarTodo): string {
  const title = todoTitle(todo)
  return m.todoEditNamed({ title: todo.day === null ? title : `${title}, ${dueText(todo)}` })
}

export function groupTitle({ title }: CalendarTodoGroup): string {
  return title.trim() || m.todoUntitledGroup()
}

export function dueText({ day, timeMin }: CalendarTodo): string {
  return day === null ? m.todoNoDate() : dayTimeText(day, timeMin)
}

/** The note or chat that a group's todos came from. */
export function todoSource(group: CalendarTodoGroup | undefined): { href: string; label: string } | null {
  if (group?.noteId) return { href: `/boards/${encodeURIComponent(group.noteId)}`, label: m.todoOpenNote() }
  const sessionId = group?.agentSessionId ?? group?.chatId
  return sessionId ? { href: `/ai/${encodeURIComponent(sessionId)}`, label: m.todoOpenChat() } : null
}
