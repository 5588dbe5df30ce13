import { type MouseEvent, memo, useId, useLayoutEffect, useMemo, useRef } from 'react'
import { copyTextToClipboard } from '#renderer/foundation/browser/clipboard'
import { useStore } from '#renderer/foundation/browser/use-store'
import { mathTypesetterStore } from '#renderer/markdown/math/math-typesetter'
import { openWebLink } from '#renderer/markdown/open-web-link'
import { pictureRuleVersion } from '#renderer/markdown/pictures/picture-rule'
import { useLocale } from '#renderer/messages/locale'
import { joinClassNames } from '#renderer/ui/join-class-names'
import { resolvePlaceholderText } from '../memo-format'
import { toggleTask } from '../memo-markdown/toggle-task'
import { chooseClickedPicture } from '../picture-html'
import { renderStaticMemoHtml } from './render-static-memo-html'
import '#renderer/markdown/prose.css'
import '../memo-text.css'

const SHELL = 'note-editor-shell tiptap ProseMirror memo-text'

interface StaticMemoViewProps {
  id?: string
  markdown: string
  className?: string
  /** Lets the user tick tasks. It gets the changed text. */
  onChange?(markdown: string): void
}

/** A memo that is only shown. It looks like the editor but loads none of it. */
export const StaticMemoView = memo(function StaticMemoView({ id, markdown, className, onChange }: StaticMemoViewProps) {
  const { locale } = useLocale()
  const typesetter = useStore(mathTypesetterStore)
  const pictures = useStore(pictureRuleVersion)
  // biome-ignore lint/correctness/useExhaustiveDependencies: the HTML holds translated labels, formulas and pictures
  const content = useMemo(() => ({ __html: renderStaticMemoHtml(markdown) }), [markdown, locale, typesetter, pictures])
  const { text, tick } = useTaskBoxes(content, onChange && ((task) => onChange(toggleTask(markdown, task))))

  if (content.__html === '') {
    const placeholder = resolvePlaceholderText({
      editorIsEmpty: true,
      nodeType: 'paragraph',
      nodeHasContent: false,
      hasAnchor: true,
    })
    return (
      <div
        id={id}
        className={joinClassNames(SHELL, 'is-editor-empty', className)}
        data-selectable="true"
        data-placeholder={placeholder}
      />
    )
  }
  return (
    // biome-ignore lint/a11y: the clicks come from links and buttons, which the keyboard can activate
    <div
      ref={text}
      id={id}
      className={joinClassNames(SHELL, className)}
      data-selectable="true"
      onClick={(event) => handleClick(event, tick)}
      // biome-ignore lint/security/noDangerouslySetInnerHtml: sanitised by renderStaticMemoHtml
      dangerouslySetInnerHTML={content}
    />
  )
})

/** Opens the boxes of the tasks to the keyboard where they can be ticked. */
function useTaskBoxes(content: unknown, onTick?: (task: number) => void) {
  const id = useId()
  const text = useRef<HTMLDivElement>(null)
  const ticked = useRef<number>(undefined)
  const isOpen = onTick !== undefined

  // biome-ignore lint/correctness/useExhaustiveDependencies: new content has new boxes
  useLayoutEffect(() => {
    const boxes = text.current?.querySelectorAll<HTMLInputElement>('li[data-checked] > label > input') ?? []
    for (const [task, box] of boxes.entries()) {
      box.disabled = !isOpen
      const words = box.parentElement?.nextElementSibling?.firstElementChild
      // With a label of its own, a screen reader would read the words twice where it reads the whole memo.
      if (!words?.textContent) continue
      words.id = `${id}${task}`
      box.setAttribute('aria-labelledby', words.id)
      box.removeAttribute('aria-label')
    }
    if (ticked.current !== undefined) boxes[ticked.current]?.focus({ preventScroll: true })
    ticked.current = undefined
  }, [content, isOpen, id])

  const tick =
    onTick &&
    ((task: number) => {
      ticked.current = task
      onTick(task)
    })
  return { text, tick }
}

/** Prevents the default of the clicks that it handles, so that a host can tell them from a click that starts editing. */
function handleClick(event: MouseEvent, onToggleTask?: (position: number) => void): void {
  const { target } = event
  if (event.button !== 0 || event.defaultPrevented || !(target instanceof Element)) return
  if (chooseClickedPicture(target)) {
    event.preventDefault()
    return
  }
  // The code is read from its element: the sanitiser trims attribute values and drops those that hold "-->".
  const code = target.closest('[data-static-copy]')?.closest('.code-block-view')?.querySelector('code')
  const href = target.closest('a[href]')?.getAttribute('href')
  const task = onToggleTask && target.closest('[data-type="taskList"] > li > label')?.parentElement
  if (!code && href == null && !task) return
  event.preventDefault()
  if (code) void copyTextToClipboard(code.textContent)
  else if (href) openWebLink(href)
  else if (task) onToggleTask([...event.currentTarget.querySelectorAll('li[data-checked]')].indexOf(task))
}
