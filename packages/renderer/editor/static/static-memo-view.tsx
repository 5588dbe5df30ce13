import { type MouseEvent, memo, useMemo } from 'react'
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
      id={id}
      className={joinClassNames(SHELL, className)}
      data-selectable="true"
      onClick={(event) => handleClick(event, onChange && ((position) => onChange(toggleTask(markdown, position))))}
      // biome-ignore lint/security/noDangerouslySetInnerHtml: sanitised by renderStaticMemoHtml
      dangerouslySetInnerHTML={content}
    />
  )
})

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
