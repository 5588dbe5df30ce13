/*
 * Draws a seek slider over the buffered ranges, with the elapsed and remaining time and a button
 * for the next playback rate below it. During a drag a local value stands in for the clock's time,
 * and `onSeek` is called only when the slider commits, so the audio does not jump along with the
 * pointer. The thumb and both time labels use the same clamped position and therefore agree.
 */
import { Slider } from '@base-ui/react/slider'
import { useState } from 'react'
import {
  formatPlaybackRate,
  formatPlaybackRemaining,
  formatPlaybackTime,
  nextPlaybackRate,
} from '#renderer/data/notes/formats'
import * as m from '#renderer/messages/audio-workspace'
import { Button } from '#renderer/ui/button'
import { clamp } from '#shared/geometry/clamp'
import type { BufferedRange } from './playback-clock'

interface PlayerSeekBarProps {
  currentTimeSeconds: number
  durationSeconds: number
  playbackRate: number
  isBuffering: boolean
  bufferedRanges: readonly BufferedRange[]
  onSeek(seconds: number): void
  onPlaybackRateChange(rate: number): void
}

export function PlayerSeekBar({
  playbackRate,
  isBuffering,
  onSeek,
  onPlaybackRateChange,
  ...props
}: PlayerSeekBarProps) {
  // Null means that nobody is dragging and the clock's time is shown. 0 is a real position, which
  // is why the fallback below uses `??`.
  const [scrubSeconds, setScrubSeconds] = useState<number | null>(null)
  const duration = Math.max(0, props.durationSeconds)
  // With a duration of 60, a clock time of 60.4 shows as 60. With a duration of 0 the position is
  // 0 and the slider is disabled.
  const position = clamp(scrubSeconds ?? props.currentTimeSeconds, 0, duration)
  const rate = formatPlaybackRate(playbackRate)

  // From here on the thumb follows the clock again, so it stays where it was dropped only if
  // `onSeek` moves the clock's time.
  function commit(seconds: number): void {
    setScrubSeconds(null)
    onSeek(seconds)
  }

  // `|| undefined` leaves the data attributes out when false, because the classes match on their
  // presence and React would write out "false". The slider's maximum is at least 1, so its range
  // is never empty. Losing the pointer capture clears the local value without seeking, so a
  // broken-off drag does not hold the thumb in place.
  return (
    <div
      data-scrubbing={scrubSeconds !== null || undefined}
      data-buffering={isBuffering || undefined}
      className="group/seek -my-0.5 min-w-28 flex-1 px-1"
    >
      <Slider.Root
        value={position}
        max={Math.max(1, duration)}
        step={1}
        disabled={duration === 0}
        aria-label={m.audioSeek()}
        onValueChange={setScrubSeconds}
        onValueCommitted={commit}
        onLostPointerCapture={() => setScrubSeconds(null)}
      >
        <Slider.Control
          data-slot="seek-control"
          className="flex h-4.5 cursor-pointer touch-none items-center select-none data-disabled:cursor-default"
        >
          <Slider.Track data-slot="slider-track" className="h-1 w-full rounded-full bg-foreground/12">
            <BufferedRanges ranges={props.bufferedRanges} duration={duration} />
            <Slider.Indicator
              data-slot="slider-indicator"
              className="rounded-full bg-brand motion-safe:group-data-buffering/seek:animate-pulse motion-safe:group-data-buffering/seek:[animation-duration:1.4s]"
            />
            <Slider.Thumb
              data-slot="slider-thumb"
              aria-label={m.audioSeek()}
              getAriaValueText={() => formatPlaybackTime(position)}
              className="size-3 rounded-full bg-brand opacity-0 outline-ring transition-opacity duration-control group-hover/seek:opacity-100 group-data-buffering/seek:opacity-100 group-data-scrubbing/seek:opacity-100 has-focus-visible:opacity-100 has-focus-visible:outline-2 has-focus-visible:outline-offset-2 data-disabled:invisible"
            />
          </Slider.Track>
        </Slider.Control>
      </Slider.Root>
      <div className="grid h-4.5 grid-cols-[1fr_auto_1fr] items-center text-xs text-muted-foreground tabular-nums">
        <span>{formatPlaybackTime(position)}</span>
        <Button
          variant="ghost"
          size="xs"
          aria-label={`${m.audioRate()} ${rate}`}
          title={m.audioRateTitle({ speed: rate })}
          className="min-w-11 text-xs font-normal"
          onClick={() => onPlaybackRateChange(nextPlaybackRate(playbackRate))}
        >
          {rate}
        </Button>
        <span className="text-end">{formatPlaybackRemaining(position, duration)}</span>
      </div>
    </div>
  )
}

function BufferedRanges({ ranges, duration }: { ranges: readonly BufferedRange[]; duration: number }) {
  return ranges.map((range) => {
    const start = clamp(range[0], 0, duration)
    // The clamped start is the lower bound, so the width cannot be negative. With a duration of
    // 100, [20, 130] becomes 20 to 100, drawn at left 20% with a width of 80%.
    const end = clamp(range[1], start, duration)
    // An empty range draws nothing. This also keeps a duration of 0 out of the divisions, since
    // both ends are then 0.
    return (
      end > start && (
        <span
          key={`${start.toFixed(1)}-${end.toFixed(1)}`}
          aria-hidden="true"
          className="absolute inset-y-0 rounded-full bg-foreground/16"
          style={{ left: `${(start / duration) * 100}%`, width: `${((end - start) / duration) * 100}%` }}
        />
      )
    )
  })
}
