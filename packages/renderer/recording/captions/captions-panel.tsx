import { type ReactNode, useMemo } from 'react'
import { readSpeakerIndex } from '#renderer/data/contacts/read-speaker-index'
import { FeedbackButton } from '#renderer/feedback/feedback-entries'
import { keepFocus } from '#renderer/foundation/browser/keep-focus'
import { useStore, useStoreSelector } from '#renderer/foundation/browser/use-store'
import { MaterialSymbolIconFullscreen, MaterialSymbolIconFullscreenExit } from '#renderer/icons/audio-icons'
import { noticeCaptionsBody } from '#renderer/messages/recording-notices'
import * as texts from '#renderer/messages/recording-panels'
import { Button } from '#renderer/ui/button'
import { PanelToolbar, ToolbarButton } from '../capsule/panel-frame'
import type { CaptionSegment } from '../engine/captions/caption-segments'
import type { LocalRecordingHandle } from '../engine/custody/handle'
import { useRecordingMarkerContext } from '../engine/recording-markers'
import { retryCaptions } from '../engine/session-host'
import { findMarkerAt } from '../markers/marker-drafts'
import { MicrophoneToolbarButton } from '../microphone/microphone-triggers'
import { TranslationButton } from '../translation/translation-button'
import { recordingCaptionLensAtom } from './caption-lens'
import { RecordingCaptionList } from './caption-list'
import { momentOf, RecordingCaptionRow } from './caption-row'

/** A long turn repeats its heading, so that a time and a flag are always near. */
const HEADING_INTERVAL_MS = 30_000

function startsTurn(segment: CaptionSegment, previous: CaptionSegment | undefined): boolean {
  if (previous === undefined || previous.speakerId !== segment.speakerId) return true
  return Math.floor(previous.startMs / HEADING_INTERVAL_MS) !== Math.floor(segment.startMs / HEADING_INTERVAL_MS)
}

interface RecordingCaptionsPanelProps {
  recording: LocalRecordingHandle
  noticeButton: ReactNode
  fullscreen: boolean
  onToggleFullscreen(): void
  onMarkMoment(timestampSec: number): void
}

export function RecordingCaptionsPanel(props: RecordingCaptionsPanelProps) {
  const { recording, fullscreen, onMarkMoment } = props
  const captions = useStoreSelector(recording, (snapshot) => snapshot.captions)
  const ended = useStoreSelector(recording, ({ sealedContent }) => sealedContent !== null)
  const { canAddMarker, markers } = useRecordingMarkerContext(recording)
  const isLarge = useStore(recordingCaptionLensAtom)
  const { segments, translateTarget, isOffline, status } = captions
  const speakers = useMemo(() => [...new Set(segments.map(({ speakerId }) => speakerId))].filter(Boolean), [segments])
  const waitingText = isOffline ? noticeCaptionsBody() : texts.captionsEmpty()

  /** The same number and colour as in the transcript, where the backend counts the speakers. */
  function speakerOf({ speakerId }: CaptionSegment) {
    const speakerPosition = speakers.indexOf(speakerId)
    return { speakerPosition, speakerNumber: (readSpeakerIndex(speakerId ?? '') ?? speakerPosition) + 1 || null }
  }

  function flagOf(segment: CaptionSegment) {
    const moment = momentOf(segment)
    if (moment !== null && findMarkerAt(markers, moment)) return 'marked'
    return canAddMarker ? 'unmarked' : null
  }

  return (
    <>
      <PanelToolbar title={texts.captionsTitle()}>
        {isOffline && (
          <Button variant="ghost" onMouseDown={keepFocus} onClick={retryCaptions}>
            {texts.captionsReconnect()}
          </Button>
        )}
        {props.noticeButton}
        <MicrophoneToolbarButton readOnly={!canAddMarker} />
        <TranslationButton
          target={translateTarget}
          isAvailable={canAddMarker && (status !== 'active' || captions.canTranslate)}
        />
        <ToolbarButton
          label={texts.captionsLarger()}
          aria-pressed={isLarge}
          className="aria-pressed:bg-foreground/7 aria-pressed:text-foreground"
          onMouseDown={keepFocus}
          onClick={() => recordingCaptionLensAtom.set(!isLarge)}
        >
          <span aria-hidden="true" className="text-row font-semibold">
            Aa
          </span>
        </ToolbarButton>
        <FeedbackButton
          iconOnly
          data-slot="recording-feedback-toolbar-btn"
          className="[&_svg]:size-4!"
          trigger={{ scene: 'recording', entryPoint: 'recording-toolbar', subjectId: recording.id }}
        />
        <ToolbarButton
          label={fullscreen ? texts.captionsExitFullscreen() : texts.captionsFullscreen()}
          onClick={({ detail, currentTarget }) => {
            if (detail > 0) currentTarget.blur()
            props.onToggleFullscreen()
          }}
        >
          {fullscreen ? <MaterialSymbolIconFullscreenExit /> : <MaterialSymbolIconFullscreen />}
        </ToolbarButton>
      </PanelToolbar>
      <RecordingCaptionList
        {...{ segments, ended }}
        label={texts.captionsTitle()}
        emptyText={ended ? texts.captionsNone() : waitingText}
      >
        {(reveal, previous) => (
          <RecordingCaptionRow
            {...{ reveal, translateTarget, isLarge, onMarkMoment }}
            showSpeaker={startsTurn(reveal.segment, previous)}
            {...speakerOf(reveal.segment)}
            flag={flagOf(reveal.segment)}
          />
        )}
      </RecordingCaptionList>
    </>
  )
}
