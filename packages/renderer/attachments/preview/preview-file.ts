import type { FileUrlRefresher } from '#renderer/markdown/file-urls/use-file-content'
import { extensionOfMimeType, fileKindOf, mimeTypeOf } from '#shared/files/file-kind'

export interface PreviewFile {
  readonly url: string
  readonly filename: string
  readonly mimeType: string
  readonly size?: number
  /** Returns a fresh URL of this file. Keep its identity: a new function loads the file again. */
  readonly refreshUrl?: FileUrlRefresher
}

export type PreviewKind = 'pdf' | 'html' | 'markdown' | 'text' | 'docx' | 'xlsx' | 'pptx' | 'unsupported'

export function detectPreviewKind(mimeType: string, filename: string): PreviewKind {
  const kind = fileKindOf(filename, mimeType)
  if (kind === 'pdf' || kind === 'html' || kind === 'markdown' || kind === 'text') return kind
  const extension = extensionOfMimeType(mimeTypeOf(filename) ?? mimeType)
  // A few bytes of an OpenDocument sheet can exhaust the reader's memory, and that ends the page too.
  if (kind === 'spreadsheet' && extension !== 'ods') return 'xlsx'
  return extension === 'docx' || extension === 'pptx' ? extension : 'unsupported'
}
