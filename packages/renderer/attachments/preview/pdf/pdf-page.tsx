/*
 * Draws one page of an opened PDF as a canvas with a selectable text layer over it. One observer
 * tells whether the page is near the visible part of the scroller; while it is, a second one
 * watches the size of the sheet and starts each drawing, the first included, since it reports once
 * as soon as it begins to observe. A new drawing aborts the one before it. A finished drawing
 * returns the real aspect ratio of the page, which replaces the assumed one.
 */
import type { PDFDocumentProxy } from 'pdfjs-dist'
import { useEffect, useRef, useState } from 'react'
import { loadPdfReader } from '#renderer/foundation/browser/load-pdf-reader'
import { previewPage } from '#renderer/messages/file-preview'
import { Spinner } from '#renderer/ui/spinner'
import { PreviewErrorState } from '../preview-states'
import './pdf-text-layer.css'

const MAX_CANVAS_PIXELS = 16_000_000
const REDRAW_DELAY_MS = 150

export interface OpenedPdf {
  pdf: PDFDocumentProxy
  /** Closes the document when the work takes too long: a small file can describe a page that never ends. */
  watch<Result>(work: Promise<Result>): Promise<Result>
  /** Of the first page. It is assumed for the others until they have been read. */
  aspectRatio: number
}

interface PdfPageProps extends OpenedPdf {
  number: number
  scroller: HTMLElement
}

/** A page holds its picture and its text only while it is near the viewport. */
export function PdfPage({ pdf, watch, number, scroller, aspectRatio: assumedRatio }: PdfPageProps) {
  const sheet = useRef<HTMLDivElement>(null)
  const [aspectRatio, setAspectRatio] = useState(assumedRatio)
  const [isNear, setNear] = useState(false)
  const [hasFailed, setFailed] = useState(false)

  useEffect(() => {
    if (sheet.current === null) return
    // Entries can queue up, and the last one holds the newest state. The margin adds the
    // scroller's own height above and below, so a page is drawn before it scrolls into sight.
    const observer = new IntersectionObserver((entries) => setNear(entries.at(-1)?.isIntersecting ?? false), {
      root: scroller,
      rootMargin: '100% 0px',
    })
    observer.observe(sheet.current)
    return () => observer.disconnect()
  }, [scroller])

  useEffect(() => {
    const element = sheet.current
    if (!isNear || element === null) return
    let drawing = new AbortController()
    let timer: ReturnType<typeof setTimeout> | undefined
    const observer = new ResizeObserver(() => {
      drawing.abort()
      drawing = new AbortController()
      // The signal is kept for this drawing because the variable is replaced at the next resize. A
      // rejection that follows an abort is thereby told from a real failure, which replaces the
      // sheet with the error state.
      const { signal } = drawing
      const draw = () =>
        void watch(drawPage(pdf, number, element, signal)).then(setAspectRatio, () => signal.aborted || setFailed(true))
      // While the column is being resized, the old picture stretches.
      clearTimeout(timer)
      timer = setTimeout(draw, element.hasChildNodes() ? REDRAW_DELAY_MS : 0)
    })
    observer.observe(element)
    return () => {
      observer.disconnect()
      clearTimeout(timer)
      drawing.abort()
      // Emptying the sheet lets go of the canvas and brings the spinner back, as that shows only
      // beside an empty sheet.
      element.replaceChildren()
    }
  }, [isNear, pdf, watch, number])

  return (
    <section
      aria-label={previewPage({ number, count: pdf.numPages })}
      style={{ aspectRatio }}
      className="relative bg-card shadow-card"
    >
      {hasFailed ? (
        <PreviewErrorState />
      ) : (
        <>
          <div ref={sheet} data-selectable="true" className="peer absolute inset-0 bg-white" />
          {/* Most pages are there before it shows. */}
          <div className="absolute inset-0 hidden place-items-center text-black/50 transition-opacity delay-300 peer-empty:grid starting:opacity-0">
            <Spinner />
          </div>
        </>
      )}
    </section>
  )
}

/** Fills the element with the page, and returns the page's aspect ratio. */
async function drawPage(
  pdf: PDFDocumentProxy,
  number: number,
  element: HTMLElement,
  signal: AbortSignal,
): Promise<number> {
  const [{ TextLayer }, page] = await Promise.all([loadPdfReader(), pdf.getPage(number)])
  signal.throwIfAborted()
  // A page 600 wide in a column of 900 pixels gets the scale 1.5. The lower bound of 1 keeps the
  // scale above zero while the element has no width.
  const viewport = page.getViewport({ scale: Math.max(1, element.clientWidth) / page.getViewport({ scale: 1 }).width })
  // A viewport of 2000 by 4000 has 8 million pixels, so the density is at most the root of 2,
  // about 1.41, even on a screen with a ratio of 2. The canvas is then stretched to the sheet by
  // its class.
  const density = Math.min(devicePixelRatio, Math.sqrt(MAX_CANVAS_PIXELS / (viewport.width * viewport.height)))
  const canvas = Object.assign(document.createElement('canvas'), {
    width: Math.ceil(viewport.width * density),
    height: Math.ceil(viewport.height * density),
    className: 'size-full',
  })
  const text = Object.assign(document.createElement('div'), { className: 'pdf-text-layer' })
  text.style.setProperty('--total-scale-factor', String(viewport.scale * viewport.userUnit))

  const picture = page.render({ canvas, viewport, transform: [density, 0, 0, density, 0, 0] })
  const textLayer = new TextLayer({ textContentSource: page.streamTextContent(), container: text, viewport })
  // This is registered before the wait, so an abort in the middle stops both parts. It also stays
  // after the drawing is done, so a later resize or leaving the viewport cleans up the page.
  signal.addEventListener('abort', () => {
    picture.cancel()
    textLayer.cancel()
    page.cleanup()
  })
  await Promise.all([picture.promise, textLayer.render()])
  signal.throwIfAborted()
  // Both go in together and only when complete, so the former picture stays visible until then.
  element.replaceChildren(canvas, text)
  return viewport.width / viewport.height
}
