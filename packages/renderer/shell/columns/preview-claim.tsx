import {
  createContext,
  type ReactNode,
  type RefObject,
  useContext,
  useId,
  useLayoutEffect,
  useState,
  useSyncExternalStore,
} from 'react'
import { createExternalStore } from '#renderer/foundation/browser/external-store'

export interface PreviewDescriptor {
  readonly open: boolean
  /** With "drawer" the result is rendered as it is, also while closed: the owner brings its own drawer. */
  render(presentation: 'column' | 'drawer'): ReactNode
  onClose(): void
  /** The frame points this at the preview column while the preview is shown in it. */
  readonly focusRoot?: RefObject<HTMLElement | null>
}

function createClaimStore() {
  return createExternalStore<{ owner: string; preview: PreviewDescriptor | null } | null>(null)
}

const NO_FRAME = createClaimStore()
const ClaimContext = createContext(NO_FRAME)

export function PreviewClaimProvider({ children }: { children: ReactNode }) {
  const [store] = useState(createClaimStore)
  return <ClaimContext value={store}>{children}</ClaimContext>
}

/** Hands a preview to the frame; the latest caller wins. Returns false outside a frame, where the caller draws it. */
export function usePreviewClaim(preview: PreviewDescriptor | null): boolean {
  const store = useContext(ClaimContext)
  const owner = useId()

  useLayoutEffect(() => {
    if (store === NO_FRAME) return
    store.set({ owner, preview: null })
    return () => {
      if (store.get()?.owner === owner) store.set(null)
    }
  }, [store, owner])

  useLayoutEffect(() => {
    if (store.get()?.owner === owner) store.set({ owner, preview })
  }, [store, owner, preview])

  return store !== NO_FRAME
}

export function usePreviewSlot(): PreviewDescriptor | null {
  const store = useContext(ClaimContext)
  return useSyncExternalStore(store.subscribe, () => store.get()?.preview ?? null)
}

/** For callers that must not re-render with every new descriptor. */
export function usePreviewState(): { isOpen: boolean; close(): void } {
  const store = useContext(ClaimContext)
  const isOpen = useSyncExternalStore(store.subscribe, () => store.get()?.preview?.open ?? false)
  const [close] = useState(() => () => store.get()?.preview?.onClose())
  return { isOpen, close }
}
