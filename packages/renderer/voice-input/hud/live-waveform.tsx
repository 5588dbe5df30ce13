import { useEffect, useRef } from 'react'
import { usePrefersReducedMotion } from '#renderer/ui/motion/reduced-motion'
import { mapRmsToLevel } from '#shared/audio/level'
import { runEveryFrame } from '../run-every-frame'
import { createWaveform, WAVEFORM_HEIGHT, WAVEFORM_WIDTH } from './waveform'

interface LiveWaveformProps {
  readonly isActive: boolean
  readonly getAudioLevel: () => number
}

/** The voice as it is heard, in the colour of the text around it. */
export function LiveWaveform({ isActive, getAudioLevel }: LiveWaveformProps) {
  const bars = useRef<SVGPathElement>(null)
  const reducedMotion = usePrefersReducedMotion()

  useEffect(() => {
    if (!isActive) return
    const waveform = createWaveform(reducedMotion)
    let noiseFloor: number | undefined
    const draw = (elapsedSeconds: number) => {
      // The core measures linear loudness; perception follows decibels above the noise floor.
      const { level, floor } = mapRmsToLevel(getAudioLevel(), noiseFloor)
      noiseFloor = floor
      bars.current?.setAttribute('d', waveform.next(level, elapsedSeconds))
    }
    draw(0)
    return runEveryFrame(draw)
  }, [isActive, getAudioLevel, reducedMotion])

  return (
    <svg aria-hidden="true" width={WAVEFORM_WIDTH} height={WAVEFORM_HEIGHT} className="shrink-0 overflow-visible">
      <path ref={bars} fill="none" stroke="currentColor" strokeWidth="2" strokeLinecap="round" />
    </svg>
  )
}
