import { extensionOfMimeType, fileExtensionOf, mimeTypeOf } from '#shared/files/file-kind'
import { toSafeFileName } from '#shared/files/safe-file-name'
import { fileNameOfUrl } from '#shared/files/url-file-name'
import { contentOf, type FileUrlRefresher, fetchWithUrlRefresh } from './use-file-content'

declare global {
  interface Window {
    readonly showSaveFilePicker?: (options: { suggestedName: string }) => Promise<FileSystemFileHandle>
  }
}

/** Progress stays below 1 until the file is written. */
const PROGRESS_CEILING = 0.99
/** The browser reads a blob after the click; its URL must outlive that. */
const BLOB_URL_LIFETIME_MS = 60_000

/** Null when the length is unknown. */
type OnProgress = (fraction: number | null) => void

interface DownloadOptions {
  readonly signal?: AbortSignal
  readonly promptForLocation?: boolean
  /** Asked once when the URL has expired. */
  readonly refreshUrl?: FileUrlRefresher
}

/** Streams a URL into a file that the user picks, or hands it to the browser as a download. */
export async function downloadUrlToFile(
  url: string,
  name: string,
  onProgress?: OnProgress,
  { signal = new AbortController().signal, promptForLocation = true, refreshUrl }: DownloadOptions = {},
): Promise<void> {
  const suggestedName = suggestedFileName(url, name)
  signal.throwIfAborted()
  const location = promptForLocation ? await window.showSaveFilePicker?.({ suggestedName }) : undefined
  signal.throwIfAborted()

  const response = await fetchWithUrlRefresh(url, signal, refreshUrl)
  if (!response.ok) throw new Error(`Download failed with status ${response.status}`)
  const content = countProgress(response, onProgress)
  if (location === undefined) {
    const blob = await new Response(content).blob()
    signal.throwIfAborted()
    saveBlob(blob, withExtension(suggestedName, extensionOfMimeType(response.headers.get('content-type') ?? '')))
  } else {
    await writeToFile(content, location, signal)
  }
  onProgress?.(1)
}

/** The name made safe for a file, with the extension of the file behind the URL. */
export function suggestedFileName(url: string, name: string): string {
  const nameInUrl = fileNameOfUrl(url)
  return withExtension(toSafeFileName(name || nameInUrl, 'download'), fileExtensionOf(nameInUrl))
}

/** "Report v1.2" gets the extension; "photo.jpeg" keeps its own. */
function withExtension(name: string, extension: string | undefined): string {
  const hasOne = mimeTypeOf(name) !== undefined || fileExtensionOf(name) === extension
  return extension && !hasOne ? `${name}.${extension}` : name
}

function countProgress(response: Response, onProgress: OnProgress | undefined): ReadableStream<Uint8Array> {
  const length = Number(response.headers.get('content-length'))
  const hasLength = Number.isFinite(length) && length > 0
  let received = 0
  const report = () => onProgress?.(hasLength ? Math.min(received / length, PROGRESS_CEILING) : null)
  report()
  const counter = new TransformStream<Uint8Array, Uint8Array>({
    transform(chunk, controller) {
      received += chunk.byteLength
      report()
      controller.enqueue(chunk)
    },
  })
  return contentOf(response).pipeThrough(counter)
}

async function writeToFile(content: ReadableStream, file: FileSystemFileHandle, signal?: AbortSignal): Promise<void> {
  try {
    await content.pipeTo(await file.createWritable(), { signal })
  } catch (error) {
    // The stream may have ended with the failure already.
    await content.cancel().catch(() => {})
    throw error
  }
}

export function saveBlob(blob: Blob, fileName: string): void {
  const link = document.createElement('a')
  link.href = URL.createObjectURL(blob)
  link.download = fileName
  link.click()
  setTimeout(() => URL.revokeObjectURL(link.href), BLOB_URL_LIFETIME_MS)
}
