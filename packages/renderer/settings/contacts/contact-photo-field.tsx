import { useEffect, useRef, useState } from 'react'
import { formatBytes } from '#renderer/foundation/browser/format'
import * as m from '#renderer/messages/contacts'
import { settingsPictureRefused } from '#renderer/messages/settings'
import { ContactAvatar } from '#renderer/notes/contacts/contact-avatar'
import { Button } from '#renderer/ui/button'
import { toastApi } from '#renderer/ui/toast-api'
import { isUsablePicture, MAX_PICTURE_BYTES, PICTURE_TYPES } from '../picture-file'
import type { PhotoChange } from './contact-photo'

function useObjectUrl(file: File | null | undefined): string | undefined {
  const [url, setUrl] = useState<string>()
  useEffect(() => {
    if (!file) return
    const created = URL.createObjectURL(file)
    setUrl(created)
    return () => {
      URL.revokeObjectURL(created)
      setUrl(undefined)
    }
  }, [file])
  return url
}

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
  const shown = photo === undefined ? storedPhoto : preview

  async function takeFile(field: HTMLInputElement): Promise<void> {
    const file = field.files?.[0]
    // Otherwise choosing the same file again raises no event.
    field.value = ''
    if (file === undefined) return
    if (await isUsablePicture(file)) onChange(file)
    else toastApi.error(settingsPictureRefused({ size: formatBytes(MAX_PICTURE_BYTES) }))
  }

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
      <input
        ref={input}
        hidden
        type="file"
        accept={PICTURE_TYPES.join()}
        onChange={(event) => void takeFile(event.target)}
      />
    </div>
  )
}
