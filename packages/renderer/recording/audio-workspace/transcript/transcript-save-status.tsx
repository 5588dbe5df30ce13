import { MaterialSymbolIconError } from '#renderer/icons/audio-icons'
import * as m from '#renderer/messages/audio-workspace'
import { memoSaving } from '#renderer/messages/note-page'
import { uiRetry } from '#renderer/messages/ui'
import { Button } from '#renderer/ui/button'
import type { TranscriptDraft, TranscriptRevisionStore } from './revision-store'

interface TranscriptSaveStatusProps {
  drafts: readonly TranscriptDraft[]
  save: TranscriptRevisionStore['save']
}

function describeFailures(failed: readonly TranscriptDraft[]): string {
  if (failed.length > 1) return m.correctionsFailed({ count: failed.length })
  return failed[0]?.kind === 'translation' ? m.translationCorrectionFailed() : m.correctionFailed()
}

export function TranscriptSaveStatus({ drafts, save }: TranscriptSaveStatusProps) {
  const failed = drafts.filter(({ phase }) => phase === 'failed')
  const hasFailed = failed.length > 0
  const canRetry = failed.some(({ partId }) => partId !== null)

  function retry(): void {
    for (const { partId, kind } of failed) if (partId !== null) void save(partId, kind)
  }

  return (
    <div
      data-failed={hasFailed || undefined}
      className="tsent-save-status flex min-h-4 items-center gap-2.5 text-xs/4 text-subtle-foreground data-failed:pt-1 data-failed:pb-3 data-failed:text-destructive"
    >
      <span aria-live="polite" className="flex items-center gap-1.5">
        {hasFailed && <MaterialSymbolIconError className="size-3.5 shrink-0" />}
        {hasFailed ? describeFailures(failed) : drafts.some(({ phase }) => phase === 'saving') && memoSaving()}
      </span>
      {canRetry && (
        <Button variant="outline" size="sm" onClick={retry}>
          {uiRetry()}
        </Button>
      )}
    </div>
  )
}
