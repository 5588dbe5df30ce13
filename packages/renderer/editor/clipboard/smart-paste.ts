import { type Editor, Extension } from '@tiptap/core'
import { closeHistory } from '@tiptap/pm/history'
import { Fragment, type Node, Slice } from '@tiptap/pm/model'
import { type EditorState, NodeSelection, Plugin, PluginKey, Selection } from '@tiptap/pm/state'
import { pastedFiles } from '#renderer/foundation/browser/clipboard'
import { editorFileRefused } from '#renderer/messages/editor'
import { toastApi } from '#renderer/ui/toast-api'
import { isInCell } from '../extensions/table'
import { isPlainTextIn, normalizePastedHtml } from './pasted-html'
import { readCertainMarkdown, toLiteralBlocks } from './pasted-text'

const tellOfFiles = () => toastApi.info(editorFileRefused(), { id: 'memo-file-refused' })

function refuseFiles(event: Event, files: ArrayLike<File> = []): boolean {
  if (files.length === 0) return false
  event.preventDefault()
  tellOfFiles()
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

/** As plain text, lists, lines, formulas and struck words are markdown, and so is what the AI or another program makes of it. */
function isWrittenAsMarkdown({ doc, selection }: EditorState): boolean {
  let isFound = false
  doc.slice(selection.from, selection.to).content.descendants(({ type, marks }) => {
    isFound ||= /(?:Item|Math|Rule)$/.test(type.name) || marks.some((mark) => mark.type.name === 'strike')
  })
  return isFound
}

function pasteMarkdown(editor: Editor, text: string): boolean {
  const { schema, tr } = editor.state
  const isNewVersion = isWrittenAsMarkdown(editor.state)
  const doc = readCertainMarkdown(text, isNewVersion)
  if (doc === null) return false

  const { content } = schema.nodeFromJSON(doc)
  // A paragraph at either end joins the text around the caret. Other blocks stay whole.
  const openness = (type?: string) => (type === 'paragraph' ? 1 : 0)
  const slice = isNewVersion
    ? Slice.maxOpen(content)
    : new Slice(content, openness(content.firstChild?.type.name), openness(content.lastChild?.type.name))
  editor.view.dispatch(tr.replaceSelection(isInCell(editor) ? toLines(slice, editor) : slice).scrollIntoView())
  return true
}

export const smartPaste = Extension.create({
  name: 'smartPaste',
  // Below the image plugin, which takes image files first.
  priority: 50,

  addProseMirrorPlugins() {
    const { editor } = this
    /** The user asked for the mere text, with the Shift key. */
    let isLiteral = false
    const plugin = new Plugin({
      key: new PluginKey('smartPaste'),
      props: {
        transformPastedHTML: (html) => normalizePastedHtml(html.replace(/&nbsp;/gi, ' ')),
        clipboardTextParser(text, $context, isPlain) {
          isLiteral = isPlain
          return new Slice(toLiteralBlocks(text, $context), 1, 1)
        },
        handlePaste(view, event, slice) {
          const isAsCopied = !isLiteral && !view.state.selection.$from.parent.type.spec.code
          isLiteral = false
          const data = event.clipboardData
          if (data === null) return false
          if (refuseFiles(event, pastedFiles(data))) return true
          const html = data.getData('text/html')
          // The pictures of a word processor are files, which stay behind.
          if (/<img\s[^>]*\bsrc="file:/i.test(html)) tellOfFiles()
          const text = data.getData('text/plain')
          const isPlainText = isAsCopied && isPlainTextIn(html, text)
          if (isAsCopied && (html === '' || isPlainText) && pasteMarkdown(editor, text)) return true
          if (isPlainText) return view.pasteText(text, event)
          // Blocks that a cell cannot hold would split the table.
          if (!isInCell(editor) || !slice.content.firstChild?.isBlock) return false
          view.dispatch(view.state.tr.replaceSelection(toLines(slice, editor)).scrollIntoView())
          return true
        },
        handleDOMEvents: {
          // What is written right before or after it is undone by itself.
          paste(view) {
            const { doc } = view.state
            view.dispatch(closeHistory(view.state.tr))
            queueMicrotask(() => {
              if (view.isDestroyed) return
              // At the end of a list or quote, the next words would replace a pasted picture or formula.
              if (view.state.selection instanceof NodeSelection && doc !== view.state.doc)
                editor.commands.createParagraphNear()
              const { selection, tr } = view.state
              // Words over which an address was pasted became a link, and would be replaced by the next ones.
              if (!(selection instanceof NodeSelection || selection.empty || doc === tr.doc))
                tr.setSelection(Selection.near(selection.$to, -1))
              view.dispatch(closeHistory(tr))
            })
          },
        },
        handleDrop: (_, event) => refuseFiles(event, event.dataTransfer?.files),
      },
    })
    return [plugin]
  },
})
