import { useLayoutEffect, useRef } from 'react'
import { PreviewErrorState, PreviewLoadingState } from '../preview-states'
import { useParsedFile } from '../use-parsed-file'
import { renderDocx } from './render-docx'

const DOCX_MIN_ZOOM = 0.4

export function DocxPreview({ url }: { url: string }) {
  const { status, data: pages } = useParsedFile(url, renderDocx)
  if (pages === null) return status === 'loading' ? <PreviewLoadingState /> : <PreviewErrorState />
  return <FittedPages pages={pages} />
}

/** The shadow root keeps the document's styles to itself, and the containment whatever they position. */
function FittedPages({ pages }: { pages: HTMLElement }) {
  const outerRef = useRef<HTMLDivElement>(null)
  const innerRef = useRef<HTMLDivElement>(null)

  useLayoutEffect(() => {
    const { current: outer } = outerRef
    const { current: inner } = innerRef
    if (outer === null || inner === null) return
    const root = inner.shadowRoot ?? inner.attachShadow({ mode: 'open' })
    root.replaceChildren(pages)
    const observer = new ResizeObserver(() => fitToWidth(inner, outer))
    observer.observe(outer)
    return () => {
      observer.disconnect()
      root.replaceChildren()
    }
  }, [pages])

  return (
    <div
      ref={outerRef}
      data-selectable="true"
      className="size-full overflow-x-auto overflow-y-scroll bg-white text-black scheme-light contain-strict"
    >
      <div ref={innerRef} className="font-serif text-[11pt] leading-[normal]" />
    </div>
  )
}

function fitToWidth(inner: HTMLElement, outer: HTMLElement): void {
  inner.style.zoom = '1'
  const [content, available] = [inner.scrollWidth, outer.clientWidth]
  inner.style.zoom =
    content > 0 && available > 0 ? String(Math.min(1, Math.max(DOCX_MIN_ZOOM, available / content))) : ''
}
