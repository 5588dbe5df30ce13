import { useRef } from 'react'
import { formatBytes } from '#renderer/foundation/browser/format'
import * as m from '#renderer/messages/settings'
import { isUsablePicture, MAX_PICTURE_BYTES, PICTURE_TYPES } from '#renderer/settings/picture-file'
import { Button } from '#renderer/ui/button'
import { Spinner } from '#renderer/ui/spinner'
import { toastApi } from '#renderer/ui/toast-api'
import { UserAvatar } from '#renderer/ui/user-avatar'
import { ProfileInfoRow } from './profile-info-row'

interface ProfilePictureRowProps {
  readonly name: string
  readonly avatar: string | undefined
  readonly isUploading: boolean
  readonly onUpload: (picture: File) => void
}

export function ProfilePictureRow({ name, avatar, isUploading, onUpload }: ProfilePictureRowProps) {
  const input = useRef<HTMLInputElement>(null)
  const size = formatBytes(MAX_PICTURE_BYTES)

  async function takeFile(field: HTMLInputElement): Promise<void> {
    const file = field.files?.[0]
    // Otherwise choosing the same file again raises no event.
    field.value = ''
    if (file === undefined) return
    if (await isUsablePicture(file)) onUpload(file)
    else toastApi.error(m.settingsPictureRefused({ size }))
  }

  const action = (
    <>
      <UserAvatar src={avatar} alt={name} size={36} className="me-1" />
      <Button variant="outline" disabled={isUploading} onClick={() => input.current?.click()}>
        {isUploading && <Spinner data-icon="inline-start" className="size-3.5" />}
        {m.settingsChangePicture()}
      </Button>
      <input
        ref={input}
        hidden
        type="file"
        accept={PICTURE_TYPES.join()}
        onChange={(event) => void takeFile(event.target)}
      />
    </>
  )
  return <ProfileInfoRow label={m.settingsPicture()} value={m.settingsPictureRule({ size })} action={action} />
}
