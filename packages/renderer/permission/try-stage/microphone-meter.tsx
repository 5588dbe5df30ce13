import { useEffect, useRef } from 'react'
import { InterfaceIconMicrophone } from '#renderer/icons/interface-icons'
import { runEveryFrame } from '#renderer/voice-input/run-every-frame'
import { voiceInputSnapshots } from '#renderer/voice-input/snapshot/voice-input-snapshots'
import { RESTING_LEVEL_METER, stepLevelMeter } from './level-meter'

const BARS = [1, 2, 3, 4, 5, 6, 7, 8, 9, 10]

/** Shows that the microphone hears something. */
export function MicrophoneMeter({ isHeld }: { isHeld: boolean }) {
  const bars = useRef<HTMLSpanElement>(null)

  useEffect(() => {
    const element = bars.current
    if (!isHeld || element === null) return
    let meter = RESTING_LEVEL_METER
    const stop = runEveryFrame(() => {
      meter = stepLevelMeter(meter, isHeld, voiceInputSnapshots.getAudioLevel())
      for (const [index, bar] of [...element.children].entries()) {
        bar.toggleAttribute('data-on', index < meter.level * BARS.length)
      }
    })
    return () => {
      stop()
      for (const bar of element.children) bar.removeAttribute('data-on')
    }
  }, [isHeld])

  return (
    <span className="flex items-center gap-2 rounded-md border border-border bg-card px-2.5 py-1.5">
      <InterfaceIconMicrophone aria-hidden="true" className="size-4 text-muted-foreground" />
      <span ref={bars} aria-hidden="true" className="flex gap-0.5">
        {BARS.map((bar) => (
          <span key={bar} className="h-3 w-1 rounded-full bg-foreground/15 data-on:bg-level" />
        ))}
      </span>
    </span>
  )
}
