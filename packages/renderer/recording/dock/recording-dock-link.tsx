import { lazy, Suspense } from 'react'
import { useStoreSelector } from '#renderer/foundation/browser/use-store'
import { recordingSourceStore } from '../engine/source-store'

const RecordingDockSync = lazy(async () => ({ default: (await import('./recording-dock-sync')).RecordingDockSync }))

/** Loads the dock's code only once this page has a recording runtime. */
export function RecordingDockLink() {
  const session = useStoreSelector(recordingSourceStore, (source) => source?.host)
  return <Suspense>{session && <RecordingDockSync session={session} />}</Suspense>
}
