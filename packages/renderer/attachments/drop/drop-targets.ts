import type { RefObject } from 'react'

/** What a drop means for a target: attach to a note, make a new note, or hand the files to the target itself. */
type DropIntent =
  | { readonly kind: 'note'; readonly noteId: string }
  | { readonly kind: 'boards'; readonly folderId?: string }
  | { readonly kind: 'files' }

export interface DropOverlaySpec {
  readonly hidden?: boolean
  readonly inset?: number
  readonly radius: number | string
  /** "detail" and "drawer" show a caption. */
  readonly variant?: string
}

export interface WindowDropTarget {
  readonly id: string
  readonly ref: RefObject<HTMLElement | null>
  readonly priority: number
  readonly enabled: boolean
  resolveIntent(): DropIntent
  /** For the intent "files". */
  onFilesAccepted?(files: File[]): void
  getOverlaySpec(): DropOverlaySpec
}

export interface DragPreview {
  readonly target: WindowDropTarget
  readonly rect: DOMRect
  readonly overlaySpec: DropOverlaySpec
  readonly unsupported: boolean
}

/** The smallest target at the point wins, then the higher priority. A target under a layer is out of reach. */
export function findDropTarget(targets: Iterable<WindowDropTarget>, x: number, y: number) {
  const hits = [...targets].flatMap((target) => {
    const element = target.ref.current
    if (!target.enabled || element === null || element.closest('[inert]') !== null) return []
    const rect = element.getBoundingClientRect()
    return x >= rect.left && x < rect.right && y >= rect.top && y < rect.bottom ? { target, rect } : []
  })
  const areaOf = ({ rect }: { rect: DOMRect }) => rect.width * rect.height
  return hits.sort((a, b) => areaOf(a) - areaOf(b) || b.target.priority - a.target.priority)[0]
}
