import { openWebLink } from '#renderer/markdown/open-web-link'
import type { PreviewFile } from './preview-file'

/** The browser cannot renew an expired URL, so it gets a fresh one where possible. */
export async function openFileOutside({ url, refreshUrl }: PreviewFile): Promise<void> {
  openWebLink((await refreshUrl?.(new AbortController().signal, true).catch(() => url)) ?? url)
}
