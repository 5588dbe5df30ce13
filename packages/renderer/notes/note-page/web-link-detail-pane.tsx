import { useQuery } from '@tanstack/react-query'
import { OpenOutsideGlyph } from '#renderer/attachments/attachment-glyphs'
import type { NoteAudio, WebCard } from '#renderer/data/notes/model/note'
import { noteDetailQuery } from '#renderer/data/notes/note-queries'
import { useAccessToken } from '#renderer/foundation/session/session'
import { openWebLink } from '#renderer/markdown/open-web-link'
import { NoteSurface, NoteSurfaceBody } from '#renderer/memos/note-frame/note-surface'
import * as m from '#renderer/messages/attachments'
import { AudioWorkspace } from '#renderer/recording/audio-workspace/audio-workspace'
import { AudioWorkspaceHeader } from '#renderer/recording/audio-workspace/audio-workspace-header'
import { AudioSummaryView } from '#renderer/recording/audio-workspace/transcript/audio-summary-view'
import { SurfaceHeaderIconButton } from '#renderer/ui/surface-header'
import { Tabs, TabsList, TabsPanel, TabsTrigger } from '#renderer/ui/tabs'
import { toHttpUrl } from '#shared/diagnostic-feedback/http-url'

interface WebLinkDetailPaneProps {
  card: WebCard
  noteTitle: string
  audio?: NoteAudio
  noteId?: string
  isShareSource?: boolean
  allowMemoEditing?: boolean
  onClose(): void
}

/** A saved web page with its recording or its summary. It follows the note for as long as the note holds the link. */
export function WebLinkDetailPane({
  noteId,
  isShareSource = false,
  allowMemoEditing = true,
  onClose,
  ...given
}: WebLinkDetailPaneProps) {
  const token = useAccessToken()
  const enabled = Boolean(noteId) && token !== '' && !isShareSource
  const { data } = useQuery({ ...noteDetailQuery(noteId ?? '', token), enabled })
  const note = enabled ? data : undefined
  const live = note?.attachments.cards.filter((each) => each.kind === 'web').find(({ id }) => id === given.card.id)
  const { card, audio, noteTitle } =
    note && live
      ? { card: live, audio: note.audioNotes.find(({ id }) => id === live.audioId), noteTitle: note.meta.title }
      : given

  const label = m.attachmentOpenInBrowser()
  const openButton = (
    <SurfaceHeaderIconButton
      aria-label={label}
      data-tip={label}
      disabled={toHttpUrl(card.url) === null}
      onClick={() => openWebLink(card.url)}
    >
      <OpenOutsideGlyph />
    </SurfaceHeaderIconButton>
  )
  if (audio !== undefined) {
    return (
      <AudioWorkspace
        key={`${token} ${audio.id}`}
        {...{ token, audio, noteId, isShareSource, onClose }}
        title={card.title}
        exportTitle={noteTitle}
        allowMemoEditing={allowMemoEditing && !note?.meta.isTrashed}
        headerActions={openButton}
      />
    )
  }
  return (
    <>
      <AudioWorkspaceHeader title={card.title} actions={openButton} onClose={onClose} />
      <NoteSurface>
        <NoteSurfaceBody>
          <Tabs value="summary">
            <TabsList variant="line">
              <TabsTrigger value="summary">{m.attachmentSummary()}</TabsTrigger>
            </TabsList>
            <TabsPanel value="summary">
              <AudioSummaryView summary={card.summary} />
            </TabsPanel>
          </Tabs>
        </NoteSurfaceBody>
      </NoteSurface>
    </>
  )
}
