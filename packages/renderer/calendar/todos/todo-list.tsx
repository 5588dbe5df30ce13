import { memo, type ReactNode, useState } from 'react'
import { useStore } from '#renderer/foundation/browser/use-store'
import { InterfaceIconMore, InterfaceIconPencil } from '#renderer/icons/interface-icons'
import { useLocale } from '#renderer/messages/locale'
import * as m from '#renderer/messages/todos'
import { uiRetry } from '#renderer/messages/ui'
import { Button } from '#renderer/ui/button'
import {
  DropdownMenu,
  DropdownMenuCheckboxItem,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuTrigger,
} from '#renderer/ui/dropdown-menu'
import { Skeleton } from '#renderer/ui/skeleton'
import { showCompletedTodosSetting } from '../calendar-preferences'
import { type CalendarTodo, type CalendarTodoGroup, type GroupedTodos, listTodos } from './grouped-todos'
import { useTodoActions } from './todo-controller'
import { TodoRow, TodoSourceButton } from './todo-row'
import { groupTitle } from './todo-texts'
import { useGroupedTodos } from './use-grouped-todos'
import { useStableTodoOrder } from './use-stable-todo-order'

export const TodoList = memo(function TodoList() {
  const { token, dialog } = useTodoActions()
  const { data, isError, refetch } = useGroupedTodos(token)
  const showCompleted = useStore(showCompletedTodosSetting)
  const count = data ? listTodos(data).filter(({ todo }) => todo.isCompleted).length : 0
  useLocale()

  return (
    <section aria-label={m.todosTitle()} className="flex min-h-0 flex-1 flex-col border-t border-border pt-2">
      <div className="flex h-7 shrink-0 items-center justify-between ps-3.5 pe-2">
        <h2 className="text-row font-semibold">{m.todosTitle()}</h2>
        <OptionsMenu label={m.todosOptions()}>
          <DropdownMenuCheckboxItem
            closeOnClick
            checked={showCompleted}
            onCheckedChange={(checked) => showCompletedTodosSetting.set(checked)}
          >
            {m.todosShowCompleted()}
          </DropdownMenuCheckboxItem>
          <DropdownMenuItem
            variant="destructive"
            disabled={count === 0}
            onClick={() => dialog.set({ kind: 'clear-completed', count })}
          >
            {m.todosClearCompleted()}
          </DropdownMenuItem>
        </OptionsMenu>
      </div>
      {data && <TodoGroups source={data} showCompleted={showCompleted} />}
      {!data && !isError && [0, 1].map((position) => <TodoGroupSkeleton key={position} />)}
      {!data && isError && (
        <p role="alert" className="flex flex-col items-start gap-2 px-3.5 py-2 text-xs text-muted-foreground">
          {m.todosLoadFailed()}
          <Button variant="outline" size="sm" onClick={() => void refetch()}>
            {uiRetry()}
          </Button>
        </p>
      )}
    </section>
  )
})

function OptionsMenu({ label, children }: { label: string; children: ReactNode }) {
  return (
    <DropdownMenu>
      <DropdownMenuTrigger render={<Button variant="ghost" size="icon-sm" aria-label={label} />}>
        <InterfaceIconMore className="size-4" />
      </DropdownMenuTrigger>
      <DropdownMenuContent align="end" sideOffset={6} className="min-w-40">
        {children}
      </DropdownMenuContent>
    </DropdownMenu>
  )
}

function TodoGroups({ source, showCompleted }: { source: GroupedTodos; showCompleted: boolean }) {
  const { dialog, edit } = useTodoActions()
  const [isHovered, setHovered] = useState(false)
  const [hasKeyboardFocus, setKeyboardFocus] = useState(false)
  const isFrozen = useStore(dialog).kind === 'edit' || isHovered || hasKeyboardFocus
  const { grouped, viewportRef, trackTodo, cancelTracking } = useStableTodoOrder(source, showCompleted, isFrozen)

  const rows = (todos: readonly CalendarTodo[], group?: CalendarTodoGroup) => (
    <ul>
      {todos.map((todo) => (
        <TodoRow
          key={todo.todoId}
          target={{ todo, group }}
          onToggle={() => trackTodo(todo.todoId)}
          onEdit={(row) => {
            trackTodo(todo.todoId)
            edit(todo.todoId, row)
          }}
        />
      ))}
    </ul>
  )

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only notices where the user is
    <div
      ref={viewportRef}
      className="min-h-0 flex-1 overflow-x-hidden overflow-y-auto px-2 pb-3 [scrollbar-width:thin]"
      onPointerEnter={() => setHovered(true)}
      onPointerLeave={() => setHovered(false)}
      onFocus={({ target }) => setKeyboardFocus(target.matches(':focus-visible'))}
      onBlur={({ currentTarget, relatedTarget }) => currentTarget.contains(relatedTarget) || setKeyboardFocus(false)}
      onWheel={cancelTracking}
    >
      {rows(grouped.inbox)}
      {grouped.groups.map((group) => (
        <section key={group.id} aria-label={groupTitle(group)} className="mt-2">
          <TodoGroupHeader group={group} />
          {rows(group.todos, group)}
        </section>
      ))}
      {grouped.inbox.length + grouped.groups.length === 0 && (
        <p className="px-1.5 py-2 text-xs text-subtle-foreground">{m.todosEmpty()}</p>
      )}
    </div>
  )
}

function TodoGroupHeader({ group }: { group: CalendarTodoGroup }) {
  const { dialog } = useTodoActions()
  const title = groupTitle(group)
  return (
    <div className="group flex h-7 items-center ps-1.5">
      <h3 title={title} className="flex-1 truncate text-xs font-medium text-muted-foreground">
        {title}
      </h3>
      <span className="flex w-0 opacity-0 group-focus-within:w-auto group-focus-within:opacity-100 group-hover:w-auto group-hover:opacity-100 has-aria-expanded:w-auto has-aria-expanded:opacity-100">
        <TodoSourceButton group={group} />
        <OptionsMenu label={m.todoGroupOptions({ title })}>
          <DropdownMenuItem onClick={() => dialog.set({ kind: 'rename-group', group })}>
            <InterfaceIconPencil />
            {m.todoRenameGroup()}
          </DropdownMenuItem>
        </OptionsMenu>
      </span>
    </div>
  )
}

function TodoGroupSkeleton() {
  return (
    <div className="flex flex-col gap-2.5 px-3.5 py-3">
      <Skeleton className="h-3 w-20" />
      <Skeleton className="h-3.5" />
      <Skeleton className="h-3.5 w-3/4" />
    </div>
  )
}
