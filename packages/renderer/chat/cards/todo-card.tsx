import { useState } from 'react'
import { updateTodo } from '#renderer/calendar/todos/todo-repo'
import { showApiErrorToast } from '#renderer/foundation/errors/api-error-toast'
import { ControlIconCheck, ControlIconPlus } from '#renderer/icons/control-icons'
import { ToolKindIconTodo } from '#renderer/icons/tool-kind-icons'
import * as m from '#renderer/messages/chat'
import { getCurrentLocale } from '#renderer/messages/current-locale'
import { clearDayLabel, timeLabel } from '#renderer/messages/date-texts'
import { joinClassNames } from '#renderer/ui/join-class-names'
import type { TodoItem, TodoPart } from '../engine/reply-cards'
import { useChatActions } from '../messages/chat-actions'
import { FileCardShell } from './card-parts'

export function TodoCard({ part: { status, title, items } }: { part: TodoPart }) {
  return (
    <FileCardShell glyph={<ToolKindIconTodo className="size-5 text-muted-foreground" />} label={title || m.chatTodos()}>
      {status === 'invalid' && <p className="text-row text-muted-foreground">{m.chatTodosInvalid()}</p>}
      {items.map((item, index) =>
        status === 'done' && item.todoId ? (
          <TodoRow key={item.todoId} todoId={item.todoId} item={item} />
        ) : (
          // biome-ignore lint/suspicious/noArrayIndexKey: an entry that is still being written has no id
          <p key={index} className="flex gap-3 text-sm font-medium text-subtle-foreground">
            <ControlIconPlus className="size-5 shrink-0" />
            {item.content}
          </p>
        ),
      )}
    </FileCardShell>
  )
}

/** The tick appears when the backend has saved it. A second click meanwhile is ignored. */
function TodoRow({ todoId, item: { content, isCompleted, date, time } }: { todoId: string; item: TodoItem }) {
  const { token, conversation, readOnly } = useChatActions()
  const [isPending, setPending] = useState(false)
  const locale = getCurrentLocale()

  async function toggle(): Promise<void> {
    if (isPending) return
    setPending(true)
    try {
      await updateTodo(token, { todoId, isCompleted: !isCompleted })
      conversation.updateTodoCompletion(todoId, !isCompleted)
    } catch (error) {
      showApiErrorToast(error, m.chatTodoFailed)
    } finally {
      setPending(false)
    }
  }

  return (
    <label className={joinClassNames('flex gap-3', isPending && 'opacity-60')}>
      <span className="grid size-5 shrink-0 place-items-center *:col-start-1 *:row-start-1">
        <input
          type="checkbox"
          checked={isCompleted}
          disabled={readOnly}
          className="size-3.75 appearance-none rounded-xs border-[1.667px] border-input outline-ring outline-offset-2 checked:border-subtle-foreground checked:bg-subtle-foreground focus-visible:outline-2"
          onChange={() => void toggle()}
        />
        {isCompleted && <ControlIconCheck className="pointer-events-none size-3 text-card" />}
      </span>
      <span className="min-w-0">
        <span
          className={joinClassNames(
            'block text-read/5 font-medium wrap-anywhere',
            isCompleted && 'text-subtle-foreground line-through',
          )}
        >
          {content}
        </span>
        {date ? (
          <span className="text-xs text-subtle-foreground">
            {[clearDayLabel(date, locale), time && timeLabel(date, locale)].filter(Boolean).join(' · ')}
          </span>
        ) : null}
      </span>
    </label>
  )
}
