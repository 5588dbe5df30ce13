import { useQueryClient } from '@tanstack/react-query'
import { type KeyboardEvent, useCallback, useEffect, useMemo, useRef, useState } from 'react'
import { ImagePreviewViewer } from '#renderer/attachments/image-viewer/image-preview-viewer'
import { storedTranscriptionStatus } from '#renderer/data/notes/transcription-status'
import { useStore } from '#renderer/foundation/browser/use-store'
import { useLocale } from '#renderer/messages/locale'
import { isEscapeOwnedElsewhere } from '#renderer/ui/escape-ownership'
import { AudioWorkspaceHeader } from './audio-workspace-header'
import type { AudioWorkspaceProps } from './audio-workspace-props'
import { AudioExportMenu } from './export/audio-export-menu'
import { useMarkerGallery } from './markers/use-marker-gallery'
import { useMarkers } from './markers/use-markers'
import { createMemoAudioAccess, memoIdOf } from './memo-audio-access'
import { AudioNoticeDialog } from './player/audio-notice-dialog'
import { ClockedTranscriptDocument } from './player/clocked-transcript-document'
import { ClockedNotePlayerBar } from './player/note-player-bar'
import { TranscribeControls } from './player/transcribe-controls'
import { useAudioPlayback } from './player/use-audio-playback'
import { usePlaybackKeys } from './player/use-playback-keys'
import { useTranscriptionControl } from './player/use-transcription-control'
import { PlayerCapsule } from './player-capsule'
import { useSpeakers } from './speakers/use-speakers'
import type { TranscriptPart } from './transcript/segments'
import type { TranscriptTab } from './transcript/transcript-document'
import type { TranscriptRowContext } from './transcript/transcript-row-view'
import { useTranscriptRevisions } from './transcript/use-transcript-revisions'
import { useTranscriptRows } from './transcript/use-transcript-rows'
import { TranslationControl } from './translation/translation-control'
import { useMemoTranslation } from './translation/use-memo-translation'
import { useCoveredHeight } from './use-covered-height'

const NO_IDS: ReadonlySet<string> = new Set()

