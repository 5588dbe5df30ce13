import { avatarInitialOf, ContactAvatar } from '#renderer/data/contacts/contact-avatar'
import { speakerNumberOf } from './speaker-label'
import type { SpeakerProfile } from './speaker-profiles'

const TONES = ['woad', 'verdigris', 'heather', 'walnut']

interface SpeakerFaceProps {
  speakerId: string
  profile: SpeakerProfile | undefined
  /** Counts the speakers from 0, and chooses the colour. */
  position: number
}

export function SpeakerFace({ speakerId, profile, position }: SpeakerFaceProps) {
  if (profile?.photo) return <ContactAvatar name={profile.name} photo={profile.photo} className="size-5 text-2xs" />
  const tone = `var(--memo-${TONES[position % TONES.length]})`
  return (
    <span
      aria-hidden="true"
      className="grid size-5 shrink-0 place-items-center rounded-full text-2xs leading-none font-semibold select-none"
      style={{
        color: `color-mix(in srgb, ${tone} 70%, var(--foreground))`,
        background: `color-mix(in srgb, ${tone} 18%, transparent)`,
      }}
    >
      {profile ? avatarInitialOf(profile.name) : (speakerNumberOf(speakerId) ?? '?')}
    </span>
  )
}
