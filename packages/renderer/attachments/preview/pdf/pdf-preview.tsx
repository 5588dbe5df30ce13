import { useState } from 'react'
import { loadPdfReader } from '#renderer/foundation/browser/load-pdf-reader'
import { ControlIconPlus } from '#renderer/icons/control-icons'
import * as m from '#renderer/messages/file-preview'
import { Button } from '#renderer/ui/button'
import { abortable } from '#shared/async/abortable'
import { MinusGlyph } from '../../attachment-glyphs'
import { PreviewCutNotice, PreviewErrorState, PreviewLoadingState } from '../preview-states'
import { useParsedFile } from '../use-parsed-file'
import { type OpenedPdf, PdfPage } from './pdf-page'

const MAX_PAGES = 2000
const STUCK_AFTER_MS = 45_000
const ZOOM = { min: 1, max: 4, step: 0.5 }

async function openPdf(bytes: ArrayBuffer, signal: AbortSignal): Promise<OpenedPdf> {
  const reader = await loadPdfReader()
  const stuck = new AbortController()
  const end = AbortSignal.any([signal, stuck.signal])
  function watch<Result>(work: Promise<Result>): Promise<Result> {
    const timer = setTimeout(() => stuck.abort(), STUCK_AFTER_MS)
    return abortable(work, end).finally(() => clearTimeout(timer))
  }
  // The reader takes the buffer away.
  const pdf = await watch(reader.open({ data: bytes.slice(0) }, end))
  const { width, height } = (await watch(pdf.getPage(1))).getViewport({ scale: 1 })
  return { pdf, watch, aspectRatio: width / height }
}

export function PdfPreview({ url }: { url: string }) {
  const { status, data } = useParsedFile(url, openPdf)
  const [scroller, setScroller] = useState<HTMLElement | null>(null)
  const [zoom, setZoom] = useState(ZOOM.min)
  if (data === null) return status === 'loading' ? <PreviewLoadingState /> : <PreviewErrorState />
  const numbers = Array.from({ length: Math.min(data.pdf.numPages, MAX_PAGES) }, (_, index) => index + 1)

  return (
    <div className="relative size-full">
      <div
        ref={setScroller}
        className="size-full overflow-x-auto overflow-y-scroll bg-muted outline-ring focus-visible:outline-2 focus-visible:-outline-offset-2"
      >
        <div className="flex flex-col gap-3 p-4" style={{ width: `${zoom * 100}%` }}>
          {scroller && numbers.map((number) => <PdfPage key={number} {...data} number={number} scroller={scroller} />)}
          {data.pdf.numPages > MAX_PAGES && <PreviewCutNotice />}
        </div>
      </div>
      <div className="absolute right-5 bottom-4 flex rounded-lg bg-popover p-0.5 shadow-popover">
        <Button
          variant="ghost"
          size="icon"
          aria-label={m.zoomOut()}
          aria-disabled={zoom === ZOOM.min}
          onClick={() => setZoom(Math.max(ZOOM.min, zoom - ZOOM.step))}
        >
          <MinusGlyph />
        </Button>
        <Button
          variant="ghost"
          size="icon"
          aria-label={m.zoomIn()}
          aria-disabled={zoom === ZOOM.max}
          onClick={() => setZoom(Math.min(ZOOM.max, zoom + ZOOM.step))}
        >
          <ControlIconPlus />
        </Button>
      </div>
    </div>
  )
}
