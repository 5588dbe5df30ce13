import type { ComponentProps } from 'react'
import { InterfaceIconLock } from '#renderer/icons/interface-icons'
import { voiceHistorySecureInput } from '#renderer/messages/voice-input-history'
import { joinClassNames } from '#renderer/ui/join-class-names'
import './secure-input-banner.css'

interface VoiceInputSecureInputBannerProps extends ComponentProps<'div'> {
  /** Secure input reserves all keys for one application, so the voice keyboard's shortcut is not seen. */
  active?: boolean
}

/** It is read out through a region that is always there, so once each time it appears. */
export function VoiceInputSecureInputBanner({ active = true, className, ...props }: VoiceInputSecureInputBannerProps) {
  return (
    <>
      <output data-slot="voice-input-secure-input-live" aria-live="polite" aria-atomic="true" className="sr-only">
        {active && voiceHistorySecureInput()}
      </output>
      {active && (
        <div
          data-slot="voice-input-secure-input-banner"
          aria-hidden="true"
          className={joinClassNames(
            'secure-input-banner flex gap-2 rounded-md bg-warning-mark/12 px-2.5 py-2 text-xs text-warning',
            className,
          )}
          {...props}
        >
          <InterfaceIconLock className="size-4 shrink-0" />
          {voiceHistorySecureInput()}
        </div>
      )}
    </>
  )
}
