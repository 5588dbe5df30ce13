/*
 * Renders a card that invites the user to try dictation, with a button that calls the given
 * callback and a decorative drawing beside it. The card holds no state.
 */
import {
  voiceSettingsTry,
  voiceSettingsTryDetail,
  voiceSettingsTryTitle,
} from '#renderer/messages/voice-input-settings'
import { SettingsCard } from '#renderer/shell/settings-parts/section-block'
import { Button } from '#renderer/ui/button'

/** A sheet of text with the capsule in front of it. */
function DictationPicture() {
  // Later shapes cover earlier ones, so the capsule must come after the sheet: it starts at y 76,
  // while the sheet ends at 90. Its radius of 17 is half its height, which makes the ends round.
  // The bars are centred on y 93, the middle of the capsule; the first runs from 91 to 95. The
  // picture is hidden from assistive technology and in narrow containers.
  return (
    <svg
      aria-hidden="true"
      width="176"
      height="118"
      viewBox="0 0 176 118"
      fill="none"
      strokeLinecap="round"
      className="shrink-0 @max-2xl:hidden"
    >
      <rect x="24" y="6" width="128" height="84" rx="9" className="fill-background stroke-border" />
      <path d="M40 26h70M40 40h92M40 54h54" strokeWidth="4" className="stroke-foreground/22" />
      <path d="M102 47v14" strokeWidth="2" className="stroke-ring" />
      <rect x="40" y="76" width="96" height="34" rx="17" className="fill-hud stroke-hud-line" />
      <path
        d="M58 91v4M64 88v10M70 84v18M76 89v8M82 86v14M88 90v6M94 85v16M100 88v10M106 91v4M112 87v12M118 91v4"
        strokeWidth="2.6"
        className="stroke-hud-foreground"
      />
    </svg>
  )
}

export function VoiceKeyboardTryCard({ onTry }: { onTry: () => void }) {
  return (
    <SettingsCard className="flex items-center gap-4 py-4.5">
      <div className="min-w-0 flex-1">
        <h2 className="font-serif text-lg font-semibold">{voiceSettingsTryTitle()}</h2>
        <p className="mt-1 mb-3.5 max-w-[40ch] text-row text-muted-foreground">{voiceSettingsTryDetail()}</p>
        <Button size="lg" className="rounded-full px-4" onClick={onTry}>
          {voiceSettingsTry()}
        </Button>
      </div>
      <DictationPicture />
    </SettingsCard>
  )
}
