import { useState } from 'react'
import type { NoteAudio } from '#renderer/data/notes/model/note'
import { audioDisplayName } from '#renderer/data/notes/note-audio'
import { copyWithToast } from '#renderer/foundation/browser/clipboard'
import {
  MaterialSymbolIconContacts,
  MaterialSymbolIconContentCopy,
  MaterialSymbolIconDelete,
  MaterialSymbolIconDescription,
  MaterialSymbolIconDownload,
  MaterialSymbolIconFolderOpen,
  MaterialSymbolIconMoreHoriz,
  ProgressRingIcon,
} from '#renderer/icons/audio-icons'
import { saveBlob } from '#renderer/markdown/file-urls/download-url-to-file'
import * as m from '#renderer/messages/audio-workspace'
import { transcriptLabel } from '#renderer/messages/note-page'
import { DropdownMenu, DropdownMenuContent, DropdownMenuItem, DropdownMenuTrigger } from '#renderer/ui/dropdown-menu'
import { Spinner } from '#renderer/ui/spinner'
import { SurfaceHeaderIconButton } from '#renderer/ui/surface-header'
import { titleToFileName } from '#shared/files/safe-file-name'
import type { TranscriptRow } from '../transcript/segments'
import { type AudioDeletion, DeleteAudioDialog, isAudioDeletable } from './delete-audio-dialog'
import { writeTranscriptText } from './transcript-text'
import { useAudioDownload } from './use-audio-download'

interface AudioExportMenuProps {
  audio: NoteAudio
  /** The note's title. */
  title: string
  segments: readonly TranscriptRow[]
  /** Whether the transcript's translation is shown, and so goes into its text. */
  translating: boolean
  /** Absent when the user may not change the note. */
  deletion: AudioDeletion | undefined
  onManageContacts: (() => void) | undefined
}

export function AudioExportMenu({
  audio,
  title,
  segments,
  translating,
  deletion,
  onManageContacts,
}: AudioExportMenuProps) {
  const [isConfirming, setConfirming] = useState(false)
  // A recording without a name of its own is called by its summary.
  const fileName = titleToFileName(title, audioDisplayName(audio, title))
  const { state, start, reveal } = useAudioDownload(audio, fileName)
  const progress = state.phase === 'running' && <DownloadProgress progress={state.progress} />
  const hasText = segments.length > 0 ? segments.some(({ text }) => text.trim() !== '') : audio.text.trim() !== ''
  const readText = () => writeTranscriptText(segments, { plainText: audio.text, translating })

  function exportText(): void {
    const file = new Blob([readText()], { type: 'text/plain;charset=utf-8' })
    saveBlob(file, `${fileName || transcriptLabel()}.txt`)
  }

  return (
    <>
      {progress && <span className="grid size-6 place-items-center text-muted-foreground">{progress}</span>}
      {state.phase === 'saved' && (
        <SurfaceHeaderIconButton aria-label={m.audioReveal()} data-tip={m.audioReveal()} onClick={() => void reveal()}>
          <MaterialSymbolIconFolderOpen />
        </SurfaceHeaderIconButton>
      )}
      <DropdownMenu>
        <DropdownMenuTrigger render={<SurfaceHeaderIconButton aria-label={m.audioMenu()} />}>
          <MaterialSymbolIconMoreHoriz />
        </DropdownMenuTrigger>
        <DropdownMenuContent data-audio-workspace="" align="end" className="w-max">
          <DropdownMenuItem disabled={!hasText} onClick={exportText}>
            <MaterialSymbolIconDescription />
            {m.audioExportText()}
          </DropdownMenuItem>
          <DropdownMenuItem disabled={!hasText} onClick={() => void copyWithToast(readText())}>
            <MaterialSymbolIconContentCopy />
            {m.audioCopyText()}
          </DropdownMenuItem>
          <DropdownMenuItem
            disabled={state.phase === 'running' || audio.fileUrl.trim() === ''}
            onClick={() => void start()}
          >
            {progress || <MaterialSymbolIconDownload />}
            {m.audioDownload()}
          </DropdownMenuItem>
          {deletion && isAudioDeletable(audio) && (
            <DropdownMenuItem variant="destructive" onClick={() => setConfirming(true)}>
              <MaterialSymbolIconDelete />
              {m.audioDelete()}
            </DropdownMenuItem>
          )}
          {onManageContacts && (
            <DropdownMenuItem onClick={onManageContacts}>
              <MaterialSymbolIconContacts />
              {m.speakerManageContacts()}
            </DropdownMenuItem>
          )}
        </DropdownMenuContent>
      </DropdownMenu>
      {deletion && <DeleteAudioDialog {...deletion} audio={audio} open={isConfirming} onOpenChange={setConfirming} />}
    </>
  )
}

function DownloadProgress({ progress }: { progress: number | null }) {
  return (
    <span
      role="progressbar"
      aria-label={m.audioDownload()}
      aria-valuemin={0}
      aria-valuemax={100}
      aria-valuenow={progress === null ? undefined : Math.round(progress * 100)}
    >
      {progress === null ? (
        <Spinner aria-hidden="true" className="size-3.5" />
      ) : (
        <ProgressRingIcon value={progress} className="block size-3.5 rounded-full" />
      )}
    </span>
  )
}
