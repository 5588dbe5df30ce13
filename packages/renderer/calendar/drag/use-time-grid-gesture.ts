import type { RefObject } from 'react'
import { todoMoved } from '#renderer/messages/todos'
import { DAY_MINUTES } from '#shared/calendar-domain/day'
import type { CalendarEvent } from '../model/calendar-event'
import { useCalendarSession } from '../page/calendar-session'
import { dayTimeText } from '../time-texts'
import { showToast } from '../toast/toast-store'
import { todoMinute } from '../todos/grouped-todos'
import { useTodoActions } from '../todos/todo-controller'
import { endDragAfter } from './drag-visuals'
import { createEdgeAutoScroll } from './edge-auto-scroll'
import {
  clickedTime,
  type GridInteraction,
  type GridPress,
  type GridSlot,
  interactionAt,
  type TodoDrag,
} from './grid-interaction'
import { type PointerPoint, swallowNextClick, trackPointer } from './track-pointer'
import { isOver, partAt, useGridPress } from './use-grid-press'

const DRAG_THRESHOLD_PX = 4
const EDGE_PX = 5

interface TimeGridGestureOptions {
  readonly days: readonly string[]
  /** The whole view, with its row of all-day events. */
  readonly viewRef: RefObject<HTMLElement | null>
  readonly scrollRef: RefObject<HTMLElement | null>
  /** The day columns, without the gutter. */
  readonly columnsRef: RefObject<HTMLElement | null>
  findWritableEvent(eventId: string): CalendarEvent | undefined
}

/** Creating, moving and resizing with the pointer in the day and week views. */
export function useTimeGridGesture({
  days,
  viewRef,
  scrollRef,
  columnsRef,
  findWritableEvent,
}: TimeGridGestureOptions): void {
  const session = useCalendarSession()
  const todos = useTodoActions()

  function readPress(target: Element, at: GridSlot, y: number): GridPress | null {
    const isInGrid = columnsRef.current?.contains(target) ?? false
    if (!isInGrid && target.closest('[data-allday-row]') === null) return null

    const todo = todos.findTodo(target.closest<HTMLElement>('[data-todo-draggable]')?.dataset.todoId ?? '')?.todo
    if (todo) return { kind: 'todo', at, todoId: todo.todoId, timeMin: todoMinute(todo) }
    const event = findWritableEvent(target.closest<HTMLElement>('[data-event-id]')?.dataset.eventId ?? '')
    if (event) return { kind: edgeAt(target, y) ?? 'event', at, event }
    return target.matches('[data-day], [data-allday-day]') ? { kind: isInGrid ? 'slot' : 'allDaySlot', at } : null
  }

  async function moveTodo({ todoId, day, timeMin, originDay, originTimeMin }: TodoDrag): Promise<void> {
    if (day === originDay && timeMin === originTimeMin) return
    const isMoved = await todos.patchTodoItem(todoId, { schedule: { day, timeMin } })
    if (isMoved) showToast(todoMoved({ when: dayTimeText(day, timeMin) }))
  }

  function commitGridInteraction(interaction: GridInteraction): void {
    if (interaction.phase === 'creating') {
      session.drag.set(null)
      session.openNewEvent(interaction.time)
    } else if (interaction.phase === 'movingTodo') {
      void moveTodo(interaction)
      session.drag.set(null)
    } else {
      void endDragAfter(session, session.events.drop(interaction))
    }
  }

  useGridPress((down, target) => {
    const [view, scroller, columns] = [viewRef.current, scrollRef.current, columnsRef.current]
    if (view === null || scroller === null || columns === null) return undefined
    const origin = { x: down.clientX, y: down.clientY }
    const slotAt = (point: PointerPoint) => readSlot(point, days, scroller, columns)
    const press = readPress(target, slotAt(origin), origin.y)
    if (press === null) return undefined

    const isMove = press.kind === 'event' || press.kind === 'todo'
    const title = press.kind === 'todo' ? todos.findTodo(press.todoId)?.todo.content : undefined
    const isInAllDayRow = target.closest('[data-allday-row]') !== null
    const autoScroll = createEdgeAutoScroll(scroller, update)
    let point: PointerPoint = origin
    let isDragging = false
    if (!isInAllDayRow) autoScroll.follow(origin.y)

    function update(): void {
      if (press === null || view === null) return
      const interaction = interactionAt(press, isMove && !isOver(view, point) ? press.at : slotAt(point))
      if (describe(interaction) !== describe(session.drag.get()?.interaction)) {
        session.drag.set({ interaction, title })
      }
    }

    return trackPointer(down, {
      onMove(next) {
        point = next
        isDragging ||= Math.hypot(next.x - origin.x, next.y - origin.y) >= DRAG_THRESHOLD_PX
        if (!isDragging) return
        if (isInAllDayRow) autoScroll.stop()
        else autoScroll.follow(next.y)
        update()
      },
      onRelease() {
        autoScroll.stop()
        const interaction = session.drag.get()?.interaction
        if (isDragging) {
          swallowNextClick()
          if (interaction) commitGridInteraction(interaction)
        } else if (press.kind === 'slot' || press.kind === 'allDaySlot') {
          session.openNewEvent(clickedTime(press.at, press.kind === 'allDaySlot'))
        }
      },
      onCancel() {
        autoScroll.stop()
        session.drag.set(null)
      },
    })
  })
}

function edgeAt(target: Element, y: number): 'start' | 'end' | null {
  const block = target.closest<HTMLElement>('[data-resize-edges]')
  if (block === null) return null
  const { top, bottom } = block.getBoundingClientRect()
  const edge = y - top < EDGE_PX ? 'start' : bottom - y <= EDGE_PX ? 'end' : null
  return edge !== null && block.dataset.resizeEdges?.includes(edge) ? edge : null
}

/** Equal for interactions that look the same, so that most pointer moves render nothing. */
function describe(interaction: GridInteraction | undefined): string {
  return JSON.stringify({ ...interaction, event: undefined })
}

function readSlot(
  { x, y }: PointerPoint,
  days: readonly string[],
  scroller: HTMLElement,
  columns: HTMLElement,
): GridSlot {
  const visible = scroller.getBoundingClientRect()
  const { left, top, width, height } = columns.getBoundingClientRect()
  const visibleY = Math.min(visible.bottom, Math.max(visible.top, y))
  const minute = Math.min(DAY_MINUTES, Math.max(0, ((visibleY - top) / height) * DAY_MINUTES))
  return { day: days[partAt(x, left, width, days.length)] ?? '', minute }
}
