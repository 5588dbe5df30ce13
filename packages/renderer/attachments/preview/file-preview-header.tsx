import type { ReactNode } from 'react'
import { useIsDesktop } from '#renderer/foundation/platform/platform-env'
import { ControlIconDownload } from '#renderer/icons/control-icons'
import { InterfaceIconRefresh } from '#renderer/icons/interface-icons'
import * as m from '#renderer/messages/file-preview'
import {
  SurfaceHeader,
  SurfaceHeaderActions,
  SurfaceHeaderCloseButton,
  SurfaceHeaderIconButton,
} from '#renderer/ui/surface-header'
import { OpenOutsideGlyph } from '../attachment-glyphs'
import { downloadFile } from '../download-file'
import { openFileOutside } from './open-file-outside'
import type { PreviewFile } from './preview-file'

interface FilePreviewHeaderProps {
  file: PreviewFile
  onClose(): void
  onRefresh?(): void
  leading?: ReactNode
  /** The header is at the top of the window and moves it. */
  workspace?: boolean
}

export function FilePreviewHeader({ file, onClose, onRefresh, leading, workspace = false }: FilePreviewHeaderProps) {
  const name = file.filename
  const openLabel = useIsDesktop() ? m.previewOpenExternally() : m.previewOpenInNewTab()
  const Row = workspace ? SurfaceHeader : 'header'
  return (
    <Row className="flex h-12 shrink-0 items-center gap-2 border-b border-border ps-3 pe-3">
      {leading}
      <SurfaceHeaderCloseButton data-preview-close="" aria-label={m.previewClose()} onClick={onClose} />
      <h2 data-tip={name} className="min-w-0 truncate text-row font-semibold">
        {name}
      </h2>
      <SurfaceHeaderActions>
        {onRefresh && (
          <SurfaceHeaderIconButton aria-label={m.previewRefresh()} data-tip={m.previewRefresh()} onClick={onRefresh}>
            <InterfaceIconRefresh />
          </SurfaceHeaderIconButton>
        )}
        <SurfaceHeaderIconButton
          aria-label={m.previewDownloadNamed({ name })}
          data-tip={m.previewDownload()}
          onClick={() => downloadFile({ ...file, name })}
        >
          <ControlIconDownload />
        </SurfaceHeaderIconButton>
        <SurfaceHeaderIconButton aria-label={openLabel} data-tip={openLabel} onClick={() => void openFileOutside(file)}>
          <OpenOutsideGlyph />
        </SurfaceHeaderIconButton>
      </SurfaceHeaderActions>
    </Row>
  )
}
