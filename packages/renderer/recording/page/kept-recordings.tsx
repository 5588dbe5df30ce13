import { useStoreSelector } from '#renderer/foundation/browser/use-store'
import { MaterialSymbolIconGraphicEq } from '#renderer/icons/audio-icons'
import { recordingOthers } from '#renderer/messages/recording'
import type { LocalRecordingHandle } from '../engine/custody/handle'
import { useOpenLocalRecording } from '../engine/page/use-open-local-recording'
import { isSelectableRecording } from '../engine/snapshot-rules'
import { RecordingClock } from '../status/recording-clock'
import { useLocalRecordings } from '../status/use-local-recordings'
import { recordingNameOf } from './recording-name'

/** The recordings beside the shown one that exist only on this computer. Hidden while the shown one is unfinished. */
export function KeptRecordings({ shown }: { shown: LocalRecordingHandle | null }) {
  const isBusy = useStoreSelector(shown, (snapshot) => snapshot?.sealed === false)
  const others = useLocalRecordings().filter((other) => other !== shown && isSelectableRecording(other.getSnapshot()))
  const { open } = useOpenLocalRecording()
  if (isBusy || others.length === 0) return null
  return (
    <section aria-label={recordingOthers()} className="mt-10">
      <h2 className="mb-1.5 text-xs font-medium text-muted-foreground">{recordingOthers()}</h2>
      {others.reverse().map((recording) => (
        <button
          key={recording.id}
          type="button"
          className="-mx-2 flex h-9 w-[calc(100%+1rem)] items-center gap-2 rounded-md px-2 text-row text-muted-foreground outline-ring hover:bg-foreground/7 focus-visible:outline-2"
          onClick={() => void open(recording)}
        >
          <MaterialSymbolIconGraphicEq className="size-4 shrink-0" />
          <span className="flex-1 truncate text-start text-foreground">{recordingNameOf(recording.getSnapshot())}</span>
          <RecordingClock recording={recording} />
        </button>
      ))}
    </section>
  )
}
