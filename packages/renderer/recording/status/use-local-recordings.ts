import { useEffect, useState } from 'react'
import { useStoreSelector } from '#renderer/foundation/browser/use-store'
import { getCurrentRecoveryOwner, subscribeRecoveryOwner } from '#renderer/foundation/session/recording-owner'
import { createDisposables, type Off } from '#shared/state/disposables'
import type { LocalRecordingHandle } from '../engine/custody/handle'
import { isSelectableRecording } from '../engine/snapshot-rules'
import { recordingSourceStore } from '../engine/source-store'

/**
 * The signed-in account's recordings that are not safe in a note yet, oldest first. Empty until something has created
 * the recording runtime.
 */
export function useLocalRecordings(): readonly LocalRecordingHandle[] {
  const session = useStoreSelector(recordingSourceStore, (source) => source?.host)
  const [recordings, setRecordings] = useState<readonly LocalRecordingHandle[]>([])

  useEffect(() => {
    if (session === undefined) return
    let stopFollowing: Off | undefined
    let shown: readonly LocalRecordingHandle[] | undefined
    const read = () => {
      const owner = getCurrentRecoveryOwner()
      const all = owner ? session.listLocalRecordings(owner) : []
      const select = () => {
        const open = all.filter((recording) => isSelectableRecording(recording.getSnapshot()))
        // React keeps even an update that changes nothing until the next render, and a live recording notifies for hours.
        if (shown?.length === open.length && shown.every((each, at) => each === open[at])) return
        shown = open
        setRecordings(open)
      }
      stopFollowing?.()
      stopFollowing = createDisposables(...all.map((recording) => recording.subscribe(select))).dispose
      select()
    }
    read()
    return createDisposables(
      () => stopFollowing?.(),
      session.subscribeLocalRecordings(read),
      subscribeRecoveryOwner(read),
    ).dispose
  }, [session])
  return recordings
}
