import { formatDuration } from '#renderer/foundation/browser/format'
import { useStore } from '#renderer/foundation/browser/use-store'
import { MaterialSymbolIconPause, MaterialSymbolIconPlayArrow } from '#renderer/icons/audio-icons'
import {
  voiceHistoryAudioGone,
  voiceHistoryPause,
  voiceHistoryPlay,
  voiceHistoryPosition,
} from '#renderer/messages/voice-input-history'
import { Button } from '#renderer/ui/button'
import { Slider } from '#renderer/ui/slider'
import type { HistoryPlayer } from './history-player'

interface InlineAudioProps {
  readonly entryId: string
  readonly durationMs: number
  readonly disabled: boolean
  readonly player: HistoryPlayer
}

/** The recording of a take that has no text. */
export function InlineAudio({ entryId, durationMs, disabled, player }: InlineAudioProps) {
  const { store, play, pause, seek } = player
  const state = useStore(store)

  const own = state.entryId === entryId ? state : null
  const isPlaying = own?.status === 'playing'
  const durationSeconds = durationMs / 1000
  const positionSeconds = Math.min(own?.positionSeconds ?? 0, durationSeconds)

  if (own?.status === 'unavailable') return <p className="text-xs text-muted-foreground">{voiceHistoryAudioGone()}</p>
  return (
    <div className="flex max-w-90 items-center gap-2.5">
      <Button
        variant="secondary"
        size="icon"
        className="rounded-full"
        disabled={disabled}
        aria-label={isPlaying ? voiceHistoryPause() : voiceHistoryPlay()}
        onClick={() => (isPlaying ? pause() : void play(entryId))}
      >
        {isPlaying ? (
          <MaterialSymbolIconPause className="size-4.5" />
        ) : (
          <MaterialSymbolIconPlayArrow className="size-4.5" />
        )}
      </Button>
      <Slider
        label={voiceHistoryPosition()}
        valueText={formatDuration(positionSeconds)}
        className="**:data-[slot=slider-indicator]:bg-brand **:data-[slot=slider-thumb]:size-2.5 **:data-[slot=slider-thumb]:border-0 **:data-[slot=slider-thumb]:bg-brand"
        disabled={disabled}
        min={0}
        max={durationSeconds}
        step={0.1}
        value={positionSeconds}
        onValueChange={(seconds) => void seek(entryId, seconds)}
      />
      <span className="shrink-0 text-xs text-muted-foreground tabular-nums">
        {formatDuration(positionSeconds)} / {formatDuration(durationSeconds)}
      </span>
    </div>
  )
}
