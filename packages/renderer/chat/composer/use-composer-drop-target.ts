import type { RefObject } from 'react'
import { useWindowDropTarget } from '#renderer/attachments/drop/use-window-drop-target'

export function useComposerDropTarget(
  ref: RefObject<HTMLElement | null>,
  onFilesAccepted: (files: File[]) => void,
  { id = 'ai-composer', priority = 150, enabled = true } = {},
): void {
  useWindowDropTarget({
    id,
    ref,
    priority,
    enabled,
    onFilesAccepted,
    resolveIntent: () => ({ kind: 'files' }),
    getOverlaySpec: () => ({ radius: 16, inset: 8 }),
  })
}
