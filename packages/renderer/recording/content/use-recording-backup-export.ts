import { useEffect, useRef, useState } from 'react'
import { reportActionFailure } from '#renderer/foundation/errors/report-action-failure'
import { subscribeRecoveryOwner } from '#renderer/foundation/session/recording-owner'
import { recordingExported, recordingExportFailed } from '#renderer/messages/recording'
import { recordingTitle } from '#renderer/messages/recording-status'
import { toastApi } from '#renderer/ui/toast-api'
import { WAV_HEADER_BYTES } from '#shared/audio/wav'
import { titleToFileName } from '#shared/files/safe-file-name'
import type { ExportOutcome } from '#shared/ipc/recording-vault'
import type { LocalRecordingHandle } from '../engine/custody/handle'
import { getLocalRecordingPage } from '../engine/session-host'
import { hasExportableAudio } from '../engine/snapshot-rules'
import { recordingNameOf } from '../page/recording-name'

async function exportOwnAudio(recording: LocalRecordingHandle, signal: AbortSignal): Promise<ExportOutcome> {
  const snapshot = recording.getSnapshot()
  if (!hasExportableAudio(snapshot)) throw new Error('No readable local audio bytes available for backup')
  return recording.exportAudioToDisk(`${titleToFileName(recordingNameOf(snapshot), recordingTitle())}.wav`, signal)
}

async function exportReadOnlyBackup(signal: AbortSignal): Promise<ExportOutcome> {
  const outcome = await getLocalRecordingPage().exportReadOnlyBackup(`${recordingTitle()}.wav`, signal)
  if (outcome === null || (outcome.status === 'exported' && outcome.byteLength <= WAV_HEADER_BYTES)) {
    throw new Error('No readable read-only backup bytes available')
  }
  return outcome
}

/**
 * Saves the recording's audio to a file of the user's choice; without a recording, the newest audio on this machine.
 * One export runs at a time. It ends when the component unmounts or the account changes.
 */
export function useRecordingBackupExport(recording: LocalRecordingHandle | null) {
  const [exportBusy, setBusy] = useState(false)
  const running = useRef<AbortController | null>(null)

  useEffect(() => {
    const cancel = () => running.current?.abort()
    const unsubscribe = subscribeRecoveryOwner(cancel)
    return () => {
      unsubscribe()
      cancel()
    }
  }, [])

  async function exportBackup(): Promise<void> {
    if (running.current !== null) return
    running.current = new AbortController()
    const { signal } = running.current
    setBusy(true)
    try {
      const { status } = await (recording ? exportOwnAudio(recording, signal) : exportReadOnlyBackup(signal))
      if (status === 'exported') toastApi.success(recordingExported())
    } catch (error) {
      if (signal.aborted) return
      reportActionFailure(error, 'recording-export')
      toastApi.error(recordingExportFailed())
    } finally {
      running.current = null
      setBusy(false)
    }
  }

  return { exportBusy, exportBackup }
}
