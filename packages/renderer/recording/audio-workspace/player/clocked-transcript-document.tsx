/*
 * Turns the clock's time into the id of the active part and hands it to the transcript.
 */
import { useSyncExternalStore } from 'react'
import { findActivePartId } from '../transcript/segments'
import { TranscriptDocument, type TranscriptDocumentProps } from '../transcript/transcript-document'
import type { PlaybackClock } from './playback-clock'

type ClockedTranscriptDocumentProps = Omit<TranscriptDocumentProps, 'activePartId'> & { clock: PlaybackClock }

/** Re-renders the transcript only when another sentence starts playing. */
export function ClockedTranscriptDocument({ clock, ...props }: ClockedTranscriptDocumentProps) {
  // The snapshot is the id and not the time: ticks at 3.1 and 3.4 within one sentence give the
  // same id, so React skips the render.
  const activePartId = useSyncExternalStore(clock.subscribe, () =>
    findActivePartId(props.document.segments, clock.getSnapshot().currentTime),
  )
  return <TranscriptDocument {...props} activePartId={activePartId} />
}
