import { getDesktopBridge } from '#renderer/foundation/platform/desktop-bridge'
import type { Off } from '#shared/state/disposables'
import { createRecordingRuntime } from './create-recording-runtime'
import type { LocalCustodyCoordinator } from './custody/coordinator'
import type { LocalRecordingPageController } from './page/page-controller'
import { isClosedPause, shouldAutoEnableSystemAudio, waitForSnapshot } from './phase-rules'
import type { RecordingPhase } from './session/session-state'
import { publishRecordingSource } from './source-store'

/** The session's state and commands, and the recordings that this page holds. */
export type RecordingSession = LocalCustodyCoordinator

let runtime: ReturnType<typeof createRecordingRuntime> | undefined

function getRuntime() {
  if (runtime) return runtime
  const created = createRecordingRuntime()
  runtime = created
  // The first call may come from a component that is rendering, which must not update others.
  queueMicrotask(() => {
    publishRecordingSource({ host: created.session, page: created.localPage })
    created.start()
  })
  return created
}

/** The page's one recording session. The first call creates the runtime. */
export function getRecordingSession(): RecordingSession {
  return getRuntime().session
}

export function getLocalRecordingPage(): LocalRecordingPageController {
  return getRuntime().localPage
}

/** Connects the live captions again at once, also after the backend has refused them. */
export function retryCaptions(): void {
  getRuntime().retryCaptions()
}

export function hasDesktopRecordingCapture(): boolean {
  return Boolean(getDesktopBridge()?.recordingCapture)
}

/** The sources have opened, or there will be none. */
function isStartDecided(phase: RecordingPhase): boolean {
  if (phase.kind !== 'recording' && phase.kind !== 'paused') return phase.kind === 'draining' || phase.kind === 'error'
  return !isClosedPause(phase) && Object.keys(phase.tracks).length > 0
}

/** Adds system audio to the recording once it is running. Returns a function that cancels the wait. */
export function watchSystemAudioAutoEnable(session: RecordingSession): Off {
  return waitForSnapshot(
    session,
    ({ phase }) => isStartDecided(phase),
    (snapshot) =>
      shouldAutoEnableSystemAudio(snapshot) && session.dispatch({ type: 'set-system-audio', enabled: true }),
  )
}

export function watchSystemAudioAutoEnableIfLive(session: RecordingSession): Off {
  const isLive = hasDesktopRecordingCapture() && session.getSnapshot().phase.kind !== 'idle'
  return isLive ? watchSystemAudioAutoEnable(session) : () => {}
}
