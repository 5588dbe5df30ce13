import { useRef } from 'react'
import { formatBytes } from '#renderer/foundation/browser/format'
import * as m from '#renderer/messages/settings'
import { Button } from '#renderer/ui/button'
import { Spinner } from '#renderer/ui/spinner'
import { UserAvatar } from '#renderer/ui/user-avatar'
import { MAX_PICTURE_BYTES } from '../picture-file'
import { PictureInput } from '../picture-input'
import { ProfileInfoRow } from './profile-info-row'

interface ProfilePictureRowProps {
  readonly name: string
  readonly avatar: string | undefined
  readonly isUploading: boolean
  readonly onUpload: (picture: File) => void
}

export function ProfilePictureRow({ name, avatar, isUploading, onUpload }: ProfilePictureRowProps) {
  const input = useRef<HTMLInputElement>(null)
  const action = (
    <>
      <UserAvatar src={avatar} alt={name} size={36} className="me-1" />
      <Button variant="outline" disabled={isUploading} onClick={() => input.current?.click()}>
        {isUploading && <Spinner data-icon="inline-start" className="size-3.5" />}
        {m.settingsChangePicture()}
      </Button>
      <PictureInput ref={input} onPick={onUpload} />
    </>
  )
  const rule = m.settingsPictureRule({ size: formatBytes(MAX_PICTURE_BYTES) })
  return <ProfileInfoRow label={m.settingsPicture()} value={rule} action={action} />
}
