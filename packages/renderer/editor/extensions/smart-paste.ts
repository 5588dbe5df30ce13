import { type Editor, Extension } from '@tiptap/core'
import { Fragment, type Node, Slice } from '@tiptap/pm/model'
import { Plugin, PluginKey } from '@tiptap/pm/state'
import { editorFileRefused } from '#renderer/messages/editor'
import { toastApi } from '#renderer/ui/toast-api'
import { normalizePastedHtml } from './pasted-html'
import { isInCell } from './table'

const MARKDOWN_BLOCK = /^ {0,3}(?:#{1,6} \S|[-*+] \S|\d{1,9}[.)] \S|> |```|~~~|\$\$|\|.*\|$)/m
const MARKDOWN_SPAN = /\*\*[^*\n]+\*\*|~~[^~\n]+~~|`[^`\n]+`|\[[^[\]\n]*\]\([^()\s]+\)/

export function looksLikeMarkdown(text: string): boolean {
  return MARKDOWN_BLOCK.test(text) || MARKDOWN_SPAN.test(text)
}

function refuseFiles(event: Event, data: DataTransfer | null): boolean {
  if (!data?.files.length) return false
  event.preventDefault()
  toastApi.info(editorFileRefused(), { id: 'memo-file-refused' })
  return true
}

/** What a block holds, in the form that fits into a line. Null for a block that only holds other blocks. */
function inlineContentOf({ type, attrs, content, isTextblock }: Node): Fragment | null {
  if (type.name === 'blockMath')
    return Fragment.from(type.schema.node('inlineMath', { latex: attrs.latex.replace(/\s*\n\s*/g, ' ') }))
  if (type.name === 'image' && attrs.src) return Fragment.from(type.schema.node('inlineImage', attrs))
  return isTextblock ? content : null
}

/** The text of the slice's blocks as the lines of one paragraph. */
function toLines(slice: Slice, { schema }: Editor): Slice {
  let lines = Fragment.empty
  slice.content.descendants((node) => {
    const content = inlineContentOf(node)
    if (content === null) return true
    lines = (lines.size > 0 ? lines.addToEnd(schema.node('hardBreak')) : lines).append(content)
    return false
  })
  return lines.size === 0 ? slice : new Slice(lines, 0, 0)
}

function pasteMarkdown(editor: Editor, data: DataTransfer): boolean {
  const text = data.getData('text/plain')
  const { selection, schema, tr } = editor.state
  if (!editor.markdown || data.getData('text/html') !== '' || !looksLikeMarkdown(text)) return false
  if (selection.$from.parent.type.spec.code) return false

  const { content } = schema.nodeFromJSON(editor.markdown.parse(text))
  // A paragraph at either end joins the text around the caret. Other blocks stay whole.
  const openness = (type?: string) => (type === 'paragraph' ? 1 : 0)
  const slice = new Slice(content, openness(content.firstChild?.type.name), openness(content.lastChild?.type.name))
  editor.view.dispatch(tr.replaceSelection(isInCell(editor) ? toLines(slice, editor) : slice).scrollIntoView())
  return true
}

export const smartPaste = Extension.create({
  name: 'smartPaste',
  // Below the image plugin, which takes image files first.
  priority: 50,

  addProseMirrorPlugins() {
    const { editor } = this
    const plugin = new Plugin({
      key: new PluginKey('smartPaste'),
      props: {
        transformPastedHTML: (html) => normalizePastedHtml(html.replace(/&nbsp;/gi, ' ')),
        handlePaste(view, event, slice) {
          const data = event.clipboardData
          if (data === null) return false
          if (refuseFiles(event, data) || pasteMarkdown(editor, data)) return true
          // Blocks that a cell cannot hold would split the table.
          if (!isInCell(editor) || !slice.content.firstChild?.isBlock) return false
          view.dispatch(view.state.tr.replaceSelection(toLines(slice, editor)).scrollIntoView())
          return true
        },
        handleDrop: (_, event) => refuseFiles(event, event.dataTransfer),
      },
    })
    return [plugin]
  },
})
