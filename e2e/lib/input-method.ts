import type { Page } from 'playwright-core'

/** The code that browsers give to every key that an input method takes. */
const COMPOSITION_KEY_CODE = 229

/** Types as with an input method, whose text stands in the field until its words are chosen. */
export async function openInputMethod(page: Page) {
  const session = await page.context().newCDPSession(page)
  return {
    async compose(text: string): Promise<void> {
      const end = text.length
      await session.send('Input.imeSetComposition', { text, selectionStart: end, selectionEnd: end })
    },
    /** A key for the input method, which the page is told of, too. */
    async press(key: string): Promise<void> {
      const event = { type: 'rawKeyDown', key, windowsVirtualKeyCode: COMPOSITION_KEY_CODE } as const
      await session.send('Input.dispatchKeyEvent', event)
    },
    async finish(text: string): Promise<void> {
      await session.send('Input.insertText', { text })
    },
  }
}
