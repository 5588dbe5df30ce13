import { createElement, useContext, useEffect, useState } from 'react'
import { FileUrlRefreshContext, fetchWithUrlRefresh } from '#renderer/markdown/file-urls/use-file-content'
import * as m from '#renderer/messages/file-preview'
import { toHttpUrl } from '#shared/diagnostic-feedback/http-url'
import { PreviewErrorState, PreviewLoadingState } from './preview-states'

const PAGE = 'flex size-full border-0 bg-white scheme-light'

/** A path of our own origin or a web address; null for anything else. A browser reads "/\" as "//". */
export function toPreviewAddress(url: string): string | null {
  const trimmed = url.trim()
  return /^\/(?![/\\\t\n\r])/.test(trimmed) ? trimmed : toHttpUrl(trimmed)
}

/** The page may run its own scripts, apart from ours: in a guest view, or else in a frame without an origin. */
export function HtmlPreview({ url }: { url: string }) {
  const address = toPreviewAddress(url)
  return address === null ? (
    <PreviewErrorState message={m.previewAddressRefused()} />
  ) : (
    <IsolatedPage address={address} />
  )
}

function IsolatedPage({ address }: { address: string }) {
  const src = useUnexpiredUrl(address)
  if (src === null) return <PreviewLoadingState />
  // Only the main window has guest views, and they load only web addresses.
  if (!src.startsWith('/') && 'loadURL' in document.createElement('webview')) {
    const webpreferences = 'contextIsolation=yes, nodeIntegration=no, sandbox=yes'
    // React drops an unknown attribute whose value is a boolean.
    const attributes: object = { src, webpreferences, allowpopups: 'true', className: PAGE }
    return createElement('webview', attributes)
  }
  return (
    <iframe
      title={m.previewHtmlFrame()}
      src={src}
      sandbox="allow-scripts allow-downloads allow-modals allow-popups allow-popups-to-escape-sandbox"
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
