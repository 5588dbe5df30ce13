/*
 * Lets the user pick, preview and remove a contact's photo. The component holds no choice of its
 * own: a picked file or a removal goes out through `onChange` and comes back as `photo`. The
 * visible button opens the file picker by clicking the picture input through a ref.
 */
import { useRef } from 'react'
import { ContactAvatar } from '#renderer/data/contacts/contact-avatar'
import { useObjectUrl } from '#renderer/foundation/browser/use-object-url'
import * as m from '#renderer/messages/contacts'
import { Button } from '#renderer/ui/button'
import { PictureInput } from '../picture-input'
import type { PhotoChange } from './contact-photo'

interface ContactPhotoFieldProps {
  readonly name: string
  readonly storedPhoto: string | undefined
  readonly photo: PhotoChange<File>
  readonly disabled: boolean
  readonly onChange: (photo: PhotoChange<File>) => void
}

export function ContactPhotoField({ name, storedPhoto, photo, disabled, onChange }: ContactPhotoFieldProps) {
  const input = useRef<HTMLInputElement>(null)
  const preview = useObjectUrl(photo)
  // Only undefined falls back to the stored photo. A null goes through `preview` instead, so a
  // photo marked for removal does not reappear.
  const shown = photo === undefined ? storedPhoto : preview

  return (
    <div className="flex items-center gap-3">
      <ContactAvatar size="xl" name={name} photo={shown} />
      <Button variant="outline" disabled={disabled} onClick={() => input.current?.click()}>
        {m.contactChoosePhoto()}
      </Button>
      {shown && (
        <Button variant="ghost" disabled={disabled} onClick={() => onChange(storedPhoto ? null : undefined)}>
          {m.contactRemovePhoto()}
        </Button>
      )}
      <PictureInput ref={input} onPick={onChange} />
    </div>
  )
}
