import type { ClipboardEvent } from 'react'
import { uiCopied, uiCopyFailed, uiNothingToCopy } from '#renderer/messages/ui'
import { toastApi } from '#renderer/ui/toast-api'

/** `html` is for programs that take formatting. Returns whether the text reached the clipboard; never throws. */
export async function copyTextToClipboard(text: string, html?: string): Promise<boolean> {
  if (text === '') return false
  try {
    if (html === undefined) await navigator.clipboard.writeText(text)
    else await navigator.clipboard.write([new ClipboardItem({ 'text/html': html, 'text/plain': text })])
    return true
  } catch {
    // Not there, or refused because the page is not in front: the page's own copy command may still be allowed.
    return copySelectedText(text)
  }
}

function copySelectedText(text: string): boolean {
  const focused = document.activeElement
  const field = document.createElement('textarea')
  field.value = text
  field.readOnly = true
  field.style.cssText = 'position:fixed;top:0;left:0;opacity:0;pointer-events:none'
  document.body.append(field)
  try {
    field.focus()
    field.select()
    return document.execCommand('copy')
  } catch {
    return false
  } finally {
    field.remove()
    if (focused instanceof HTMLElement) focused.focus()
  }
}

/** Copies and shows the outcome in a toast. */
export async function copyWithToast(
  text: string | null | undefined,
  successText = uiCopied(),
  html?: string,
): Promise<boolean> {
  if (!text) {
    toastApi.error(uiNothingToCopy())
    return false
  }
  const copied = await copyTextToClipboard(text, html)
  if (copied) toastApi.success(successText)
  else toastApi.error(uiCopyFailed())
  return copied
}

/**
 * The files of a paste. Spreadsheets and word processors put a picture of the copied text beside the text; then there are
 * none, and the text is pasted.
 */
export function pastedFiles(data: DataTransfer): File[] {
  // The HTML of a long table takes a while to read.
  if (data.files.length === 0) return []
  const html = data.getData('text/html')
  const hasWords = html !== '' && /\S/.test(new DOMParser().parseFromString(html, 'text/html').body.textContent)
  return hasWords || data.types.includes('text/rtf') ? [] : [...data.files]
}

/**
 * Pastes lines into a field that holds only one. If it took their breaks out of its text afterwards, the caret would jump to
 * the end, and undoing would mix the old text with the new one.
 */
export function pasteInOneLine(event: ClipboardEvent, separator = ' '): void {
  const text = event.clipboardData.getData('text')
  if (!/[\r\n]/.test(text)) return
  event.preventDefault()
  document.execCommand('insertText', false, text.trim().replace(/\s*[\r\n]\s*/g, separator))
}

const IMAGE_EXTENSIONS: Readonly<Record<string, string>> = {
  'image/png': 'png',
  'image/jpeg': 'jpg',
  'image/gif': 'gif',
  'image/webp': 'webp',
  'image/avif': 'avif',
  'image/bmp': 'bmp',
  'image/tiff': 'tiff',
  'image/heic': 'heic',
  'image/heif': 'heif',
  'image/svg+xml': 'svg',
}

/** The first image in the clipboard, as a file; null when there is none. Rejects when the clipboard cannot be read. */
export async function readClipboardImageFile(): Promise<File | null> {
  for (const item of await navigator.clipboard.read()) {
    const type = item.types.find((candidate) => candidate in IMAGE_EXTENSIONS)
    if (type !== undefined) {
      return new File([await item.getType(type)], `screenshot.${IMAGE_EXTENSIONS[type]}`, { type })
    }
  }
  return null
}
