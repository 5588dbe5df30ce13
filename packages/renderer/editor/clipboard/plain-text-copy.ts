import { Extension } from '@tiptap/core'
import { Plugin } from '@tiptap/pm/state'
import { toPlainText } from '../memo-markdown/plain-text'

export const plainTextCopy = Extension.create({
  name: 'plainTextCopy',
  // Above the framework's own, which separates the items of a list by up to seven line breaks.
  priority: 200,
  addProseMirrorPlugins: () => [
    new Plugin({ props: { clipboardTextSerializer: ({ content }) => toPlainText(content.toJSON() ?? []) } }),
  ],
})
