import type { ReactNode } from 'react'
import { FeedbackMenuItem } from '#renderer/feedback/feedback-entries'
import {
  MaterialSymbolIconDelete,
  MaterialSymbolIconDescription,
  MaterialSymbolIconDownload,
  MaterialSymbolIconGraphicEq,
  MaterialSymbolIconPlayArrow,
} from '#renderer/icons/audio-icons'
import { InterfaceIconMoreLarge } from '#renderer/icons/interface-icons'
import { recordingDiscard, recordingExport } from '#renderer/messages/recording'
import { recordingListen } from '#renderer/messages/recording-finish'
import { custodyOpenRecording } from '#renderer/messages/recording-note'
import { recoveryContinue, recoveryDeleteBackup, recoveryRestore } from '#renderer/messages/recording-recovery'
import { sidebarMoreOptions } from '#renderer/messages/sidebar'
import { Button } from '#renderer/ui/button'
import { DropdownMenu, DropdownMenuContent, DropdownMenuItem, DropdownMenuTrigger } from '#renderer/ui/dropdown-menu'
import { AnimatedIconSwap } from '#renderer/ui/motion/animated-icon-swap'
import { Spinner } from '#renderer/ui/spinner'
import { type RecoveryEntry, recoveryEntryKey } from './recovery-entry'
import type { RecoveryAction } from './recovery-snapshot'
import { isPlayable, type RecoverySurfaceValue, useRecoverySurface } from './recovery-surface'

type PrimaryAction = Extract<RecoveryAction, 'open' | 'restore' | 'export'>

/** A finished recording can only be looked at while it waits to be sent. */
const openLabel = ({ manifest }: RecoveryEntry) => (manifest?.sealedAt ? custodyOpenRecording() : recoveryContinue())

const PRIMARY: Readonly<
  Record<PrimaryAction, { label(entry: RecoveryEntry): string; run: 'openOriginal' | 'restoreAsNote' | 'exportAudio' }>
> = {
  open: { label: openLabel, run: 'openOriginal' },
  restore: { label: recoveryRestore, run: 'restoreAsNote' },
  export: { label: recordingExport, run: 'exportAudio' },
}

function choosePrimary({ canOpen, canRestore }: RecoverySurfaceValue, entry: RecoveryEntry): PrimaryAction {
  if (canOpen(entry)) return 'open'
  return canRestore(entry) ? 'restore' : 'export'
}

interface RowActionsProps {
  readonly entry: RecoveryEntry
  /** Tells screen readers which recording the buttons belong to. */
  readonly headingId: string
}

// A disabled button would lose the keyboard focus, so these only say that they are. The controller ignores their clicks.

export function RecoveryRowActions({ entry, headingId }: RowActionsProps) {
  const surface = useRecoverySurface()
  const { snapshot, isBusy } = surface
  const running = snapshot.busy === recoveryEntryKey(entry) ? snapshot.busyAction : null
  const primary = choosePrimary(surface, entry)
  const { label, run } = PRIMARY[primary]
  return (
    <div data-slot="recovery-actions" className="flex shrink-0 items-center gap-1.5">
      {isPlayable(entry) && (
        <RecoveryPreviewButton entry={entry} headingId={headingId} isLoading={running === 'preview'} />
      )}
      <Button
        variant="outline"
        size="sm"
        aria-describedby={headingId}
        aria-busy={running === primary}
        aria-disabled={isBusy}
        onClick={() => surface[run](entry)}
      >
        {running === primary && <Spinner className="size-3" />}
        {running !== primary && primary === 'export' && <MaterialSymbolIconDownload data-icon="inline-start" />}
        {label(entry)}
      </Button>
      <RecoveryRowMenu entry={entry} headingId={headingId} primary={primary} running={running} />
    </div>
  )
}

function RecoveryPreviewButton({ entry, headingId, isLoading }: RowActionsProps & { readonly isLoading: boolean }) {
  const { snapshot, isBusy, togglePreview } = useRecoverySurface()
  const isOpen = snapshot.preview?.key === recoveryEntryKey(entry)
  const state = isLoading ? 'loading' : isOpen ? 'active' : 'idle'
  const icons: Record<typeof state, ReactNode> = {
    loading: <Spinner className="size-3" />,
    active: <MaterialSymbolIconGraphicEq />,
    idle: <MaterialSymbolIconPlayArrow />,
  }
  return (
    <Button
      data-slot="recovery-preview-btn"
      data-state={state}
      variant={isOpen ? 'secondary' : 'ghost'}
      size="sm"
      aria-pressed={isOpen}
      aria-busy={isLoading}
      aria-describedby={headingId}
      aria-disabled={isBusy}
      className="@max-[420px]/recovery-surface:data-[state=idle]:-ms-2"
      onClick={() => togglePreview(entry)}
    >
      <AnimatedIconSwap swapKey={state}>{icons[state]}</AnimatedIconSwap>
      {recordingListen()}
    </Button>
  )
}

interface RowMenuProps extends RowActionsProps {
  readonly primary: PrimaryAction
  readonly running: RecoveryAction | null
}

function RecoveryRowMenu({ entry, headingId, primary, running }: RowMenuProps) {
  const { isBusy, canRestore, restoreAsNote, exportAudio, requestDelete } = useRecoverySurface()
  const offersRestore = canRestore(entry) && primary !== 'restore'
  const isRunning =
    running === 'discard' || (running === 'restore' && offersRestore) || (running === 'export' && primary !== 'export')
  return (
    <DropdownMenu>
      <DropdownMenuTrigger
        render={
          <Button
            variant="ghost"
            size="icon-sm"
            data-tip={sidebarMoreOptions()}
            aria-label={sidebarMoreOptions()}
            aria-describedby={headingId}
            aria-busy={isRunning}
          />
        }
      >
        {isRunning ? <Spinner className="size-3" /> : <InterfaceIconMoreLarge className="size-4" />}
      </DropdownMenuTrigger>
      <DropdownMenuContent align="end" className="min-w-35">
        {offersRestore && (
          <DropdownMenuItem disabled={isBusy} onClick={() => restoreAsNote(entry)}>
            <MaterialSymbolIconDescription />
            {recoveryRestore()}
          </DropdownMenuItem>
        )}
        {primary !== 'export' && (
          <DropdownMenuItem disabled={isBusy} onClick={() => exportAudio(entry)}>
            <MaterialSymbolIconDownload />
            {recordingExport()}
          </DropdownMenuItem>
        )}
        <FeedbackMenuItem
          trigger={{
            scene: 'recording',
            entryPoint: 'recording-recovery-row',
            defaultTag: 'save_or_transcribe',
            subjectId: entry.directory,
          }}
        />
        <DropdownMenuItem variant="destructive" disabled={isBusy} onClick={() => requestDelete(entry)}>
          <MaterialSymbolIconDelete />
          {entry.backup === null ? recordingDiscard() : recoveryDeleteBackup()}
        </DropdownMenuItem>
      </DropdownMenuContent>
    </DropdownMenu>
  )
}
