import type { ReactNode } from 'react'
import { MaterialSymbolIconCalendarMonth } from '#renderer/icons/audio-icons'

/** The line below a title that says when the note, or the recording that becomes one, began. */
export function NoteDate({ children }: { children: ReactNode }) {
  return (
    <p className="mt-2 mb-3 flex items-center gap-1 text-xs leading-5 text-subtle-foreground tabular-nums">
      <MaterialSymbolIconCalendarMonth className="size-3.5" />
      {children}
    </p>
  )
}
