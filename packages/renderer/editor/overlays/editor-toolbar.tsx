import type { Placement, ReferenceType } from '@floating-ui/react-dom'
import type { Editor } from '@tiptap/core'
import {
  type ComponentProps,
  type KeyboardEvent,
  type MouseEvent,
  type ReactNode,
  useEffect,
  useId,
  useState,
} from 'react'
import { Button } from '#renderer/ui/button'
import { EditorPopupSurface } from './editor-popup-surface'

/** Whether the focus is in the editor's text or in a toolbar, which must stay up while it is used. */
export function useToolbarFocus(editor: Editor): boolean {
  const [focused, setFocused] = useState(() => editor.isFocused)
  useEffect(() => {
    const { dom } = editor.view
    const listening = new AbortController()
    const follow = (target: EventTarget | null) =>
      setFocused(
        (last) =>
          target === dom || (last && target instanceof Element && target.closest('[data-editor-toolbar]') !== null),
      )
    follow(document.activeElement)
    document.addEventListener('focusin', ({ target }) => follow(target), { signal: listening.signal })
    document.addEventListener('focusout', ({ relatedTarget }) => follow(relatedTarget), { signal: listening.signal })
    return () => listening.abort()
  }, [editor])
  return focused
}

interface EditorToolbarProps {
  editor: Editor
  /** Null hides the toolbar. */
  anchor: ReferenceType | null
  placement: Placement
  testId: string
  label: string
  children: ReactNode
}

/** Props for a row of buttons. The pointer leaves the focus in the text; Alt-F10 moves it to the row and Escape back. */
export function useToolbarNavigation(editor: Editor, open: boolean) {
  const id = useId()

  useEffect(() => {
    if (!open) return
    const { dom } = editor.view
    function enter(event: globalThis.KeyboardEvent): void {
      if (event.key !== 'F10' || !event.altKey) return
      event.preventDefault()
      document.getElementById(id)?.querySelector<HTMLElement>('button:enabled')?.focus()
    }
    dom.addEventListener('keydown', enter)
    return () => dom.removeEventListener('keydown', enter)
  }, [editor, id, open])

  function onKeyDown(event: KeyboardEvent<HTMLElement>): void {
    const buttons = [...event.currentTarget.querySelectorAll<HTMLElement>('button:enabled')]
    const index = event.target instanceof HTMLElement ? buttons.indexOf(event.target) : -1
    const Tab = index + (event.shiftKey ? -1 : 1)
    const next = { ArrowLeft: index - 1, ArrowRight: index + 1, Tab, Home: 0, End: -1, Escape: null }[event.key]
    if (index < 0 || next === undefined) return
    event.preventDefault()
    event.stopPropagation()
    if (next === null) editor.view.focus()
    else buttons.at(next % buttons.length)?.focus()
  }

  function onMouseDown(event: MouseEvent<HTMLElement>): void {
    const { target, currentTarget } = event
    const isOwn = target instanceof Element && currentTarget.contains(target)
    if (isOwn && !target.closest('[data-editor-allows-pointer-default]')) event.preventDefault()
  }

  return { id, role: 'toolbar', 'data-editor-toolbar': '', onKeyDown, onMouseDown }
}

/** A floating row of buttons. */
export function EditorToolbar({ editor, anchor, label, ...props }: EditorToolbarProps) {
  const navigation = useToolbarNavigation(editor, anchor !== null)
  return (
    <EditorPopupSurface
      anchor={anchor}
      aria-label={label}
      className="flex items-center gap-0.5 p-1"
      {...navigation}
      {...props}
    />
  )
}

export function ToolbarIconButton({
  testId,
  title,
  ...props
}: ComponentProps<'button'> & { testId: string; title: string }) {
  return (
    <Button
      variant="ghost"
      size="icon"
      data-testid={testId}
      title={title}
      className="disabled:pointer-events-auto disabled:cursor-not-allowed aria-pressed:bg-accent aria-pressed:text-foreground [&_svg]:size-4!"
      {...props}
    />
  )
}

export function ToolbarSeparator() {
  return <span aria-hidden="true" className="mx-1 h-4 w-px bg-border" />
}
