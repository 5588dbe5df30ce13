import { useStoreSelector } from '#renderer/foundation/browser/use-store'
import { ErrorBoundary } from '#renderer/foundation/errors/error-boundary'
import { lazyPart } from '#renderer/foundation/errors/lazy-part'
import { useIsDesktop } from '#renderer/foundation/platform/platform-env'
import { recordingSourceStore } from '../engine/source-store'

const RecordingDockSync = lazyPart(async () => (await import('./recording-dock-sync')).RecordingDockSync)
const RecordingDockOverlay = lazyPart(async () => (await import('./recording-dock-overlay')).RecordingDockOverlay)

/** Loads the dock's code only once this page has a recording runtime. */
export function RecordingDockLink() {
  const session = useStoreSelector(recordingSourceStore, (source) => source?.host)
  const Dock = useIsDesktop() ? RecordingDockSync : RecordingDockOverlay
  return (
    // A recording goes on without its dock.
    <ErrorBoundary fallback={() => null}>{session && <Dock session={session} />}</ErrorBoundary>
  )
}
