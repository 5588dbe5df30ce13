import type { Editor } from '@tiptap/core'
import type { Command } from '@tiptap/pm/state'
import type { Glyph } from '#renderer/icons/glyph'

/** One thing that the user can do to the document. Toolbars and menus are lists of these. */
export interface EditorControl {
  readonly label: () => string
  readonly Icon: Glyph
  /** Bound for as long as the control is on screen. */
  readonly chord?: readonly string[]
  readonly destructive?: boolean
  /** Asked after every transaction, so it must be cheap. */
  canRun(editor: Editor): boolean
  run(editor: Editor): void
  /** Only toggles have it. */
  isActive?(editor: Editor): boolean
}

export function commandControl(label: () => string, Icon: Glyph, command: Command): EditorControl {
  return {
    label,
    Icon,
    canRun: ({ state }) => command(state),
    run: ({ state, view }) => void command(state, view.dispatch),
  }
}
