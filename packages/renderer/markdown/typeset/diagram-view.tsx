import { type ReactNode, useEffect, useState, useSyncExternalStore } from 'react'
import { markdownDiagram } from '#renderer/messages/markdown'

const REDRAW_DELAY_MS = 400

function subscribeToTheme(listener: () => void): () => void {
  const observer = new MutationObserver(listener)
  observer.observe(document.documentElement, { attributeFilter: ['class'] })
  return () => observer.disconnect()
}

const isDarkTheme = () => document.documentElement.classList.contains('dark')

/** Shows `fallback` while the source changes, while the renderer loads, and when the source cannot be drawn. */
export function DiagramView({ source, fallback }: { source: string; fallback: ReactNode }) {
  const dark = useSyncExternalStore(subscribeToTheme, isDarkTheme, () => false)
  const [shownSource, setShownSource] = useState(source)
  const [drawing, setDrawing] = useState<{ source: string; svg: string } | null>(null)

  useEffect(() => {
    const timer = setTimeout(() => setShownSource(source), REDRAW_DELAY_MS)
    return () => clearTimeout(timer)
  }, [source])

  useEffect(() => {
    let isCurrent = true
    import('./draw-diagram')
      .then(({ drawDiagram }) => drawDiagram(shownSource, dark))
      .then((svg) => isCurrent && setDrawing({ source: shownSource, svg }))
      // The fallback shows the source, so nothing is lost.
      .catch(() => {})
    return () => {
      isCurrent = false
    }
  }, [shownSource, dark])

  if (drawing?.source !== source) return fallback
  return (
    <div
      role="img"
      aria-label={markdownDiagram()}
      className="not-typeset overflow-x-auto rounded-lg border border-border p-3"
    >
      {/* biome-ignore lint/security/noDangerouslySetInnerHtml: the renderer sanitises its output in strict mode */}
      <div aria-hidden="true" className="flex justify-center" dangerouslySetInnerHTML={{ __html: drawing.svg }} />
    </div>
  )
}
