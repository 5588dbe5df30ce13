import { Extension } from '@tiptap/core'
import { Plugin } from '@tiptap/pm/state'

const EVENTS = ['copy', 'cut', 'paste'] as const

/**
 * Copies, cuts and replaces a picture, formula or divider also where it is all that the editor holds. The browser finds
 * no text there, and tells the page's body instead.
 */
export const loneBlock = Extension.create({
  name: 'loneBlock',
  addProseMirrorPlugins: () => [
    new Plugin({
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
