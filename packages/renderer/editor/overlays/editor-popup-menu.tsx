import type { ReferenceType } from '@floating-ui/react-dom'
import type { Editor } from '@tiptap/core'
import { type ReactNode, useLayoutEffect, useMemo, useState } from 'react'
import { keepFocus } from '#renderer/foundation/browser/keep-focus'
import { MENU_HEADING, MENU_ROW } from '#renderer/ui/popup-look'
import { EditorPopupSurface } from './editor-popup-surface'

const ACTIVE_OPTION_ID = 'editor-popup-active-option'

interface EditorPopupMenuProps {
  editor: Editor
  anchorEl: Element | null
  open: boolean
  selectedIndex: number
  testId: string
  widthClassName: string
  'aria-label': string
  children: ReactNode
}

/** A list under the typed trigger text. The focus stays in the editor. */
export function EditorPopupMenu({
  editor,
  anchorEl,
  open,
  selectedIndex,
  widthClassName,
  children,
  ...props
}: EditorPopupMenuProps) {
  const [list, setList] = useState<HTMLElement | null>(null)
  const anchor = useMemo(
    () => (open && anchorEl !== null ? createTriggerAnchor(editor, anchorEl) : null),
    [editor, open, anchorEl],
  )

  useLayoutEffect(() => {
    if (anchor === null || list === null) return
    scrollMenuItemIntoView(list, selectedIndex)
    const { dom } = editor.view
    dom.setAttribute('aria-activedescendant', ACTIVE_OPTION_ID)
    return () => dom.removeAttribute('aria-activedescendant')
  }, [editor, anchor, list, selectedIndex])

  return (
    <EditorPopupSurface anchor={anchor} role="listbox" className={widthClassName} onMouseDown={keepFocus} {...props}>
      <div
        ref={setList}
        tabIndex={-1}
        className="relative max-h-(--popup-max-height,288px) overflow-y-auto overscroll-contain p-1"
      >
        {children}
      </div>
    </EditorPopupSurface>
  )
}

/** The editor draws the trigger text anew after a composition, so its element is looked up when it is measured. */
function createTriggerAnchor({ view }: Editor, drawn: Element): ReferenceType {
  return {
    contextElement: view.dom,
    getBoundingClientRect: () => (view.dom.querySelector('[data-decoration-id]') ?? drawn).getBoundingClientRect(),
  }
}

function scrollMenuItemIntoView(list: HTMLElement, index: number): void {
  const item = list.querySelector<HTMLElement>(`[data-index="${index}"]`)
  if (item === null) return
  // The first item of a group comes with its heading.
  const top = item.previousElementSibling?.matches('[data-index]')
    ? item.offsetTop
    : (item.parentElement ?? item).offsetTop
  const bottom = item.offsetTop + item.offsetHeight
  if (top < list.scrollTop) list.scrollTop = top - 4
  else if (bottom > list.scrollTop + list.clientHeight) list.scrollTop = bottom - list.clientHeight + 4
}

export function EditorPopupGroup({ title, children }: { title: string; children: ReactNode }) {
  return (
    // biome-ignore lint/a11y/useSemanticElements: a group of options is not a field set
    <div role="group" aria-label={title}>
      <div aria-hidden="true" className={MENU_HEADING}>
        {title}
      </div>
      {children}
    </div>
  )
}

interface EditorPopupOptionProps {
  testId: string
  index: number
  selectedIndex: number
  onPick(index: number): void
  children: ReactNode
}

export function EditorPopupOption({ testId, index, selectedIndex, onPick, children }: EditorPopupOptionProps) {
  const selected = index === selectedIndex
  return (
    <button
      type="button"
      role="option"
      id={selected ? ACTIVE_OPTION_ID : undefined}
      tabIndex={-1}
      aria-selected={selected}
      data-testid={testId}
      data-index={index}
      data-selected={selected || undefined}
      className={`${MENU_ROW} h-7.5 w-full text-start ${selected ? 'bg-accent' : 'hover:bg-accent/50'}`}
      onClick={() => onPick(index)}
    >
      {children}
    </button>
  )
}
