import { useRouter } from '@tanstack/react-router'
import { createContext, type ReactNode, useContext, useEffect, useLayoutEffect, useMemo, useRef, useState } from 'react'
import { createExternalStore } from '#renderer/foundation/browser/external-store'
import { useStore } from '#renderer/foundation/browser/use-store'
import { onGoingBack } from '#renderer/foundation/routing/page-history'
import { focusPage } from './frame/panes'
import { ContentLeaveScope, useOwnedLeaveScope } from './leave/leave-scope-provider'

export interface PageDescriptor {
  /** Pushing an id that is already on the stack replaces that layer. */
  readonly id: string
  render(close: () => void): ReactNode
  onClose?(): void
}

export interface PageStack {
  /** Opens a layer over the page and returns the function that closes it. */
  push(page: PageDescriptor): () => void
  pop(): void
  readonly isActive: boolean
}

interface Layer {
  readonly page: PageDescriptor
  readonly opener: Element | null
  /** Saves what the layer's content has not saved yet, or asks the user. Set once the layer is mounted. */
  confirmLeave?(): Promise<boolean>
}

function createLayers() {
  const store = createExternalStore<readonly Layer[]>([])

  function remove(layer: Layer | undefined): void {
    if (layer === undefined || !store.get().includes(layer)) return
    store.set(store.get().filter((other) => other !== layer))
    layer.page.onClose?.()
  }

  async function close(layer: Layer | undefined): Promise<void> {
    if ((await layer?.confirmLeave?.()) !== false) remove(layer)
  }

  function open(layer: Layer): () => void {
    remove(store.get().find(({ page }) => page.id === layer.page.id))
    store.set([...store.get(), layer])
    return () => void close(layer)
  }

  return {
    store,
    open,
    close,
    pop: () => void close(store.get().at(-1)),
    // A change of route has already asked the layers' guards.
    removeAll: () => store.get().toReversed().forEach(remove),
  }
}

const LayersContext = createContext(createLayers())

/** Holds the layers over the page, such as a note's audio workspace. A change of route closes them all. */
export function PageStackProvider({ children }: { children: ReactNode }) {
  const [layers] = useState(createLayers)
  const router = useRouter()
  useEffect(
    () =>
      router.subscribe('onBeforeLoad', ({ hrefChanged }) => {
        if (hrefChanged) layers.removeAll()
      }),
    [router, layers],
  )
  // The back button of a phone or a browser closes what lies over the page before it leaves the page.
  useEffect(
    () =>
      onGoingBack(() => {
        if (layers.store.get().length === 0) return false
        layers.pop()
        return true
      }),
    [layers],
  )
  return <LayersContext value={layers}>{children}</LayersContext>
}

export function usePageStack(): PageStack {
  const layers = useContext(LayersContext)
  const isActive = useStore(layers.store).length > 0
  const actions = useMemo(
    () => ({
      push: (page: PageDescriptor) => layers.open({ page, opener: document.activeElement }),
      pop: layers.pop,
    }),
    [layers],
  )
  return useMemo(() => ({ ...actions, isActive }), [actions, isActive])
}

/** Renders the page and the layers over it. What is covered stays mounted. */
export function PageStackHost({ children }: { children: ReactNode }) {
  const layers = useContext(LayersContext)
  const stack = useStore(layers.store)
  return (
    <main className="contents">
      {/* "Select all" takes what is in sight. */}
      <div className="isolate flex min-h-0 min-w-0 flex-1 flex-col inert:**:select-none" inert={stack.length > 0}>
        {children}
      </div>
      {stack.map((layer) => (
        <PageLayer
          key={layer.page.id}
          layer={layer}
          isTop={layer === stack.at(-1)}
          close={() => void layers.close(layer)}
        />
      ))}
    </main>
  )
}

function PageLayer({ layer, isTop, close }: { layer: Layer; isTop: boolean; close: () => void }) {
  const element = useRef<HTMLDivElement>(null)
  const { page, opener } = layer
  const scope = useOwnedLeaveScope(null)

  useLayoutEffect(() => {
    layer.confirmLeave = scope.confirmLeave
    if (element.current?.contains(document.activeElement) === false) focusPage(element.current)
  }, [layer, scope])
  // A passive effect, because the opener is inert until the layer is gone.
  useEffect(
    () => () => {
      if (opener instanceof HTMLElement && document.activeElement === document.body)
        opener.focus({ preventScroll: true })
    },
    [opener],
  )

  return (
    <div
      ref={element}
      data-page-layer={page.id}
      tabIndex={-1}
      inert={!isTop}
      className="absolute inset-0 isolate flex flex-col bg-background transition-opacity duration-enter outline-none inert:**:select-none starting:opacity-0"
    >
      <ContentLeaveScope scope={scope}>{page.render(close)}</ContentLeaveScope>
    </div>
  )
}
