import { useRef, useState } from 'react'
import { formatPlaybackRate, nextPlaybackRate } from '#renderer/data/notes/formats'
import { MaterialSymbolIconPause, MaterialSymbolIconPlayArrow } from '#renderer/icons/audio-icons'
import { recordingPause } from '#renderer/messages/recording'
import { recordingPlay, recordingPlaybackRate, recordingSeek } from '#renderer/messages/recording-finish'
import { Button } from '#renderer/ui/button'
import { AnimatedIconSwap } from '#renderer/ui/motion/animated-icon-swap'
import { Slider } from '#renderer/ui/slider'
import { formatRecordingPosition, formatRecordingRemaining, toKnownDuration } from './playback-times'

interface RecordingPlaybackSeekProps {
  /** In seconds, like the duration. */
  position: number
  duration: number
  onSeek(seconds: number): void
}

/** Seeks while it is dragged: local audio answers at once. */
export function RecordingPlaybackSeek({ position, duration, onSeek }: RecordingPlaybackSeekProps) {
  const max = duration > 0 ? duration : 1
  return (
    <Slider
      label={recordingSeek()}
      valueText={formatRecordingPosition(position, duration)}
      max={max}
      step={duration > 0 && duration < 2 ? 0.01 : 0.05}
      largeStep={5}
      disabled={duration <= 0}
      value={Math.min(position, max)}
      onValueChange={(value) => onSeek(Math.min(value, duration))}
    />
  )
}

interface RecordingPlaybackBarProps {
  src: string
  /** For a bar that takes the place of the button that was pressed to play. */
  autoPlay?: boolean
  onError(): void
}

export function RecordingPlaybackBar({ src, autoPlay, onError }: RecordingPlaybackBarProps) {
  const element = useRef<HTMLAudioElement>(null)
  const [media, setMedia] = useState({ position: 0, duration: 0, rate: 1, isPlaying: false })
  const { position, duration, rate, isPlaying } = media

  function readMedia(): void {
    if (element.current === null) return
    const { currentTime, duration, playbackRate, paused } = element.current
    setMedia({ position: currentTime, duration: toKnownDuration(duration), rate: playbackRate, isPlaying: !paused })
  }

  function change(values: { currentTime: number } | { playbackRate: number }): void {
    if (element.current) Object.assign(element.current, values)
    readMedia()
  }

  function togglePlayback(): void {
    if (isPlaying) element.current?.pause()
    // A pause interrupts the start, and a real failure raises the element's error event.
    else element.current?.play().catch(readMedia)
  }

  return (
    <div className="flex items-center gap-3 text-xs text-muted-foreground tabular-nums">
      {/* biome-ignore lint/a11y/useMediaCaption: the recording has no transcript yet */}
      <audio
        ref={element}
        src={src}
        autoPlay={autoPlay}
        preload="metadata"
        onDurationChange={readMedia}
        onTimeUpdate={readMedia}
        onPlay={readMedia}
        onPause={readMedia}
        onError={onError}
      />
      <Button
        autoFocus={autoPlay}
        size="icon-lg"
        aria-label={isPlaying ? recordingPause() : recordingPlay()}
        onClick={togglePlayback}
      >
        <AnimatedIconSwap swapKey={String(isPlaying)}>
          {isPlaying ? <MaterialSymbolIconPause /> : <MaterialSymbolIconPlayArrow />}
        </AnimatedIconSwap>
      </Button>
      <span>{formatRecordingPosition(position, duration)}</span>
      <RecordingPlaybackSeek {...{ position, duration }} onSeek={(currentTime) => change({ currentTime })} />
      <span className="whitespace-nowrap">{formatRecordingRemaining(position, duration)}</span>
      <Button
        variant="ghost"
        className="w-11"
        aria-label={`${recordingPlaybackRate()} ${formatPlaybackRate(rate)}`}
        onClick={() => change({ playbackRate: nextPlaybackRate(rate) })}
      >
        {formatPlaybackRate(rate)}
      </Button>
    </div>
  )
}
