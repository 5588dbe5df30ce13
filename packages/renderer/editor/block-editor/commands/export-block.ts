import type { Editor } from '@tiptap/core'
import { type EditorState, NodeSelection } from '@tiptap/pm/state'
import { downloadUrlToFile } from '#renderer/markdown/file-urls/download-url-to-file'
import { openWebLink } from '#renderer/markdown/open-web-link'
import { sanitizeImageUrl } from '#renderer/markdown/syntax/sanitize-url'
import { writeMemo } from '../../memo-markdown/write-memo'
import { wholeBlockAtSelection } from './block-commands'

async function writeNodeToClipboard(text: string, html: string): Promise<void> {
  try {
    await navigator.clipboard.write([new ClipboardItem({ 'text/html': html, 'text/plain': text })])
  } catch {
    await navigator.clipboard.writeText(text)
  }
}

/** Copies the block as HTML, and as markdown for places that take only text. */
export async function copySelectedBlock({ state, view }: Editor): Promise<void> {
  const block = wholeBlockAtSelection(state)
  if (block === undefined) return
  const { dom } = view.serializeForClipboard(state.doc.slice(block.pos, block.pos + block.node.nodeSize))
  await writeNodeToClipboard(writeMemo({ type: 'doc', content: [block.node.toJSON()] }), dom.innerHTML)
}

export function selectedImage({ selection }: EditorState) {
  const isImage = selection instanceof NodeSelection && selection.node.type.name === 'image'
  return isImage && selection.node.attrs.src ? selection.node.attrs : null
}

/** A download link to any other address would navigate the page there. */
export function canSaveThroughLink(url: URL, page: Pick<URL, 'protocol' | 'host'>): boolean {
  // Not `origin`: it is "null" for every address of a scheme that the parser does not know.
  return url.protocol === 'data:' || (url.protocol === page.protocol && url.host === page.host)
}

/** Saves the selected image as a file. One that cannot be fetched opens in the browser instead. */
export async function saveImage(editor: Editor): Promise<void> {
  const image = selectedImage(editor.state)
  if (image === null) return
  const url = sanitizeImageUrl(image.src) === null ? null : URL.parse(image.src, location.href)
  if (url === null) return console.error('Invalid or unsafe URL after sanitization')
  const name: string = image.alt || image.title || `image-${Date.now()}`
  if (canSaveThroughLink(url, location)) {
    return Object.assign(document.createElement('a'), { href: url.href, download: name }).click()
  }
  try {
    await downloadUrlToFile(url.href, name, undefined, { promptForLocation: false })
  } catch (error) {
    console.warn('Fetch download failed:', error)
    openWebLink(url.href)
  }
}
