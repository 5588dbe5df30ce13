import type { CSSProperties } from 'react'
import { ControlIconCheck } from '#renderer/icons/control-icons'
import { todoEditNamed } from '#renderer/messages/todos'
import { flag } from '../event-look'
import { type CalendarTodo, type TodoTarget, todoMinute } from './grouped-todos'
import { useTodoActions } from './todo-controller'
import { todoEditLabel, todoTitle } from './todo-texts'

export function TodoBox({ checked, isImportant }: { checked: boolean; isImportant?: boolean }) {
  const empty = `border ${isImportant ? 'border-warning' : 'border-input'}`
  return (
    <span
      aria-hidden="true"
      className={`grid size-3.25 shrink-0 place-items-center rounded-xs ${checked ? 'bg-muted-foreground text-background' : empty}`}
    >
      {checked && <ControlIconCheck className="size-2.75" />}
    </span>
  )
}

export function TodoToggle({
  todo,
  className = 'h-6',
  onToggle,
}: {
  todo: CalendarTodo
  className?: string
  onToggle?: () => void
}) {
  const { toggleCompletion } = useTodoActions()
  return (
    <button
      type="button"
      aria-label={todoTitle(todo)}
      aria-pressed={todo.isCompleted}
      onClick={() => {
        onToggle?.()
        toggleCompletion(todo)
      }}
      className={`grid w-6 shrink-0 place-items-center rounded-sm -outline-offset-2 outline-ring focus-visible:outline-2 ${className}`}
    >
      <TodoBox checked={todo.isCompleted} isImportant={todo.priority === 'priority'} />
    </button>
  )
}

/** A todo on the grid: a block at its time, which can be dragged, or one line of a month. */
export function TodoChip({
  target: { todo },
  shape,
  style,
}: {
  target: TodoTarget
  shape: 'block' | 'line'
  style: CSSProperties
}) {
  const { edit } = useTodoActions()
  const title = todoTitle(todo)
  const isBlock = shape === 'block'
  const isImportant = todo.priority === 'priority'
  return (
    <div
      data-todo-id={todo.todoId}
      data-todo-draggable={isBlock || undefined}
      data-todo-time-min={isBlock ? todoMinute(todo) : undefined}
      data-priority={flag(isImportant)}
      data-completed={flag(todo.isCompleted)}
      style={style}
      className={`cal-item cal-todo ${isImportant ? 'cal-bar' : ''} ${isBlock ? 'ps-0.5' : 'ms-0.75 me-0.5 h-5'}`}
    >
      <TodoToggle todo={todo} className="h-full" />
      <button
        type="button"
        aria-label={isBlock ? todoEditNamed({ title }) : todoEditLabel(todo)}
        onClick={({ currentTarget }) => edit(todo.todoId, currentTarget.parentElement ?? currentTarget)}
        className={`h-full min-w-0 flex-1 cursor-[inherit] pe-1 text-start leading-3.5 ${todo.isCompleted ? 'line-through' : ''}`}
      >
        <span className={isBlock ? 'line-clamp-2 text-ellipsis' : 'block truncate'}>{title}</span>
      </button>
    </div>
  )
}
