import { useSyncExternalStore } from 'react'
import { MaterialSymbolIconPause, MaterialSymbolIconPlayArrow } from '#renderer/icons/audio-icons'
import * as m from '#renderer/messages/audio-workspace'
import { Button } from '#renderer/ui/button'
import type { AudioPlayback } from './audio-playback'
import { PlayerSeekBar } from './player-seek-bar'

interface ClockedNotePlayerBarProps {
  playback: AudioPlayback
  durationSeconds: number
  canPlay: boolean
  /** False while another button of the bar is the main action. */
  isPrimary: boolean
  onSeek(seconds: number): void
}

/** The play button and the seek bar. This is the only component that re-renders on every tick of the clock. */
export function ClockedNotePlayerBar({
  playback,
  durationSeconds,
  canPlay,
  isPrimary,
  onSeek,
}: ClockedNotePlayerBarProps) {
  const { currentTime, isPlaying, ...snapshot } = useSyncExternalStore(
    playback.clock.subscribe,
    playback.clock.getSnapshot,
  )
  const Icon = isPlaying ? MaterialSymbolIconPause : MaterialSymbolIconPlayArrow
  return (
    <>
      <Button
        variant={isPrimary ? 'default' : 'secondary'}
        size="icon-lg"
        aria-label={isPlaying ? m.audioPause() : m.audioPlay()}
        aria-keyshortcuts="Space"
        disabled={!canPlay}
        className="rounded-full"
        onClick={playback.toggle}
      >
        <Icon className="size-4.5" />
      </Button>
      <PlayerSeekBar
        {...snapshot}
        currentTimeSeconds={currentTime}
        durationSeconds={durationSeconds}
        onSeek={onSeek}
        onPlaybackRateChange={playback.setRate}
      />
    </>
  )
}
