import { Fragment, type ReactNode } from 'react'
import * as m from '#renderer/messages/voice-input-history'
import { Kbd } from '#renderer/ui/kbd'
import type { VoiceInputSettingsSnapshot } from '#shared/voice-input-domain/voice-input-settings'
import { getActivationShortcutLabels } from '../shortcut-labels'

function KeyChips({ labels }: { labels: readonly string[] }) {
  return (
    <span className="flex shrink-0 items-center gap-1 text-xs text-muted-foreground">
      <span className="me-0.5">{m.voiceHistoryHold()}</span>
      {labels.map((label, index) => (
        <Fragment key={label}>
          {index > 0 && '+'}
          <Kbd>{label}</Kbd>
        </Fragment>
      ))}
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
    <div className="flex items-center gap-4 border-border py-2.5 not-first:border-t">
      <div className="min-w-0 flex-1">
        <div className="text-row">{label}</div>
        {description && <p className="text-xs text-muted-foreground">{description}</p>}
      </div>
      {control}
    </div>
  )
}

type Shortcuts = Pick<VoiceInputSettingsSnapshot, 'dictationShortcut' | 'assistantShortcut'>

/** Reminds of the keys that begin a take. */
export function ShortcutHints({ dictationShortcut, assistantShortcut }: Shortcuts) {
  return (
    <section>
      <h2 className="pb-2 text-2xs font-semibold tracking-wider text-muted-foreground uppercase">
        {m.voiceHistoryHintsTitle()}
      </h2>
      <HintRow
        label={m.voiceHistoryHintDictation()}
        control={<KeyChips labels={getActivationShortcutLabels(dictationShortcut)} />}
      />
      {assistantShortcut !== null && assistantShortcut.keys.length > 0 && (
        <HintRow
          label={m.voiceHistoryHintAssistant()}
          control={<KeyChips labels={getActivationShortcutLabels(assistantShortcut)} />}
        />
      )}
      <HintRow label={m.voiceHistoryHintRewrite()} description={m.voiceHistoryHintRewriteDetail()} />
    </section>
  )
}
