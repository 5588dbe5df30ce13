import type { Ref } from 'react'
import { formatBytes } from '#renderer/foundation/browser/format'
import { settingsPictureRefused } from '#renderer/messages/settings'
import { FileInput } from '#renderer/ui/file-input'
import { toastApi } from '#renderer/ui/toast-api'
import { isUsablePicture, MAX_PICTURE_BYTES, PICTURE_TYPES } from './picture-file'

/** A file input for somebody's picture. */
export function PictureInput({ ref, onPick }: { ref: Ref<HTMLInputElement>; onPick(picture: File): void }) {
  async function take(file: File): Promise<void> {
    if (await isUsablePicture(file)) onPick(file)
    else toastApi.error(settingsPictureRefused({ size: formatBytes(MAX_PICTURE_BYTES) }))
  }

  return <FileInput ref={ref} accept={PICTURE_TYPES.join()} onPick={([file]) => void take(file)} />
}
