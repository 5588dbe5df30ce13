/**
 * Decodes an image outside the page and reports its size, or the step that failed. The given URL
 * is tried first unless `refreshFirst` is set, and a failed decode leads to one fresh URL that is
 * tried in its place. Rejected decodes and refreshes come back as a status, not as an exception.
 */
export interface ImageFrame {
  readonly src: string
  readonly width: number
  readonly height: number
}

export type ImageOutcome = { status: 'ready'; frame: ImageFrame } | { status: 'load-failed' | 'refresh-failed' }

interface ImageLoad {
  src: string
  /** Returns a fresh URL for the same file. It is called at most once. */
  refresh: (() => Promise<string>) | undefined
  refreshFirst: boolean
  signal: AbortSignal
  onFreshUrl(src: string): void
}

export async function loadImage({ src, refresh, refreshFirst, signal, onFreshUrl }: ImageLoad): Promise<ImageOutcome> {
  if (refresh === undefined) return decodeImage(src, signal)
  if (!refreshFirst) {
    const outcome = await decodeImage(src, signal)
    if (outcome.status === 'ready' || signal.aborted) return outcome
  }
  const freshUrl = await refresh().catch(() => '')
  // A rejected refresh has become an empty string above, so it ends here like an empty URL.
  if (freshUrl === '' || signal.aborted) return { status: 'refresh-failed' }
  onFreshUrl(freshUrl)
  return decodeImage(freshUrl, signal)
}

async function decodeImage(src: string, signal: AbortSignal): Promise<ImageOutcome> {
  const image = new Image()
  // Removing `src` makes the pending decode reject, so an abort ends as 'load-failed'.
  const cancel = () => image.removeAttribute('src')
  signal.addEventListener('abort', cancel)
  image.src = src
  try {
    await image.decode()
    const { naturalWidth: width, naturalHeight: height } = image
    return width > 0 && height > 0 ? { status: 'ready', frame: { src, width, height } } : { status: 'load-failed' }
  } catch {
    return { status: 'load-failed' }
  } finally {
    signal.removeEventListener('abort', cancel)
  }
}
