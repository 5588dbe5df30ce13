/*
 * Turns an editor control into something to press, either a toolbar button or a menu item. Both
 * take their availability and active state from one hook, which also listens for the control's
 * keyboard chord while the control is available. That listener lives only as long as the button or
 * item is mounted. The menu panel at the end carries the markers and class that editor menus
 * share.
 */
import type { Editor } from '@tiptap/core'
import { keydownHandler } from '@tiptap/pm/keymap'
import { useEffect } from 'react'
import { formatChord } from '#renderer/foundation/browser/keyboard-chords'
import { useIsMobile } from '#renderer/foundation/browser/use-is-mobile'
import { DropdownMenuContent, type DropdownMenuContentProps, DropdownMenuItem } from '#renderer/ui/dropdown-menu'
import { joinClassNames } from '#renderer/ui/join-class-names'
import { Kbd } from '#renderer/ui/kbd'
import { Tooltip, TooltipContent, TooltipTrigger } from '#renderer/ui/tooltip'
import { CheckGlyph } from '../../editor-glyphs'
import { isInsideEditorOverlay } from '../../editor-overlay'
import { ToolbarIconButton } from '../../overlays/editor-toolbar'
import { useEditorValue } from '../../use-editor-value'
import type { EditorControl } from '../commands/editor-control'

/** Below this width the bottom toolbar replaces the floating one. */
export const NARROW_TOOLBAR_BREAKPOINT_PX = 480

const TOOLTIP_DELAY_MS = 200

interface ControlProps {
  editor: Editor
  control: EditorControl
}

/** The chord works in the editor's overlays, and in its text unless the window is narrow. */
function useControlChord({ editor, control }: ControlProps, enabled: boolean): void {
  const isNarrow = useIsMobile()
  useEffect(() => {
    if (!enabled || control.chord === undefined) return
    const { view } = editor
    const handle = keydownHandler({
      // The keys are joined into the form that the keymap expects, so ["Mod", "b"] becomes
      // "Mod-b". Returning true reports the key as handled, whatever `run` did.
      [control.chord.join('-')]: () => {
        control.run(editor)
        return true
      },
    })
    function onKeyDown(event: KeyboardEvent): void {
      // A key typed in the text has the editable root as its target. Any other target has to lie
      // in one of the editor's overlays, so chords typed elsewhere on the page are left alone.
      const isOurs = event.target === view.dom ? !isNarrow : isInsideEditorOverlay(event.target)
      // The same control can be mounted twice, say in a toolbar and a menu, each with its own
      // listener. The first to handle the key prevents its default, and the test keeps the second
      // from running the command again. `handle` must come last, because calling it runs the
      // control.
      if (isOurs && !event.defaultPrevented && handle(view, event)) event.preventDefault()
    }
    // In the capture phase on the document this comes before the key handlers on the editor's own
    // element.
    document.addEventListener('keydown', onKeyDown, true)
    return () => document.removeEventListener('keydown', onKeyDown, true)
  }, [editor, control, enabled, isNarrow])
}

const ARROWS: Readonly<Record<string, string>> = { ArrowUp: '↑', ArrowDown: '↓' }

function ChordBadge({ chord, className }: Pick<EditorControl, 'chord'> & { className?: string }) {
  if (chord === undefined) return null
  // ["Mod", "ArrowUp", "k"] becomes "mod", "↑", "K". The arrows are looked up first, or they would
  // be spelled out in lower case.
  const caps = chord.map((key) => ARROWS[key] ?? (key.length === 1 ? key.toUpperCase() : key.toLowerCase()))
  return <Kbd className={className}>{formatChord(caps)}</Kbd>
}

function useControl({ editor, control }: ControlProps) {
  // The test for a destroyed editor comes first, so that `canRun` is not asked about one. An
  // editor that is not editable makes each control unavailable.
  const available = useEditorValue(editor, () => !editor.isDestroyed && editor.isEditable && control.canRun(editor))
  // Undefined for a control without an active state, which is not the same as false for one that
  // is merely off.
  const active = useEditorValue(editor, () => control.isActive?.(editor))
  useControlChord({ editor, control }, available)
  return { available, active }
}

interface ControlButtonProps extends ControlProps {
  /**
   * Without it, a control that cannot run keeps its place as a disabled button.
   */
  hideWhenUnavailable?: boolean
  testId?: string
}

export function ControlButton({ editor, control, hideWhenUnavailable, testId = 'block-control' }: ControlButtonProps) {
  const { available, active } = useControl({ editor, control })
  if (hideWhenUnavailable && !available) return null
  return (
    <Tooltip delay={TOOLTIP_DELAY_MS}>
      <TooltipTrigger asChild>
        <ToolbarIconButton
          testId={testId}
          title=""
          aria-label={control.label()}
          tabIndex={-1}
          disabled={!available}
          aria-pressed={active}
          onClick={({ detail }) => {
            // A key press has no click count, and leaves the focus in the toolbar.
            if (detail > 0) editor.view.focus()
            // Runs after the focus has moved, so a control that puts the focus somewhere else has
            // the last word.
            control.run(editor)
          }}
        >
          <control.Icon />
        </ToolbarIconButton>
      </TooltipTrigger>
      <TooltipContent sideOffset={10}>
        {control.label()}
        <ChordBadge chord={control.chord} />
      </TooltipContent>
    </Tooltip>
  )
}

/**
 * Does not touch the focus, unlike the button: the menu around it moves the focus when it closes.
 */
export function ControlMenuItem({ editor, control }: ControlProps) {
  const { available, active } = useControl({ editor, control })
  const isNarrow = useIsMobile()
  return (
    <DropdownMenuItem
      disabled={!available}
      variant={control.destructive ? 'destructive' : 'default'}
      data-active-state={active ? 'on' : 'off'}
      onClick={() => control.run(editor)}
    >
      <control.Icon className="size-4" />
      {control.label()}
      {!isNarrow && <ChordBadge chord={control.chord} className="ms-auto" />}
      {active && <CheckGlyph className="ms-auto" />}
    </DropdownMenuItem>
  )
}

/** A menu panel in which the focus still counts as being in the editor. */
export function BlockEditorMenuContent({ className, ...props }: DropdownMenuContentProps) {
  // The remaining props are spread last, so a caller can override the defaults above them.
  // `className` is taken out beforehand and joined, because the spread would otherwise replace the
  // shared classes.
  return (
    <DropdownMenuContent
      data-editor-overlay=""
      data-editor-toolbar=""
      finalFocus={false}
      className={joinClassNames('block-editor-overlay min-w-44', className)}
      {...props}
    />
  )
}
