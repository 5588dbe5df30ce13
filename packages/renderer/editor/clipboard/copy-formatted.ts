import { copyWithToast } from '#renderer/foundation/browser/clipboard'

/** Copies markdown as formatted text. Programs that take no formatting get `text`. */
export async function copyFormatted(markdown: string, text: string): Promise<void> {
  // Without the editor's code the text alone is copied.
  const editor = await import('./memo-to-html').catch(() => null)
  await copyWithToast(text, undefined, editor?.memoToHtml(markdown))
}
