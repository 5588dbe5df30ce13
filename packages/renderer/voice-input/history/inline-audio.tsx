import { useQuery } from '@tanstack/react-query'
import { createContext, type Dispatch, type SetStateAction, useContext, useEffect } from 'react'
import { formatDuration } from '#renderer/foundation/browser/format'
import { useObjectUrl } from '#renderer/foundation/browser/use-object-url'
import { getDesktopBridge } from '#renderer/foundation/platform/desktop-bridge'
import { unwrapIpcResult } from '#renderer/foundation/platform/ipc-result'
import { MaterialSymbolIconPlayArrow } from '#renderer/icons/audio-icons'
import { voiceHistoryAudioGone, voiceHistoryPlay } from '#renderer/messages/voice-input-history'
import { RecordingPlaybackBar } from '#renderer/recording/player/recording-audio-player'
import { Button } from '#renderer/ui/button'

/** The entry whose recording is open. There is one at most, so that one plays at a time. */
type OpenEntry = readonly [entryId: string | null, set: Dispatch<SetStateAction<string | null>>]
export const OpenEntryContext = createContext<OpenEntry>([null, () => {}])

async function loadRecording(entryId: string): Promise<Blob | null> {
  const reply = await getDesktopBridge()?.voiceInput.getHistoryAudio(entryId)
  const recording = reply ? unwrapIpcResult(reply) : null
  return recording && new Blob([new Uint8Array(recording.bytes)], { type: recording.mimeType })
}

/** The recording of a take that has no text. */
export function InlineAudio({ entryId, durationMs }: { entryId: string; durationMs: number }) {
  const [openEntryId, setOpenEntryId] = useContext(OpenEntryContext)
  const isOpen = openEntryId === entryId
  const { data, isError } = useQuery({
    queryKey: ['voice-input', 'history-audio', entryId],
    queryFn: () => loadRecording(entryId),
    enabled: isOpen,
    retry: false,
    gcTime: 0,
  })
  const src = useObjectUrl(isOpen ? data : null)
  const close = () => setOpenEntryId((current) => (current === entryId ? null : current))

  // It does not begin to play again after a retry, which takes its place.
  // biome-ignore lint/correctness/useExhaustiveDependencies: an entry's row is never given to another one
  useEffect(() => close, [])

  if (data === null || isError) return <p className="text-xs text-muted-foreground">{voiceHistoryAudioGone()}</p>
  if (src) return <RecordingPlaybackBar autoPlay src={src} onError={close} />
  return (
    <div className="flex items-center gap-3 text-xs text-muted-foreground tabular-nums">
      <Button
        variant="secondary"
        size="icon-lg"
        aria-label={voiceHistoryPlay()}
        onClick={() => setOpenEntryId(entryId)}
      >
        <MaterialSymbolIconPlayArrow />
      </Button>
      {formatDuration(durationMs / 1000)}
    </div>
  )
}
