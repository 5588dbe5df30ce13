import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { loadPdfReader } from '#renderer/foundation/browser/load-pdf-reader'
import { addRendererBreadcrumb } from '#renderer/foundation/telemetry/renderer-reporter'
import type { FileUrlRefresher } from '#renderer/markdown/file-urls/use-file-content'
import { abortable } from '#shared/async/abortable'
import { createThumbnailLoader, thumbnailKeyOf } from './thumbnail-loader'

const PDF_PREVIEW_MAX_CONCURRENT = 2
const PDF_THUMBNAIL_TARGET_WIDTH = 320
const JPEG_QUALITY = 0.82
/** A small file can describe a page that never ends, and covers start by themselves. */
const RENDER_TIMEOUT_MS = 30_000

const thumbnails = createThumbnailLoader({ maxConcurrent: PDF_PREVIEW_MAX_CONCURRENT, render: renderFirstPage })

async function renderFirstPage(url: string, signal: AbortSignal): Promise<string> {
  const reader = await loadPdfReader()
  const finished = new AbortController()
  const end = AbortSignal.any([signal, finished.signal, AbortSignal.timeout(RENDER_TIMEOUT_MS)])
  try {
    const pdf = await reader.open({ url, disableAutoFetch: true, disableStream: true }, end)
    const page = await abortable(pdf.getPage(1), end)
    const viewport = page.getViewport({ scale: PDF_THUMBNAIL_TARGET_WIDTH / page.getViewport({ scale: 1 }).width })
    // A cover shows the top of the page, however long that is.
    const height = Math.min(Math.ceil(viewport.height), 2 * PDF_THUMBNAIL_TARGET_WIDTH)
    const canvas = Object.assign(document.createElement('canvas'), { width: PDF_THUMBNAIL_TARGET_WIDTH, height })
    await abortable(page.render({ canvas, viewport }).promise, end)
    return canvas.toDataURL('image/jpeg', JPEG_QUALITY)
  } finally {
    finished.abort()
  }
}

/** The first page as a data URL, once the element of `ref` has come near the viewport. It stays undefined on failure. */
export function usePdfFirstPageThumbnail(url: string | null, refreshUrl: FileUrlRefresher | undefined) {
  const ref = useRef<HTMLSpanElement>(null)
  const key = url === null ? null : thumbnailKeyOf(url)
  const [loaded, setLoaded] = useState<{ key: string; dataUrl: string } | null>(null)
  const loadLatestUrl = useEffectEvent((signal: AbortSignal) =>
    thumbnails.load(url ?? '', signal).catch(async (error: unknown) => {
      const hasExpired = error instanceof Error && 'status' in error && error.status === 403
      if (!hasExpired || refreshUrl === undefined) throw error
      return thumbnails.load(await refreshUrl(signal, true), signal)
    }),
  )

  useEffect(() => {
    if (key === null || ref.current === null) return
    const controller = new AbortController()
    const observer = new IntersectionObserver(
      (entries) => {
        if (!entries.some(({ isIntersecting }) => isIntersecting)) return
        observer.disconnect()
        loadLatestUrl(controller.signal).then(
          (dataUrl) => setLoaded({ key, dataUrl }),
          (error: unknown) => {
            const errorName = error instanceof Error ? error.name : 'unknown'
            if (!controller.signal.aborted)
              addRendererBreadcrumb('media', 'pdf first-page preview failed', { errorName })
          },
        )
      },
      { rootMargin: '200px' },
    )
    observer.observe(ref.current)
    return () => {
      observer.disconnect()
      controller.abort()
    }
  }, [key])

  return { ref, dataUrl: loaded?.key === key ? loaded.dataUrl : thumbnails.readCached(key ?? '') }
}
