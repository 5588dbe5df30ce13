/*
 * Gives an editor a markdown reader and writer. Before the editor is created, initial content of
 * the markdown type is swapped for the parsed document. Later, getMarkdown turns the current
 * document into JSON and passes it to writeMemo.
 */
import { Extension } from '@tiptap/core'
import type { Node } from '@tiptap/pm/model'
import type { MemoNode } from './memo-document'
import { readMemo } from './read-memo'
import { writeMemo } from './write-memo'

export interface MemoMarkdownManager {
  parse(markdown: string): MemoNode
  serialize(doc: MemoNode): string
}

declare module '@tiptap/core' {
  interface Editor {
    markdown?: MemoMarkdownManager
    getMarkdown(): string
  }
  interface EditorOptions {
    /** With "markdown", the initial content is read as memo markdown. */
    contentType?: 'markdown'
  }
}

const manager: MemoMarkdownManager = { parse: readMemo, serialize: writeMemo }

/** An unchanged block, item or cell keeps its JSON, by which the writer recognises it. */
const knownJson = new WeakMap<Node, MemoNode>()

/**
 * ProseMirror nodes are immutable, so a node object that is still in the document has the JSON it
 * had before. After an edit only the nodes on the path to the change are new.
 */
function toJson(node: Node): MemoNode {
  const known = knownJson.get(node)
  if (known !== undefined) return known
  const holdsBlocks = node.firstChild?.isBlock
  // copy() without arguments leaves the content out, and the children go through toJson to keep
  // their known objects.
  const json: MemoNode = holdsBlocks ? { ...node.copy().toJSON(), content: node.children.map(toJson) } : node.toJSON()
  knownJson.set(node, json)
  return json
}

export const MemoMarkdownExtension = Extension.create({
  name: 'markdown',

  addStorage: () => ({ manager }),

  onBeforeCreate({ editor }) {
    if (editor.markdown) {
      console.error('The editor already has a markdown property')
      return
    }
    editor.markdown = manager
    editor.getMarkdown = () => manager.serialize(toJson(editor.state.doc))

    const { contentType, content } = editor.options
    if (contentType !== 'markdown') return
    if (typeof content !== 'string')
      throw new Error('The content type is markdown, but the initial content is not a string')
    editor.options.content = manager.parse(content)
  },
})
