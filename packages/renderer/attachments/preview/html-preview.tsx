import { createElement, useContext, useEffect, useMemo, useState } from 'react'
import { FileUrlRefreshContext, fetchWithUrlRefresh, useFileText } from '#renderer/markdown/file-urls/use-file-content'
import { openWebLink } from '#renderer/markdown/open-web-link'
import * as m from '#renderer/messages/file-preview'
import { Button } from '#renderer/ui/button'
import { toHttpUrl } from '#shared/diagnostic-feedback/http-url'
import { PreviewFocusContext } from './preview-scroller'
import { PreviewErrorState, PreviewLoadingState } from './preview-states'
import { zoomedBy, zoomFactorOf } from './preview-zoom'

const PAGE = 'flex size-full border-0 bg-white scheme-light'

/** A path of our own origin or a web address; null for anything else. A browser reads "/\" as "//". */
export function toPreviewAddress(url: string): string | null {
  const trimmed = url.trim()
  return /^\/(?![/\\\t\n\r])/.test(trimmed) ? trimmed : toHttpUrl(trimmed)
}

/** The page is first shown alone, since whatever it asks another site for can tell that site what it says. */
export function HtmlPreview({ url }: { url: string }) {
  const address = toPreviewAddress(url)
  const [wholeAddress, setWholeAddress] = useState<string | null>(null)
  if (address === null) return <PreviewErrorState message={m.previewAddressRefused()} />
  if (address === wholeAddress) return <IsolatedPage address={address} />
  return <QuietPage address={address} onLoadAll={() => setWholeAddress(address)} />
}

const QUIET_POLICY = "default-src 'none'; style-src 'unsafe-inline'; img-src data:; font-src data:; media-src data:"
const LOADING = 'script, link, iframe, object, embed, [src]:not([src^="data:"]), [srcset], [poster], [background]'
const LOADING_STYLE = /@import|url\(\s*["']?(?!data:|#)/i

/** The page without scripts and without anything from elsewhere, and whether that leaves something out. */
function makeQuiet(html: string): { html: string; isCut: boolean } {
  const page = new DOMParser().parseFromString(html, 'text/html')
  const isCut = page.querySelector(LOADING) !== null || LOADING_STYLE.test(html)
  // The policy does not cover a look-up of another site's address, nor a page that moves on by itself.
  for (const element of page.querySelectorAll('script, link, base, meta[http-equiv]')) element.remove()
  const policy = page.createElement('meta')
  policy.httpEquiv = 'content-security-policy'
  policy.content = QUIET_POLICY
  page.head.prepend(policy)
  return { html: `<!doctype html>${page.documentElement.outerHTML}`, isCut }
}

/** Older pages name their places by anchors. Without a name it is the top. */
function findPlace(page: Document, fragment: string): HTMLElement | undefined {
  if (fragment === '') return page.documentElement
  let name = fragment
  try {
    name = decodeURIComponent(fragment)
  } catch {
    // A browser takes a malformed name as it is, too.
  }
  return page.getElementById(name) ?? page.getElementsByName(name)[0]
}

/** Opens the links of a page without scripts, zooms it, and hands its other keys on to the window. */
function attendPage(frame: HTMLIFrameElement): void {
  const page = frame.contentDocument
  if (page === null) return
  const { style } = page.documentElement
  function followLink(event: Event): void {
    const link = (event.target as Element).closest('a, area')
    if (link === null) return
    const target = link.getAttribute('href') ?? ''
    // The page has no address of its own, so the browser would take this for a place in ours.
    event.preventDefault()
    if (target.startsWith('#')) findPlace(link.ownerDocument, target.slice(1))?.scrollIntoView()
    else if (toHttpUrl(target) !== null && event.type === 'click') openWebLink(target)
  }
  function handleKeyOrWheel(event: KeyboardEvent | WheelEvent): void {
    const factor = zoomFactorOf(event)
    if (factor !== undefined) style.zoom = String(zoomedBy(Number(style.zoom) || 1, factor))
    const isTaken =
      factor !== undefined || ('key' in event && !frame.dispatchEvent(new KeyboardEvent('keydown', event)))
    if (isTaken) event.preventDefault()
  }
  page.addEventListener('click', followLink)
  page.addEventListener('auxclick', followLink)
  page.addEventListener('keydown', handleKeyOrWheel)
  page.addEventListener('wheel', handleKeyOrWheel, { passive: false })
}

function QuietPage({ address, onLoadAll }: { address: string; onLoadAll(): void }) {
  const { status, data } = useFileText(address)
  const page = useMemo(() => (data === null ? null : makeQuiet(data)), [data])
  const takeFocus = useContext(PreviewFocusContext)
  if (page === null) return status === 'loading' ? <PreviewLoadingState /> : <PreviewErrorState />
  return (
    <div className="flex size-full flex-col">
      {page.isCut && (
        <div className="flex shrink-0 items-center gap-3 border-b border-border px-4 py-2 text-row">
          <p className="min-w-0 flex-1">{m.previewHtmlCut()}</p>
          <Button variant="secondary" size="sm" onClick={onLoadAll}>
            {m.previewHtmlLoadAll()}
          </Button>
        </div>
      )}
      <iframe
        title={m.previewHtmlFrame()}
        srcDoc={page.html}
        // Without scripts of its own it cannot make use of our origin, and we can hear its keys and clicks.
        sandbox="allow-same-origin"
        referrerPolicy="no-referrer"
        className={`min-h-0 flex-1 ${PAGE}`}
        onLoad={({ currentTarget }) => {
          attendPage(currentTarget)
          takeFocus(currentTarget)
        }}
      />
    </div>
  )
}

/** The button that asked for the whole page has gone, and the focus with it. */
function focusPage(frame: HTMLElement | null): void {
  frame?.focus()
}

/** The page may run its own scripts, apart from ours: in a guest view, or else in a frame without an origin. */
function IsolatedPage({ address }: { address: string }) {
  const src = useUnexpiredUrl(address)
  if (src === null) return <PreviewLoadingState />
  // Only the main window has guest views, and they load only web addresses.
  if (!src.startsWith('/') && 'loadURL' in document.createElement('webview')) {
    const webpreferences = 'contextIsolation=yes, nodeIntegration=no, sandbox=yes'
    // React drops an unknown attribute whose value is a boolean.
    const attributes: object = { src, webpreferences, allowpopups: 'true', className: PAGE, ref: focusPage }
    return createElement('webview', attributes)
  }
  return (
    <iframe
      ref={focusPage}
      title={m.previewHtmlFrame()}
      src={src}
      sandbox="allow-scripts allow-downloads allow-popups allow-popups-to-escape-sandbox"
      referrerPolicy="no-referrer"
      className={PAGE}
    />
  )
}

/** A frame does not tell that it was refused, so a URL that can expire is tried first. Null meanwhile. */
function useUnexpiredUrl(url: string): string | null {
  const refresh = useContext(FileUrlRefreshContext)
  const [checked, setChecked] = useState<string | null>(null)

  useEffect(() => {
    if (refresh === null) return
    const controller = new AbortController()
    void fetchWithUrlRefresh(url, controller.signal, refresh)
      .then((response) => toHttpUrl(response.url) ?? url)
      // The frame shows its own failure.
      .catch(() => url)
      .then((result) => {
        if (!controller.signal.aborted) setChecked(result)
        controller.abort()
      })
    return () => controller.abort()
  }, [url, refresh])

  return refresh === null ? url : checked
}
