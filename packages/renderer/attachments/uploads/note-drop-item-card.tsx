import { Spinner } from '#renderer/ui/spinner'
import { fileKindOf } from '#shared/files/file-kind'
import { AlertGlyph } from '../attachment-glyphs'
import {
  Attachment,
  AttachmentContent,
  AttachmentDescription,
  AttachmentMedia,
  AttachmentTitle,
} from '../cards/attachment-primitives'
import { FileTypeIcon } from '../preview/file-type-icon'
import { describeUpload } from './describe-upload'
import type { UploadItem } from './upload-items'

const CARD_STATES = {
  queued: 'idle',
  uploading: 'uploading',
  attaching: 'processing',
  complete: 'done',
  failed: 'error',
} as const

export function NoteDropItemCard({ item }: { item: UploadItem }) {
  const state = item.status === 'failed' && item.error === null ? 'idle' : CARD_STATES[item.status]
  const { name, type } = item.file
  const description = describeUpload(item)
  return (
    <Attachment state={state} className="w-full">
      <AttachmentMedia>
        {(state === 'uploading' || state === 'processing') && <Spinner />}
        {state === 'error' && <AlertGlyph />}
        {(state === 'idle' || state === 'done') && <FileTypeIcon kind={fileKindOf(name, type)} size={24} />}
      </AttachmentMedia>
      <AttachmentContent>
        <AttachmentTitle data-tip={name}>{name}</AttachmentTitle>
        <AttachmentDescription data-tip={description}>{description}</AttachmentDescription>
      </AttachmentContent>
    </Attachment>
  )
}
