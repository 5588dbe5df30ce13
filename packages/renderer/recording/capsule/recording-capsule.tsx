import { type MouseEvent, useLayoutEffect, useRef } from 'react'
import { useStoreSelector } from '#renderer/foundation/browser/use-store'
import { MaterialSymbolIconCheckCircle, MaterialSymbolIconGraphicEq } from '#renderer/icons/audio-icons'
import { recordingTitle } from '#renderer/messages/recording-status'
import { joinClassNames } from '#renderer/ui/join-class-names'
import { PaneCapsule } from '#renderer/ui/pane-capsule'
import { Spinner } from '#renderer/ui/spinner'
import type { LocalRecordingHandle } from '../engine/custody/handle'
import type { LocalRecordingPageState } from '../engine/page/page-state'
import { getRecordingSession } from '../engine/session-host'
import { LevelBars } from '../status/level-bars'
import { RecordingClock } from '../status/recording-clock'
import { RecordingBarTrailSlot } from './bar-trail'
import { deriveRecordingBarView, type RecordingBarLead } from './bar-view'
import { buildCaptureSlice, buildRecordingCapsuleSlice, isSameSlice } from './capsule-slice'

interface RecordingCapsuleProps {
  state: LocalRecordingPageState
  recording: LocalRecordingHandle | null
}

/** Start, Finish and New recording take each other's place, so a double click would press two of them. */
function ignoreRepeatedClick(event: MouseEvent): void {
  if (event.detail > 1) event.stopPropagation()
}

/** When the focused button makes way for others, the focus stays in the bar, on no button that a held key would press. */
function useKeptFocus() {
  const group = useRef<HTMLDivElement>(null)
  const focused = document.activeElement
  const hadFocus = group.current?.contains(focused)
  useLayoutEffect(() => {
    if (hadFocus && !focused?.isConnected) group.current?.focus({ preventScroll: true })
  })
  return group
}

/** The bar at the foot of the recording page: where the recording stands on the left, what can be done on the right. */
export function RecordingCapsule({ state, recording }: RecordingCapsuleProps) {
  const slice = useStoreSelector(
    recording,
    (snapshot) => (snapshot ? buildRecordingCapsuleSlice(snapshot) : null),
    isSameSlice,
  )
  const capture = useStoreSelector(getRecordingSession(), buildCaptureSlice, isSameSlice)
  const { lead, note, trail } = deriveRecordingBarView(state, slice, capture)
  const controls = useKeptFocus()
  return (
    // Slot: the panels for captions, markers and notices.
    <PaneCapsule aria-label={recordingTitle()} className="absolute inset-x-6 bottom-4 mx-auto max-w-168">
      <div className="flex shrink-0 items-center gap-2 ps-1 text-sm font-semibold">
        <RecordingBarLeadSlot lead={lead} recording={recording} />
      </div>
      <output
        className={joinClassNames('ms-1 min-w-0 flex-1 text-xs', note?.tone ? 'text-warning' : 'text-muted-foreground')}
      >
        {note?.text}
      </output>
      <div
        ref={controls}
        tabIndex={-1}
        className="flex shrink-0 items-center gap-1.5 outline-none"
        onClickCapture={ignoreRepeatedClick}
      >
        <RecordingBarTrailSlot trail={trail} recording={recording} />
      </div>
    </PaneCapsule>
  )
}

function RecordingBarLeadSlot({ lead, recording }: { lead: RecordingBarLead; recording: LocalRecordingHandle | null }) {
  switch (lead.kind) {
    case 'loading':
      return <Spinner aria-hidden="true" className="size-6 p-0.5 text-muted-foreground" />
    case 'glyph':
      return <MaterialSymbolIconGraphicEq className="size-6 text-muted-foreground" />
    case 'phrase':
      return (
        <>
          <MaterialSymbolIconCheckCircle className="size-6 p-0.5 text-success" />
          <output className="text-row font-medium">{lead.text}</output>
        </>
      )
    case 'clock':
      return (
        <>
          <LevelBars isLive={lead.liveCapture} />
          {recording && <RecordingClock recording={recording} />}
        </>
      )
  }
}
