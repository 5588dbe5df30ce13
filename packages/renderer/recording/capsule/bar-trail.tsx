import { MaterialSymbolIconPause, MaterialSymbolIconPlayArrow } from '#renderer/icons/audio-icons'
import {
  recordingExport,
  recordingFinish,
  recordingFinishHint,
  recordingNew,
  recordingPause,
  recordingPersistFailed,
  recordingResume,
} from '#renderer/messages/recording'
import { sidebarStartRecording } from '#renderer/messages/sidebar'
import { uiCancel, uiRetry } from '#renderer/messages/ui'
import { useStartRecordingCommand } from '#renderer/shell/sidebar/use-start-recording-command'
import { Button } from '#renderer/ui/button'
import { Spinner } from '#renderer/ui/spinner'
import { toastApi } from '#renderer/ui/toast-api'
import type { LocalRecordingHandle } from '../engine/custody/handle'
import { getLocalRecordingPage, getRecordingSession } from '../engine/session-host'
import { exportRecording } from '../page/export-recording'
import type { RecordingBarTrail } from './bar-view'
import { describeRecordingFailure } from './failure-copy'

interface TrailProps<Trail, Recording> {
  trail: Trail
  recording: Recording
}

/** The bar already shows the failure, so a failed attempt would otherwise look like a dead button. */
function showSaveFailure(recording: LocalRecordingHandle): void {
  const { failureCode } = recording.getSnapshot()
  toastApi.error(failureCode ? describeRecordingFailure(failureCode) : recordingPersistFailed(), {
    id: 'recording-save',
  })
}

function reopenMicrophone(): void {
  const session = getRecordingSession()
  session.dispatch({ type: 'select-microphone-device', deviceId: session.getSnapshot().sources.microphone.deviceId })
}

async function finish(recording: LocalRecordingHandle): Promise<void> {
  if ((await recording.stop()).kind === 'blocked') showSaveFailure(recording)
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
    case 'prepare':
      return <WideButton label={uiRetry()} onClick={() => void page.prepare()} />
    case 'retry':
      return recording && <RetrySaveButton recording={recording} />
    case 'controls':
      return recording && <Controls trail={trail} recording={recording} />
    case 'finished':
      return (
        <>
          {recording && trail.canExport && (
            <WideButton label={recordingExport()} onClick={() => void exportRecording(recording)} />
          )}
          <WideButton label={recordingNew()} isPrimary onClick={start} />
        </>
      )
    case 'status':
      return (
        <output className="flex items-center gap-2 pe-1 text-xs text-muted-foreground">
          {trail.loading && <Spinner aria-hidden="true" className="size-4" />}
          {trail.text}
        </output>
      )
  }
}

function Controls({
  trail,
  recording,
}: TrailProps<Extract<RecordingBarTrail, { kind: 'controls' }>, LocalRecordingHandle>) {
  const isPause = trail.action === 'pause'
  const label = isPause ? recordingPause() : recordingResume()
  return (
    <>
      {trail.canReconnect && <WideButton label={uiRetry()} onClick={reopenMicrophone} />}
      {trail.action === 'retry' && <RetrySaveButton recording={recording} />}
      {(isPause || trail.action === 'resume') && (
        <Button
          variant="secondary"
          size="icon-lg"
          aria-label={label}
          data-tip={label}
          disabled={trail.disabled}
          onClick={() => (isPause ? recording.pause() : recording.resume())}
        >
          {isPause ? <MaterialSymbolIconPause /> : <MaterialSymbolIconPlayArrow />}
        </Button>
      )}
      <Button
        size="lg"
        data-tip={recordingFinishHint()}
        className="gap-2 bg-recording px-3 text-recording-foreground hover:bg-recording/85"
        onClick={() => void finish(recording)}
      >
        <span className="size-2 rounded-[2px] bg-current" />
        {recordingFinish()}
      </Button>
    </>
  )
}

function RetrySaveButton({ recording }: { recording: LocalRecordingHandle }) {
  return <WideButton label={uiRetry()} onClick={() => recording.retrySave().catch(() => showSaveFailure(recording))} />
}

function WideButton({ label, isPrimary, onClick }: { label: string; isPrimary?: boolean; onClick(): void }) {
  return (
    <Button size="lg" variant={isPrimary ? 'default' : 'secondary'} className="px-4" onClick={onClick}>
      {label}
    </Button>
  )
}
