import type { Page } from 'playwright-core'
import type { AppLocale } from '#shared/identity/app-locale'

/** Where a text may end early, because all of it is elsewhere. */
const CUT_BY_DESIGN = [
  // The whole text is in its tip.
  '[data-tip]',
  '[title]',
  // A press on a note, an event or a todo shows all of it.
  '[data-content-window-id]',
  '[data-event-id]',
  '[data-todo-id]',
]

/** Lists the texts that are wider than the box that shows them, in each language. The page needs a fake core. */
export function clippedTextsIn(page: Page, locales: readonly AppLocale[]): Promise<string[]> {
  return page.evaluate(
    async ({ exceptions, locales }) => {
      const clipped = new Set<string>()
      for (const locale of locales) {
        window.fakeCore.push('locale.onChanged', { locale, displayName: '', launchDisplayName: '' })
        await new Promise((resolve) => setTimeout(resolve))
        const walker = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT)
        while (walker.nextNode()) {
          const box = walker.currentNode.parentElement
          // A text for screen readers alone has a box of one pixel.
          if (box === null || box.clientWidth <= 1 || box.scrollWidth <= box.clientWidth) continue
          const hidesOverflow = ['hidden', 'clip'].includes(getComputedStyle(box).overflowX)
          if (hidesOverflow && !box.closest(exceptions)) clipped.add(`${locale}: ${box.textContent}`)
        }
      }
      return [...clipped]
    },
    { exceptions: CUT_BY_DESIGN.join(), locales },
  )
}
