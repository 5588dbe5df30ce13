import { useLayoutEffect } from 'react'
import { useStore } from '#renderer/foundation/browser/use-store'
import { GRID_PANEL_ID } from '../cards/card-dismissal'
import { createEditorForm, formSchedule } from '../editor/editor-form'
import type { EventColoring } from '../event-look'
import type { CalendarEventSchedule } from '../model/calendar-event'
import { clientTargetId } from '../model/event-identity'
import { type ActiveDrag, type CalendarSession, useCalendarSession } from '../page/calendar-session'
import { dragToSchedule } from './grid-interaction'

const TODO_PREVIEW_MIN = 37

export function eventSelector(eventId: string): string {
  return `[data-event-id="${CSS.escape(eventId)}"]`
}

/** Makes the matching elements of the grid translucent, also those that appear later. */
export function useDimmed(selector: string | undefined): void {
  useLayoutEffect(() => {
    if (!selector) return
    const sheet = new CSSStyleSheet()
    sheet.replaceSync(`#${GRID_PANEL_ID} :is(${selector}) { opacity: 0.35 }`)
    document.adoptedStyleSheets.push(sheet)
    return () => {
      document.adoptedStyleSheets = document.adoptedStyleSheets.filter((other) => other !== sheet)
    }
  }, [selector])
}

/** Dims what is being dragged, and sets the page's cursor until the pointer is released. */
export function DragVisuals() {
  const drag = useStore(useCalendarSession().drag)
  const isSizing = drag?.interaction.phase === 'resizing' || drag?.interaction.phase === 'creating'
  const cursor = drag === null || drag.isDropped ? null : isSizing ? 'ns-resize' : 'grabbing'
  useDimmed(drag === null ? undefined : sourceSelector(drag))

  useLayoutEffect(() => {
    if (cursor === null) return
    const { style } = document.documentElement
    Object.assign(style, { cursor, userSelect: 'none' })
    return () => void Object.assign(style, { cursor: '', userSelect: '' })
  }, [cursor])
  return null
}

function sourceSelector({ interaction }: ActiveDrag): string | undefined {
  if (interaction.phase === 'creating') return undefined
  if (interaction.phase === 'movingTodo') return `[data-todo-id="${CSS.escape(interaction.todoId)}"]`
  return eventSelector(clientTargetId(interaction.event))
}

/** The ghost stays until the drop is shown, or the old place would flash. */
export async function endDragAfter({ drag }: CalendarSession, shown: Promise<unknown>): Promise<void> {
  const current = drag.get()
  const dropped = current && { ...current, isDropped: true }
  drag.set(dropped)
  await shown
  if (drag.get() === dropped) drag.set(null)
}

/** What is drawn over the grid: the ghost of a drag, or the entry in the editor. */
export interface GridPreview extends EventColoring {
  readonly schedule: CalendarEventSchedule
  readonly title: string
  readonly isDraft: boolean
  readonly isTodo: boolean
}

export function useGridPreview(): GridPreview | null {
  const session = useCalendarSession()
  const drag = useStore(session.drag)
  const form = useStore(session.cards.editor)?.form
  if (drag !== null) return dragPreview(drag)
  if (form === undefined) return null
  if (form.kind === 'todo') return { ...todoPreview(form.day, form.startMin, form.title), isDraft: true }
  const { title, color, calendarColor: colorHex } = form
  return { schedule: formSchedule(form), title, color, ...(colorHex && { colorHex }), isDraft: true, isTodo: false }
}

function dragPreview({ interaction, title = '' }: ActiveDrag): GridPreview {
  if (interaction.phase === 'movingTodo') return todoPreview(interaction.day, interaction.timeMin, title)
  if (interaction.phase === 'creating') {
    const form = createEditorForm(interaction.time)
    return { schedule: formSchedule(form), title, color: form.color, isDraft: false, isTodo: false }
  }
  const { event } = interaction
  return { ...event, schedule: dragToSchedule(interaction) ?? event.schedule, isDraft: false, isTodo: false }
}

function todoPreview(day: string, startMin: number, title: string): GridPreview {
  const form = createEditorForm({ day, startMin, endMin: Math.min(1440, startMin + TODO_PREVIEW_MIN) })
  return { schedule: formSchedule(form), title, color: 'gray', isDraft: false, isTodo: true }
}
