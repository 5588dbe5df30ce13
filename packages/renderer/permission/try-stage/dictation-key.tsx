import { voiceTryKeyPlace } from '#renderer/messages/voice-input-try'
import { Popover, PopoverContent, PopoverTrigger } from '#renderer/ui/popover'
import { getActivationShortcutLabels } from '#renderer/voice-input/shortcut-labels'
import type { VoiceInputActivationShortcut } from '#shared/voice-input-domain/shortcut-chord'

const CAP = [
  'inline-flex h-8 min-w-8 items-center justify-center gap-1.5 rounded-md border border-b-3 border-input/50 bg-card px-2.5 text-row font-medium',
  'transition-[translate,border-width,background-color] duration-press motion-reduce:transition-none',
  'data-pressed:translate-y-0.5 data-pressed:border-b data-pressed:bg-accent',
].join(' ')

interface DictationKeyProps {
  readonly shortcut: VoiceInputActivationShortcut
  readonly isPressed: boolean
}

/** The keys to hold, which move with the real ones. A picture shows where the fn key is. */
export function DictationKey({ shortcut, isPressed }: DictationKeyProps) {
  const labels = getActivationShortcutLabels(shortcut)
  const pressed = isPressed || undefined
  if (labels.join() !== 'fn') {
    return labels.map((label) => (
      <kbd key={label} data-pressed={pressed} className={CAP}>
        {label}
      </kbd>
    ))
  }
  return (
    <Popover>
      <PopoverTrigger openOnHover delay={150} data-pressed={pressed} className={CAP}>
        fn
        <img src="/assets/permission/globe.svg" alt="" width="16" height="16" />
      </PopoverTrigger>
      <PopoverContent>
        <img src="/assets/permission/fn-key.png" alt="" width="264" className="mb-2 w-full" />
        <p>{voiceTryKeyPlace()}</p>
      </PopoverContent>
    </Popover>
  )
}
