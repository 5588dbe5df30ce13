import { openDocumentHandoff } from '#renderer/attachments/preview/document-handoff'
import { detectPreviewKind } from '#renderer/attachments/preview/preview-file'
import { NoteAttachmentsSection } from '#renderer/attachments/section/note-attachments-section'
import { fileNameOfCard } from '#renderer/attachments/section/shown-attachments'
import { buildLocationUrl } from '#renderer/data/notes/map-location'
import type { AttachmentCard, FileCard, LocationCard, NoteAudio, WebCard } from '#renderer/data/notes/model/note'
import { lazyPiece } from '#renderer/foundation/errors/lazy-piece'
import { reportActionFailure } from '#renderer/foundation/errors/report-action-failure'
import { getPlatform } from '#renderer/foundation/platform/platform'
import { resolveAccountFileUrl } from '#renderer/markdown/file-urls/account-file-urls'
import { openWebLink } from '#renderer/markdown/open-web-link'
import { attachmentMapFailed } from '#renderer/messages/attachments'
import { fileOpenFailed } from '#renderer/messages/file-preview'
import { usePageStack } from '#renderer/shell/page-stack'
import { toastApi } from '#renderer/ui/toast-api'
import type { NoteSlotProps } from './note-slots'

const WebLinkDetailPane = lazyPiece(async () => (await import('./web-link-detail-pane')).WebLinkDetailPane)

interface NoteAttachmentsProps extends NoteSlotProps {
  onOpenAudio(audio: NoteAudio): void
  onAddAttachment(): void
}

/** The note's attachments, and what a press on each kind of card opens. */
export function NoteAttachments({
  token,
  noteId,
  note,
  readOnly,
  preview,
  onOpenAudio,
  onAddAttachment,
}: NoteAttachmentsProps) {
  const pageStack = usePageStack()

  function openFile(card: FileCard, opener: HTMLElement): void {
    const fileId = card.deleteHandle?.fileId
    const file = { url: card.url, filename: fileNameOfCard(card), mimeType: card.mimeType ?? '' }
    if (detectPreviewKind(file.mimeType, file.filename) !== 'unsupported') {
      const refreshUrl = fileId
        ? (signal: AbortSignal, force: boolean) => resolveAccountFileUrl(token, fileId, signal, force)
        : undefined
      preview.open({ ...file, refreshUrl }, opener)
      return
    }
    openDocumentHandoff(token, { ...file, fileId, extension: card.fileExt }).catch((error: unknown) => {
      reportActionFailure(error, 'document-handoff', { noteId })
      toastApi.error(fileOpenFailed())
    })
  }

  function openCard(card: AttachmentCard, element: HTMLElement): void {
    const audio = note.audioNotes.find(({ id }) => 'audioId' in card && id === card.audioId)
    if (card.kind === 'file') openFile(card, element)
    else if (card.kind === 'location') openMap(card)
    else if (card.kind === 'web') openLink(card, audio)
    else if (audio !== undefined) onOpenAudio(audio)
  }

  function openLink(card: WebCard, audio: NoteAudio | undefined): void {
    const pane = { card, audio, noteId, noteTitle: note.meta.title, allowMemoEditing: !readOnly }
    pageStack.push({
      id: `web-link:${card.id}`,
      render: (close) => <WebLinkDetailPane {...pane} onClose={close} />,
    })
  }

  return (
    <NoteAttachmentsSection
      {...{ token, noteId, note, onAddAttachment }}
      canEditAttachments={!readOnly}
      onCardPress={openCard}
    />
  )
}

function openMap(card: LocationCard): void {
  const url = buildLocationUrl(card)
  if (url === null) return
  const { env, system } = getPlatform()
  if (env.target === 'web') openWebLink(url)
  else system.openExternal(url).catch(() => toastApi.error(attachmentMapFailed()))
}
