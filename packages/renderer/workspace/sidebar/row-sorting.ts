import {
  type DndContextProps,
  KeyboardSensor,
  PointerSensor,
  type UniqueIdentifier,
  useSensor,
  useSensors,
} from '@dnd-kit/core'
import { sortableKeyboardCoordinates, type useSortable } from '@dnd-kit/sortable'
import type { CSSProperties } from 'react'
import * as m from '#renderer/messages/library'

const POINTER = { activationConstraint: { distance: 8 } }

// Enter is left to the row, which it opens.
const KEYBOARD = {
  coordinateGetter: sortableKeyboardCoordinates,
  keyboardCodes: { start: ['Space'], cancel: ['Escape'], end: ['Space', 'Enter', 'Tab'] },
  scrollBehavior: 'auto' as const,
}

// The default zone is a fifth of the list's height, in which rows would slide away under the pointer.
const AUTO_SCROLL = { threshold: { x: 0, y: 0.06 } }

const VERTICAL_ONLY: DndContextProps['modifiers'] = [({ transform }) => ({ ...transform, x: 0 })]

/** What every drag context of sortable rows shares: its sensors, and what a screen reader hears. */
export function useRowSorting(nameOf: (id: UniqueIdentifier) => string): DndContextProps {
  return {
    sensors: useSensors(useSensor(PointerSensor, POINTER), useSensor(KeyboardSensor, KEYBOARD)),
    modifiers: VERTICAL_ONLY,
    autoScroll: AUTO_SCROLL,
    accessibility: {
      screenReaderInstructions: { draggable: m.librarySortHint() },
      announcements: {
        onDragStart: ({ active }) => m.librarySortStarted({ name: nameOf(active.id) }),
        onDragOver: ({ active, over }) =>
          over === null || over.id === active.id ? undefined : m.librarySortOver({ name: nameOf(over.id) }),
        onDragEnd: m.librarySortEnded,
        onDragCancel: m.librarySortCancelled,
      },
    },
  }
}

/** The dragged row follows the pointer directly; the others glide out of its way. */
export function sortableStyle({ transform, transition, isDragging }: ReturnType<typeof useSortable>): CSSProperties {
  return {
    transform: transform === null ? undefined : `translateY(${Math.round(transform.y)}px)`,
    transition: isDragging ? 'none' : transition,
  }
}

export const ROW_TRANSITION = { duration: 180, easing: 'ease-out' }
