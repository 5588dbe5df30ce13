import { Extension, isNodeEmpty } from '@tiptap/core'
import { Plugin } from '@tiptap/pm/state'
import type { EditorView } from '@tiptap/pm/view'

const EVENTS = ['copy', 'cut', 'paste'] as const

/** What was cut before stays in the clipboard then. */
const hasNothing = ({ state }: EditorView) => isNodeEmpty(state.doc)

/**
 * Copies, cuts and replaces a picture, formula or divider also where it is all that the editor holds. The browser finds
 * no text there, and tells the page's body instead.
 */
export const loneBlock = Extension.create({
  name: 'loneBlock',
  addProseMirrorPlugins: () => [
    new Plugin({
      props: { handleDOMEvents: { copy: hasNothing, cut: hasNothing } },
      view({ dom }) {
        function passOn(event: ClipboardEvent): void {
          if (event.target !== document.body || document.activeElement !== dom) return
          event.stopPropagation()
          const { type, clipboardData } = event
          const own = new ClipboardEvent(type, { clipboardData, bubbles: true, cancelable: true })
          if (!dom.dispatchEvent(own)) event.preventDefault()
        }
        for (const event of EVENTS) document.addEventListener(event, passOn, true)
        return {
          destroy() {
            for (const event of EVENTS) document.removeEventListener(event, passOn, true)
          },
        }
      },
    }),
  ],
})
