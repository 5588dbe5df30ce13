import { useEffect, useState } from 'react'
import { useStoreSelector } from '#renderer/foundation/browser/use-store'
import { getCurrentRecoveryOwner, subscribeRecoveryOwner } from '#renderer/foundation/session/recording-owner'
import { createDisposables } from '#shared/state/disposables'
import type { LocalRecordingHandle } from '../engine/custody/handle'
import { recordingSourceStore } from '../engine/source-store'

/** The signed-in account's recordings, oldest first. Empty until something has created the recording runtime. */
export function useLocalRecordings(): readonly LocalRecordingHandle[] {
  const session = useStoreSelector(recordingSourceStore, (source) => source?.host)
  const [recordings, setRecordings] = useState<readonly LocalRecordingHandle[]>([])

  useEffect(() => {
    if (session === undefined) return
    const read = () => {
      const owner = getCurrentRecoveryOwner()
      const all = owner ? session.listLocalRecordings(owner) : []
      setRecordings(all.filter((recording) => recording.getSnapshot().abandon === null))
    }
    read()
    return createDisposables(session.subscribeLocalRecordings(read), subscribeRecoveryOwner(read)).dispose
  }, [session])
  return recordings
}
