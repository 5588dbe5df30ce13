import { useEffect, useState } from 'react'
import { useStoreSelector } from '#renderer/foundation/browser/use-store'
import { reportActionFailure } from '#renderer/foundation/errors/report-action-failure'
import { recordingListen, recordingPlaybackFailed } from '#renderer/messages/recording-finish'
import { Dialog, DialogContent, DialogHeader, DialogTitle } from '#renderer/ui/dialog'
import { Skeleton } from '#renderer/ui/skeleton'
import { AUDIO_REF } from '#shared/recording-domain/publication/byte-releases'
import { unwrapVaultResult } from '#shared/recording-domain/storage/vault-result'
import type { LocalRecordingHandle } from '../engine/custody/handle'
import { getPageVault } from '../engine/page-vault'
import { RecordingErrorReference } from '../notices/fault-reference'
import type { PlaybackMedia } from '../vault/vault-client'
import { RecordingPlaybackBar } from './recording-audio-player'

interface LocalAudioDialogProps {
  open: boolean
  recording: LocalRecordingHandle
  onOpenChange(open: boolean): void
}

export function LocalAudioDialog({ recording, ...dialog }: LocalAudioDialogProps) {
  const fault = useStoreSelector(recording, ({ retentionIssue }) => retentionIssue?.fault)
  return (
    <Dialog {...dialog}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>{recordingListen()}</DialogTitle>
        </DialogHeader>
        <LocalAudioView recording={recording} />
        <RecordingErrorReference fault={fault} />
      </DialogContent>
    </Dialog>
  )
}

async function openBackup({ id: recordingId, owner }: LocalRecordingHandle): Promise<PlaybackMedia> {
  return unwrapVaultResult(await getPageVault().vault.openPlaybackMedia({ recordingId, owner, kind: 'm4a' }))
}

/** Plays the recorded audio and keeps it from being released meanwhile. Once it is released, the backup plays. */
function LocalAudioView({ recording }: { recording: LocalRecordingHandle }) {
  const [source, setSource] = useState<{ url: string } | 'opening' | 'failed'>('opening')

  useEffect(() => {
    const releaseBytes = recording.retainBytes([AUDIO_REF])
    const opening = (releaseBytes ? recording.openPlaybackMedia() : openBackup(recording)).catch((error: unknown) => {
      reportActionFailure(error, 'recording-playback')
      return null
    })
    let isCurrent = true
    void opening.then((media) => isCurrent && setSource(media ?? 'failed'))
    return () => {
      isCurrent = false
      // The core also frees a page's media when the page goes away.
      void opening
        .then((media) => media?.release())
        .catch(() => {})
        .finally(releaseBytes)
    }
  }, [recording])

  if (source === 'opening') return <Skeleton className="h-8" />
  if (source === 'failed') return <output className="text-sm text-warning">{recordingPlaybackFailed()}</output>
  return <RecordingPlaybackBar src={source.url} onError={() => setSource('failed')} />
}
