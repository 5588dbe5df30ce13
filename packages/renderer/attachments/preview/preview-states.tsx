import { formatBytes } from '#renderer/foundation/browser/format'
import { ControlIconDownload } from '#renderer/icons/control-icons'
import * as m from '#renderer/messages/file-preview'
import { uiLoading } from '#renderer/messages/ui'
import { Button } from '#renderer/ui/button'
import { Skeleton } from '#renderer/ui/skeleton'
import { fileKindOf } from '#shared/files/file-kind'
import { OpenOutsideGlyph } from '../attachment-glyphs'
import { downloadFile } from '../download-file'
import { FileTypeIcon } from './file-type-icon'
import { openFileOutside } from './open-file-outside'
import type { PreviewFile } from './preview-file'
import type { PreviewRefusal } from './preview-refusal'

const CENTRED = 'flex size-full min-h-48 flex-col items-center justify-center gap-1 p-6 text-center'

export function PreviewLoadingState() {
  return (
    <div role="status" aria-label={uiLoading()} className="flex flex-col gap-3 p-8">
      <Skeleton className="mb-1 h-3.5 w-2/5" />
      {['w-full', 'w-11/12', 'w-[97%]', 'w-3/5'].map((width) => (
        <Skeleton key={width} className={`h-2.5 ${width}`} />
      ))}
    </div>
  )
}

const REFUSALS: Record<PreviewRefusal, readonly [message: () => string, hint: () => string]> = {
  protected: [m.previewProtected, m.previewProtectedHint],
  'too-long': [m.previewTooLong, m.previewTooLongHint],
}

export function PreviewErrorState({ message, refusal }: { message?: string; refusal?: PreviewRefusal | null }) {
  const [text, hint] = refusal ? REFUSALS[refusal] : [m.previewFailed, m.previewFailedHint]
  return (
    <div role="alert" className={CENTRED}>
      <FileTypeIcon kind="error" size={40} aria-label={m.previewErrorIcon()} className="mb-2" />
      <p className="text-sm font-medium">{message ?? text()}</p>
      <p className="text-xs text-muted-foreground">{hint()}</p>
    </div>
  )
}

export function PreviewUnsupportedState({
  file,
  reason = m.previewUnsupported(),
}: {
  file: PreviewFile
  reason?: string
}) {
  const { filename: name, mimeType, size } = file
  return (
    <div className={CENTRED}>
      <FileTypeIcon
        kind={fileKindOf(name, mimeType)}
        size={48}
        aria-label={m.previewFileIcon({ name })}
        className="mb-2"
      />
      <p className="text-sm font-medium">{reason}</p>
      <p data-tip={name} className="max-w-full truncate text-xs text-muted-foreground">
        {size === undefined ? name : `${name} · ${formatBytes(size)}`}
      </p>
      <div className="mt-3 flex flex-wrap justify-center gap-2">
        <Button onClick={() => downloadFile({ ...file, name })}>
          <ControlIconDownload />
          {m.previewDownload()}
        </Button>
        <Button variant="outline" onClick={() => void openFileOutside(file)}>
          <OpenOutsideGlyph />
          {m.previewOpenExternally()}
        </Button>
      </div>
    </div>
  )
}

export function PreviewEmptyState({ children }: { children: string }) {
  return <p className="grid size-full place-items-center text-sm text-muted-foreground">{children}</p>
}

/** Says below the content what the preview leaves out. */
export function PreviewNotice({ children }: { children: string }) {
  return <p className="shrink-0 px-4 py-2 text-xs text-muted-foreground">{children}</p>
}

/** Says that a file is longer than its preview. */
export function PreviewCutNotice() {
  return <PreviewNotice>{m.previewCut()}</PreviewNotice>
}
