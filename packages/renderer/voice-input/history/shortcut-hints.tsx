import type { ReactNode } from 'react'
import * as m from '#renderer/messages/voice-input-history'
import type { VoiceInputActivationShortcut } from '#shared/voice-input-domain/shortcut-chord'
import type { VoiceInputSettingsSnapshot } from '#shared/voice-input-domain/voice-input-settings'
import { ShortcutKeyCaps } from '../key-caps'

function HeldKeys({ keys }: VoiceInputActivationShortcut) {
  return (
    <span className="flex shrink-0 items-center gap-1.5 text-subtle-foreground">
      {m.voiceHistoryHold()}
      <ShortcutKeyCaps keys={keys} size="inline" />
    </span>
  )
}

interface HintRowProps {
  readonly label: string
  readonly description?: string
  readonly control?: ReactNode
}

function HintRow({ label, description, control }: HintRowProps) {
  return (
    <div className="flex min-h-8 items-center gap-3 border-t border-border/70 py-1">
      <span className="shrink-0">{label}</span>
      <span className="min-w-0 flex-1 text-subtle-foreground">{description}</span>
      {control}
    </div>
  )
}

type Shortcuts = Pick<VoiceInputSettingsSnapshot, 'dictationShortcut' | 'assistantShortcut'>

/** Reminds of the keys that begin a take. */
export function ShortcutHints({ dictationShortcut, assistantShortcut }: Shortcuts) {
  return (
    <section className="px-4 text-xs text-muted-foreground">
      <h2 className="text-2xs/6 font-medium tracking-wider text-subtle-foreground uppercase">
        {m.voiceHistoryHintsTitle()}
      </h2>
      <HintRow label={m.voiceHistoryHintDictation()} control={<HeldKeys {...dictationShortcut} />} />
      {assistantShortcut !== null && assistantShortcut.keys.length > 0 && (
        <HintRow label={m.voiceHistoryHintAssistant()} control={<HeldKeys {...assistantShortcut} />} />
      )}
      <HintRow label={m.voiceHistoryHintRewrite()} description={m.voiceHistoryHintRewriteDetail()} />
    </section>
  )
}
