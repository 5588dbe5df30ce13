import { useState } from 'react'
import { readSpeakerIndex } from '#renderer/data/contacts/read-speaker-index'
import { InterfaceIconChevronDown } from '#renderer/icons/workspace-icons'
import { speakerManageContacts, speakerMenu } from '#renderer/messages/audio-workspace'
import { Button } from '#renderer/ui/button'
import { Popover, PopoverContent, PopoverTrigger } from '#renderer/ui/popover'
import { NewSpeakerDialog } from './new-speaker-dialog'
import { ContactDetails } from './speaker-contact-card'
import { SpeakerFace } from './speaker-face'
import { genericSpeakerLabel } from './speaker-label'
import { SpeakerPicker } from './speaker-picker'
import type { Speakers } from './use-speakers'

const CHIP =
  'group/chip -ms-7.5 flex h-6 min-w-0 items-center gap-2.5 rounded-full pe-0.5 font-semibold outline-ring focus-visible:outline-2 focus-visible:outline-offset-2'

/** A row's speaker. It opens the speaker menu, or, when it cannot be assigned, the contact's details. */
export function SpeakerChip({ speakerId, speakers }: { speakerId: string; speakers: Speakers }) {
  const [isOpen, setOpen] = useState(false)
  const [newName, setNewName] = useState<string | null>(null)
  const profile = speakers.profiles.get(speakerId)
  const assignment = readSpeakerIndex(speakerId) === undefined ? undefined : speakers.assignment
  const label = (
    <>
      <SpeakerFace speakerId={speakerId} profile={profile} position={speakers.order.indexOf(speakerId)} />
      <span className="truncate">{profile?.name ?? genericSpeakerLabel(speakerId)}</span>
    </>
  )

  if (assignment === undefined) {
    if (profile === undefined) return <span className={CHIP}>{label}</span>
    return (
      <Popover open={isOpen} onOpenChange={setOpen}>
        <PopoverTrigger className={CHIP}>{label}</PopoverTrigger>
        <PopoverContent data-audio-workspace="" aria-label={profile.name} align="start" className="w-65 p-4">
          <ContactDetails item={profile} />
          {speakers.onManageContacts && (
            <Button
              variant="outline"
              className="mt-3 w-full"
              onClick={() => {
                setOpen(false)
                speakers.onManageContacts?.()
              }}
            >
              {speakerManageContacts()}
            </Button>
          )}
        </PopoverContent>
      </Popover>
    )
  }

  return (
    <>
      <Popover open={isOpen} onOpenChange={setOpen}>
        <PopoverTrigger className={CHIP}>
          {label}
          <InterfaceIconChevronDown className="-ms-2 size-3 shrink-0 text-muted-foreground opacity-0 group-focus-within/row:opacity-100 group-hover/row:opacity-100" />
        </PopoverTrigger>
        <PopoverContent data-audio-workspace="" aria-label={speakerMenu()} align="start" className="w-60 p-0">
          <SpeakerPicker
            speakerId={speakerId}
            speakers={speakers}
            onAssign={(contactId) => void assignment.assignSpeaker({ speakerId, contactId })}
            onNewSpeaker={setNewName}
            onClose={() => setOpen(false)}
          />
        </PopoverContent>
      </Popover>
      {newName !== null && (
        <NewSpeakerDialog
          speakerId={speakerId}
          initialName={newName}
          speakerAssignment={assignment}
          onClose={() => setNewName(null)}
        />
      )}
    </>
  )
}
