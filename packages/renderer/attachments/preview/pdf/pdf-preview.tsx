/*
 * Opens a PDF from its bytes and lists its pages in a column that follows the zoom. The opener
 * reads the first page at once, for the ratio that gives all sheets a height before they are
 * drawn. It also hands on its watch function, so opening and every later drawing share one stop
 * signal.
 */
import type { ClipboardEvent } from 'react'
import { loadPdfReader } from '#renderer/foundation/browser/load-pdf-reader'
import { abortable } from '#shared/async/abortable'
import { PreviewScroller } from '../preview-scroller'
import { PreviewCutNotice, PreviewErrorState, PreviewLoadingState } from '../preview-states'
import { useParsedFile } from '../use-parsed-file'
import { type OpenedPdf, PdfPage } from './pdf-page'

const MAX_PAGES = 2000
const STUCK_AFTER_MS = 45_000

async function openPdf(bytes: ArrayBuffer, signal: AbortSignal): Promise<OpenedPdf> {
  const reader = await loadPdfReader()
  // This is never reset: once one piece of work has taken too long, the signal stays aborted for
  // the whole document.
  const stuck = new AbortController()
  const end = AbortSignal.any([signal, stuck.signal])
  function watch<Result>(work: Promise<Result>): Promise<Result> {
    // Each piece of work has its own timer, cleared when it settles, so the limit applies to a
    // single step and not to the time the document is open.
    const timer = setTimeout(() => stuck.abort(), STUCK_AFTER_MS)
    return abortable(work, end).finally(() => clearTimeout(timer))
  }
  // The reader takes the buffer away.
  const pdf = await watch(reader.open({ data: bytes.slice(0) }, end))
  const { width, height } = (await watch(pdf.getPage(1))).getViewport({ scale: 1 })
  return { pdf, watch, aspectRatio: width / height }
}

/** Each few words are an element of their own, which a note would show as paragraphs. */
function copyPlainText(event: ClipboardEvent): void {
  // The browser uses this text only because its own copying is prevented below.
  event.clipboardData.setData('text/plain', getSelection()?.toString() ?? '')
  event.preventDefault()
}

export function PdfPreview({ url }: { url: string }) {
  const { status, data, refusal } = useParsedFile(url, openPdf)
  if (data === null) return status === 'loading' ? <PreviewLoadingState /> : <PreviewErrorState refusal={refusal} />
  // The reader counts pages from 1. A document of 2500 pages gives the numbers 1 to 2000 and the
  // notice after them.
  const numbers = Array.from({ length: Math.min(data.pdf.numPages, MAX_PAGES) }, (_, index) => index + 1)

  return (
    <PreviewScroller hasPages>
      {(zoom, scroller) => (
        <div className="flex flex-col gap-3 p-4" style={{ width: `${zoom * 100}%` }} onCopy={copyPlainText}>
          {numbers.map((number) => (
            <PdfPage key={number} {...data} number={number} scroller={scroller} />
          ))}
          {data.pdf.numPages > MAX_PAGES && <PreviewCutNotice />}
        </div>
      )}
    </PreviewScroller>
  )
}
