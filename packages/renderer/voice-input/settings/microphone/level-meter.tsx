import { voiceSettingsInputLevel } from '#renderer/messages/voice-input-settings'

const BARS = [1, 2, 3, 4, 5, 6, 7, 8, 9, 10]

/** `level` runs from 0 to 1. */
export function MicrophoneLevelMeter({ level }: { level: number }) {
  return (
    <span role="img" aria-label={voiceSettingsInputLevel()} className="flex shrink-0 gap-0.5">
      {BARS.map((bar) => (
        <span
          key={bar}
          data-lit={level >= bar / BARS.length || undefined}
          className="h-2 w-0.75 rounded-[1px] bg-input transition-colors duration-75 data-lit:bg-level"
        />
      ))}
    </span>
  )
}
