import { useLayoutEffect, useMemo, useRef, useState } from 'react'
import { prefersReducedMotion } from '#renderer/ui/motion/reduced-motion'
import { type CalendarTodo, type GroupedTodos, listTodos } from './grouped-todos'

const FLASH_MS = 700

/** The ids of the groups and todos that were shown, in their order. */
type OrderSnapshot = ReadonlyMap<string, number>

/** Open todos come first. With a snapshot, whatever it knows stays where it was, and new items follow. */
export function orderTodos(
  grouped: GroupedTodos,
  showCompleted: boolean,
  snapshot: OrderSnapshot | null,
): GroupedTodos {
  const rank = (id: string) => snapshot?.get(id) ?? Number.MAX_SAFE_INTEGER
  const order = (todos: readonly CalendarTodo[]) =>
    todos
      .filter(({ todoId, isCompleted }) => showCompleted || !isCompleted || snapshot?.has(todoId))
      .sort((a, b) => rank(a.todoId) - rank(b.todoId) || Number(a.isCompleted) - Number(b.isCompleted))
  const groups = grouped.groups
    .map((group) => ({ ...group, todos: order(group.todos) }))
    .filter(({ todos }) => todos.length > 0)
  return { inbox: order(grouped.inbox), groups: groups.sort((a, b) => rank(a.id) - rank(b.id)) }
}

/** Keeps the list from reordering under the user's hand. When the freeze ends, the last touched todo stays in view. */
export function useStableTodoOrder(source: GroupedTodos, showCompleted: boolean, isFrozen: boolean) {
  const viewportRef = useRef<HTMLDivElement>(null)
  const tracked = useRef<{ todoId: string; top: number } | null>(null)
  const [snapshot, setSnapshot] = useState<OrderSnapshot | null>(null)
  const heldOrder = isFrozen ? snapshot : null
  const grouped = useMemo(() => orderTodos(source, showCompleted, heldOrder), [source, showCompleted, heldOrder])

  function trackTodo(todoId: string): void {
    const ids = [...grouped.groups.map(({ id }) => id), ...listTodos(grouped).map(({ todo }) => todo.todoId)]
    setSnapshot(snapshot ?? new Map(ids.map((id, index) => [id, index])))
    const found = locate(viewportRef.current, todoId)
    tracked.current = found && { todoId, top: found.top }
  }

  useLayoutEffect(() => {
    if (isFrozen) return
    setSnapshot(null)
    if (tracked.current && viewportRef.current) keepInPlace(viewportRef.current, tracked.current)
    tracked.current = null
  }, [isFrozen])

  function cancelTracking(): void {
    tracked.current = null
  }

  return { grouped, viewportRef, trackTodo, cancelTracking }
}

function locate(viewport: HTMLElement | null, todoId: string): { item: HTMLElement; top: number } | null {
  const item = viewport?.querySelector<HTMLElement>(`.is-todo-item[data-todo-id="${CSS.escape(todoId)}"]`)
  return viewport && item
    ? { item, top: item.getBoundingClientRect().top - viewport.getBoundingClientRect().top }
    : null
}

function keepInPlace(viewport: HTMLElement, { todoId, top }: { todoId: string; top: number }): void {
  const found = locate(viewport, todoId)
  if (found === null || Math.abs(found.top - top) < 1) return
  viewport.scrollTop += found.top - top
  if (document.activeElement === document.body) found.item.querySelector('button')?.focus({ preventScroll: true })
  if (prefersReducedMotion()) return
  found.item.animate({ backgroundColor: ['var(--accent)', 'transparent'] }, { duration: FLASH_MS, easing: 'ease-out' })
}
