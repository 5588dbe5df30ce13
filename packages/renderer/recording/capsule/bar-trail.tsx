/*
 * Draws the right-hand end of the recording bar from a trail that has been worked out elsewhere,
 * and wires its buttons to the recording. RecordingBarTrailSlot picks the piece by the trail's
 * kind: a start or cancel button, the pause and finish controls, the finish bar or a status text.
 * It keeps no state of its own; starting and cancelling go through the command and the page,
 * pausing and finishing through the recording handle.
 */
import { keepFocus } from '#renderer/foundation/browser/keep-focus'
import { MaterialSymbolIconPause, MaterialSymbolIconPlayArrow } from '#renderer/icons/audio-icons'
import { recordingFinish, recordingFinishHint, recordingPause, recordingResume } from '#renderer/messages/recording'
import { sidebarStartRecording } from '#renderer/messages/sidebar'
import { uiCancel } from '#renderer/messages/ui'
import { Button } from '#renderer/ui/button'
import { Spinner } from '#renderer/ui/spinner'
import type { LocalRecordingHandle } from '../engine/custody/handle'
import { getLocalRecordingPage } from '../engine/session-host'
import { RecordingFinishBar } from '../finish/recording-finish-bar'
import { endUserEntry } from '../finish/user-entry'
import { useStartRecordingCommand } from '../use-start-recording-command'
import type { RecordingBarTrail } from './bar-view'

/**
 * Generic so that the slot can accept a missing recording while Controls demands one and sees only
 * its own kind of trail.
 */
interface TrailProps<Trail, Recording> {
  trail: Trail
  recording: Recording
}

export function RecordingBarTrailSlot({
  trail,
  recording,
}: TrailProps<RecordingBarTrail, LocalRecordingHandle | null>) {
  const start = useStartRecordingCommand()
  const page = getLocalRecordingPage()
  switch (trail.kind) {
    case 'start':
      return <WideButton label={sidebarStartRecording()} isPrimary onClick={start} />
    case 'cancel':
      return <WideButton label={uiCancel()} onClick={page.cancel} />
    case 'controls':
      // Without a recording there is nothing to control, and null renders nothing. The check also
      // narrows the type for Controls.
      return recording && <Controls trail={trail} recording={recording} />
    case 'finished':
      return recording && <RecordingFinishBar recording={recording} />
    case 'status':
      return (
        <output className="flex items-center gap-2 pe-1 text-xs text-muted-foreground">
          {trail.loading && <Spinner aria-hidden="true" className="size-4" />}
          {trail.text}
        </output>
      )
  }
}

/**
 * The finish button is always there and ignores `trail.disabled`, which concerns the button beside
 * it. A recording that cannot be resumed right now can therefore still be finished.
 */
function Controls({
  trail,
  recording,
}: TrailProps<Extract<RecordingBarTrail, { kind: 'controls' }>, LocalRecordingHandle>) {
  // Everything but 'pause' counts as resuming: an action such as 'retry' gets the resume label and
  // icon, and calls recording.resume().
  const isPause = trail.action === 'pause'
  const label = isPause ? recordingPause() : recordingResume()
  return (
    <>
      {trail.action === null ? (
        // Its neighbours stay where somebody may be about to press them.
        <span className="size-8" />
      ) : (
        <Button
          variant="secondary"
          size="icon-lg"
          aria-label={label}
          data-tip={label}
          disabled={trail.disabled}
          // Who takes notes writes on after the click. With the focus here, every space would press again.
          onMouseDown={keepFocus}
          onClick={() => (isPause ? recording.pause() : recording.resume())}
        >
          {isPause ? <MaterialSymbolIconPause /> : <MaterialSymbolIconPlayArrow />}
        </Button>
      )}
      <Button
        size="lg"
        data-tip={recordingFinishHint()}
        className="gap-2 bg-recording px-3 text-recording-foreground hover:bg-recording/85"
        onMouseDown={keepFocus}
        onClick={() => {
          // The user's entry is ended before the stop is requested. The click does not wait for
          // the stop to finish.
          endUserEntry()
          void recording.stop()
        }}
      >
        <span className="size-2 rounded-[2px] bg-current" />
        {recordingFinish()}
      </Button>
    </>
  )
}

/**
 * The single-button form of the trail, used when there is no pause and finish pair. Leaving out
 * `isPrimary` gives the secondary look, as for cancelling.
 */
function WideButton({ label, isPrimary, onClick }: { label: string; isPrimary?: boolean; onClick(): void }) {
  return (
    <Button size="lg" variant={isPrimary ? 'default' : 'secondary'} className="px-4" onClick={onClick}>
      {label}
    </Button>
  )
}
