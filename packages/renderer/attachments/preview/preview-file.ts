import type { FileUrlRefresher } from '#renderer/markdown/file-urls/use-file-content'
import { extensionOfMimeType, fileExtensionOf, fileKindOf, mimeTypeOf } from '#shared/files/file-kind'

export interface PreviewFile {
  readonly url: string
  readonly filename: string
  readonly mimeType: string
  readonly size?: number
  /** Returns a fresh URL of this file. Keep its identity: a new function loads the file again. */
  readonly refreshUrl?: FileUrlRefresher
}

export type PreviewKind = 'pdf' | 'html' | 'markdown' | 'text' | 'docx' | 'xlsx' | 'pptx' | 'unsupported'

const SOURCE_CODE_EXTENSIONS = new Set(
  'c cc conf cpp cs css go h ini java js jsonc jsonl jsx kt mjs php py rb rs sh sql srt swift text toml ts tsx vtt'.split(
    ' ',
  ),
)

export function detectPreviewKind(mimeType: string, filename: string): PreviewKind {
  if (SOURCE_CODE_EXTENSIONS.has(fileExtensionOf(filename))) return 'text'
  const kind = fileKindOf(filename, mimeType)
  if (kind === 'pdf' || kind === 'html' || kind === 'markdown' || kind === 'text') return kind
  const extension = extensionOfMimeType(mimeTypeOf(filename) ?? mimeType)
  // A few bytes of an OpenDocument sheet can exhaust the reader's memory, and that ends the page too.
  if (kind === 'spreadsheet' && extension !== 'ods') return 'xlsx'
  return extension === 'docx' || extension === 'pptx' ? extension : 'unsupported'
}