/** One audio of a note: its transcript, speakers, markers and player. Mounted for one audio and one account. */
export function AudioWorkspace(props: AudioWorkspaceProps & { token: string }) {
  useLocale()
  const { token, noteId = '', title, isShareSource, start, onClose } = props
  const client = useQueryClient()
  const root = useRef<HTMLDivElement>(null)
  const [memo] = useState(() => createMemoAudioAccess(client, { token, noteId, memoId: memoIdOf(props.audio) }))
  const canChangeNote = props.allowMemoEditing && !isShareSource && noteId !== '' && token !== ''
  const writable = canChangeNote && props.audio.transcriptionSourceType === 'memo'
  // What is shown of an unfinished transcript is replaced, with all that was changed in it.
  const isComplete = !['running', 'pending'].includes(storedTranscriptionStatus(props.audio))
  const canCorrect = writable && isComplete

  const revisions = useTranscriptRevisions(memo, props.audio, canCorrect)
  const { audio } = revisions
  const speakers = useSpeakers({ memo, audio, writable: canCorrect, isShareSource })
  const markers = useMarkers(memo, audio.markers)
  const gallery = useMarkerGallery(markers.state, root)
  const translation = useMemoTranslation(memo, revisions, canCorrect)
  const transcription = useTranscriptionControl({ ...props, noteId, audio })
  const rows = useTranscriptRows({
    audio,
    translations: translation.sentences,
    markers: markers.state.markers,
    profiles: speakers.profiles,
  })

  const playback = useAudioPlayback(audio)
  const durationSeconds = useStore(playback.duration) || audio.duration
  const [tab, setTab] = useState<TranscriptTab>('transcript')
  const [isFollowing, setFollowing] = useState(true)
  const [seekSignal, setSeekSignal] = useState(0)
  const capsule = useCoveredHeight()
  const position = () => playback.clock.getSnapshot().currentTime
  const selectPart = useCallback(({ startSeconds }: TranscriptPart) => playback.seek(startSeconds), [playback])

  const jumpTo = useCallback(
    (seconds: number) => {
      playback.seek(seconds)
      setSeekSignal((signal) => signal + 1)
    },
    [playback],
  )
  useEffect(() => {
    if (start === undefined) return
    setTab('transcript')
    jumpTo(start.seconds)
  }, [start, jumpTo])
  usePlaybackKeys(root, { onToggle: playback.toggle, onSkip: (seconds) => jumpTo(position() + seconds) })

  const context = useMemo(
    (): TranscriptRowContext => ({
      editing: translation.showsStored
        ? revisions
        : { ...revisions, editableIds: { ...revisions.editableIds, translation: NO_IDS } },
      speakers,
      translating: translation.isShown,
      onPlayFrom(seconds) {
        playback.seek(seconds)
        playback.play()
      },
      onMarkerSelect: ({ id }) => markers.store.showPanel(id),
      onCreateMarker: writable ? markers.store.create : undefined,
      onPreviewImage: gallery.open,
    }),
    [
      revisions,
      speakers,
      translation.showsStored,
      translation.isShown,
      playback,
      markers.store,
      writable,
      gallery.open,
    ],
  )

  /** An Escape that nothing here uses closes the pane. */
  function closePanelOnEscape(event: KeyboardEvent): void {
    const isEscape = event.key === 'Escape' && !event.defaultPrevented
    if (!isEscape || !markers.state.panel.open || isEscapeOwnedElsewhere()) return
    event.preventDefault()
    markers.store.hidePanel()
  }

  const deletion = {
    token,
    noteId,
    beforeDelete: () => Promise.all([revisions.wait(), markers.store.wait()]),
    onDeleted() {
      revisions.discard()
      markers.store.discard()
      onClose()
    },
  }
  const menu = (
    <>
      <AudioExportMenu
        audio={audio}
        title={props.exportTitle ?? title}
        segments={rows}
        translating={translation.isShown}
        deletion={canChangeNote ? deletion : undefined}
        onManageContacts={speakers.onManageContacts}
      />
      {props.headerActions}
    </>
  )

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the key comes from the controls inside
    <div
      ref={root}
      onKeyDown={closePanelOnEscape}
      data-audio-workspace=""
      tabIndex={-1}
      className="relative flex min-h-0 flex-1 flex-col outline-none"
    >
      <AudioWorkspaceHeader title={title} actions={menu} onClose={onClose} />
      <ClockedTranscriptDocument
        clock={playback.clock}
        document={{
          segments: rows,
          summary: audio.summary,
          metadata: { createdAt: audio.createTime, durationSeconds },
          outcome: transcription.outcome,
        }}
        tools={rows.length > 0 && <TranslationControl translation={translation} />}
        activeTab={tab}
        context={context}
        seekSignal={seekSignal}
        followPlayback={isFollowing}
        bottomInset={capsule.coveredHeight}
        onTabChange={setTab}
        onFollowChange={setFollowing}
        onPartSelect={selectPart}
      />
      <div className="absolute inset-x-4 bottom-0 h-10 bg-background" />
      <PlayerCapsule
        ref={capsule.ref}
        markers={markers}
        follow={rows.length > 0 ? { isOn: isFollowing, toggle: () => setFollowing(!isFollowing) } : undefined}
        onAddMarker={writable ? () => markers.store.create(position()) : undefined}
        onMarkerSelect={({ timestampSec }) => jumpTo(timestampSec)}
        onPreviewImage={gallery.open}
      >
        <ClockedNotePlayerBar
          playback={playback}
          durationSeconds={durationSeconds}
          canPlay={audio.fileUrl !== ''}
          isPrimary={!transcription.canStartTranscription}
          onSeek={jumpTo}
        />
        <TranscribeControls transcription={transcription} />
      </PlayerCapsule>
      <AudioNoticeDialog open={transcription.isTooLongNoticeOpen} onOpenChange={transcription.setTooLongNoticeOpen} />
      <ImagePreviewViewer {...gallery.viewer} />
    </div>
  )
}
