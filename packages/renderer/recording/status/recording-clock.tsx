import { formatDuration } from '#renderer/foundation/browser/format'
import { useStoreSelector } from '#renderer/foundation/browser/use-store'
import type { LocalRecordingHandle } from '../engine/custody/handle'

/** The recorded time. It renders once a second, however often the recording changes. */
export function RecordingClock({ recording }: { recording: LocalRecordingHandle }) {
  const text = useStoreSelector(recording, ({ durationMs }) => formatDuration(durationMs / 1000))
  return <time className="tabular-nums">{text}</time>
}
