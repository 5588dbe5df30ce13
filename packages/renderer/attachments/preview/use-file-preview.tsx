import { type ReactNode, useMemo, useRef, useState } from 'react'
import { type PreviewDescriptor, usePreviewClaim } from '#renderer/shell/columns/preview-claim'
import { FilePreviewDrawer } from './file-preview-drawer'
import { FilePreviewHeader } from './file-preview-header'
import { FilePreviewPanel } from './file-preview-panel'
import type { PreviewFile } from './preview-file'

interface ConversationIds {
  readonly selectedSessionId: string | null | undefined
  readonly sessionId: string | null | undefined
}

export type PreviewSource = { readonly kind: 'attachment' } | ({ readonly kind: 'conversation' } & ConversationIds)

export interface FilePreviewActions {
  open(file: PreviewFile, opener?: HTMLElement | null, source?: PreviewSource): void
  /** Closes a preview that was opened from another conversation. */
  observeConversation(ids: ConversationIds): void
}

interface PreviewState {
  readonly ownerId: string
  readonly source: PreviewSource
  readonly file: PreviewFile
  readonly open: boolean
  readonly opener: HTMLElement | null
}

/**
 * A page's file preview. The workspace frame shows it as a column or a drawer; outside a frame the page renders
 * `fallback`. A change of `ownerId` closes it.
 */
export function useFilePreview(ownerId: string): { actions: FilePreviewActions; fallback: ReactNode } {
  const [state, setState] = useState<PreviewState | null>(null)
  const root = useRef<HTMLElement | null>(null)
  if (state !== null && state.ownerId !== ownerId) setState(null)

  const actions = useMemo(
    (): FilePreviewActions => ({
      open(file, given, source = { kind: 'attachment' }) {
        const opener = given ?? focusedElementOutside(root.current)
        setState((last) => ({ ownerId, source, file, open: true, opener: opener ?? last?.opener ?? null }))
      },
      observeConversation: (ids) =>
        setState((last) => (last && isFromOtherConversation(last.source, ids) ? null : last)),
    }),
    [ownerId],
  )

  const descriptor = useMemo((): PreviewDescriptor | null => {
    if (state === null) return null
    const { file, open, opener } = state
    const markClosed = () => setState((last) => last && { ...last, open: false })

    function closeColumn(): void {
      if (root.current?.contains(document.activeElement)) opener?.focus({ preventScroll: true })
      markClosed()
    }

    return {
      open,
      focusRoot: root,
      onClose: closeColumn,
      render: (presentation) =>
        presentation === 'column' ? (
          <ColumnPreview file={file} onClose={closeColumn} />
        ) : (
          <FilePreviewDrawer
            file={open ? file : null}
            onClose={markClosed}
            contentRef={(element) => {
              if (element !== null) root.current = element
            }}
            onCloseAutoFocus={() =>
              focusedElementOutside(root.current) === null && opener?.isConnected ? opener : false
            }
          />
        ),
    }
  }, [state])

  const isHosted = usePreviewClaim(descriptor)
  return { actions, fallback: isHosted ? null : descriptor?.render('drawer') }
}

function ColumnPreview({ file, onClose }: { file: PreviewFile; onClose(): void }) {
  const [reloadVersion, setReloadVersion] = useState(0)
  const header = (
    <FilePreviewHeader workspace file={file} onClose={onClose} onRefresh={() => setReloadVersion(reloadVersion + 1)} />
  )
  // The frame closes the column on Escape.
  return <FilePreviewPanel {...{ file, onClose, header, reloadVersion }} closeOnEscape={false} />
}

function focusedElementOutside(root: HTMLElement | null): HTMLElement | null {
  const focused = document.activeElement
  return focused instanceof HTMLElement && focused !== document.body && !root?.contains(focused) ? focused : null
}

function isFromOtherConversation(source: PreviewSource, { selectedSessionId, sessionId }: ConversationIds): boolean {
  return (
    source.kind === 'conversation' && (source.selectedSessionId !== selectedSessionId || source.sessionId !== sessionId)
  )
}
