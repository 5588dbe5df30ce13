import { lazy, type ReactNode, Suspense, useLayoutEffect } from 'react'
import { createPortal } from 'react-dom'
import { appEnv } from '#renderer/foundation/env/app-env'
import { appTagline } from '#renderer/messages/error-pages'
import { useLocale } from '#renderer/messages/locale'

const Galaxy = lazy(() =>
  import('#renderer/ui/motion/galaxy').then(
    (module) => ({ default: module.Galaxy }),
    // The page may be here because code cannot be loaded; it works without its background.
    () => ({ default: () => <div /> }),
  ),
)

const ENTRANCE = 'transition-[opacity,translate,scale] duration-500 ease-out starting:opacity-0'

interface DarkCanvasLayoutProps {
  readonly showHeader?: boolean
  readonly showGalaxy?: boolean
  readonly children: ReactNode
}

/** Covers the whole window, also when the route that failed lies inside the workspace frame. */
export function DarkCanvasLayout({ showHeader = true, showGalaxy = true, children }: DarkCanvasLayoutProps) {
  useLayoutEffect(() => {
    // The keyboard must not reach the frame underneath.
    const root = document.getElementById('root')
    root?.setAttribute('inert', '')
    return () => root?.removeAttribute('inert')
  }, [])
  return createPortal(
    <main className="dark fixed inset-0 z-overlay flex items-center justify-center overflow-hidden bg-black p-6 text-foreground">
      <Suspense>{showGalaxy && <Galaxy className="opacity-70" />}</Suspense>
      <div className="app-drag-region absolute inset-x-0 top-0 h-12" />
      {showHeader && <BrandHeader />}
      <div
        className={`relative w-full max-w-md delay-100 motion-safe:starting:translate-y-5 motion-safe:starting:scale-95 ${ENTRANCE}`}
      >
        {children}
      </div>
    </main>,
    document.body,
  )
}

function BrandHeader() {
  const appName = useLocale().desktopAppNames.displayName
  return (
    <header
      className={`absolute top-14 flex flex-col items-center gap-1 md:flex-row md:gap-4 motion-safe:starting:translate-y-3 ${ENTRANCE}`}
    >
      <div className="flex items-center gap-2">
        <img
          src="/assets/icons/logo.svg"
          alt={`${appName} logo`}
          className="size-6"
          // In a browser without a connection it may be missing.
          onError={({ currentTarget }) => {
            currentTarget.hidden = true
          }}
        />
        <a
          href={appEnv.regionUrl}
          target="_blank"
          rel="noreferrer noopener"
          className="rounded-sm text-base font-semibold outline-ring focus-visible:outline-2"
        >
          {appName}
        </a>
      </div>
      <p className="text-sm text-muted-foreground">{appTagline()}</p>
    </header>
  )
}
