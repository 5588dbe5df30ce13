/*
 * Registers the handler through which a page gets the core's diagnostics for a problem report.
 * Nothing is gathered until a page asks; then the collector is loaded and given functions that
 * read logs, windows, subprocesses, vault locks and recent faults. The values therefore describe
 * the moment of the request, not of startup. If the collection fails, the page still gets an
 * answer in the form of an empty slice.
 */
import type { Core } from '#main/lib/core'
import { summarizeInactiveVoiceInputSubprocessHealth } from '#main/native-helpers/subprocess-health'
import type { LabsFeaturesStore } from '#main/preferences/labs-features'
import type { WiredRecordingVault } from '#main/recording/vault/wire-recording-vault'
import type { RecordingCapture } from '#main/recording/wire-recording-capture'
import type { VoiceInput } from '#main/voice-input/wire-voice-input'
import type { Windows } from '#main/windows/wire-windows'
import { type DesktopSubprocesses, EMPTY_DESKTOP_DIAGNOSTICS_SLICE } from '#shared/diagnostic-feedback/desktop-slice'
import { desktopIdentity } from '#shared/identity/desktop-identity'
import { platformChannels } from '#shared/ipc/channels'
import { isMainProcessSentryActive } from './crash-reporting'
import { resolveDesktopLogDirectory } from './log-files'
import { settleMainLog } from './logger'
import { readRuntimeRedactionHints } from './redaction-hints'

/**
 * The parts of the application that are asked for their state; all must be wired before this
 * function is called.
 */
export interface DiagnosticsOptions {
  readonly windows: Windows
  readonly labsFeatures: LabsFeaturesStore
  readonly recordingCapture: RecordingCapture
  readonly recordingVault: WiredRecordingVault
  readonly voiceInput: VoiceInput
}

/** Answers the pages' request for the core's part of a problem report. */
export function wireDiagnostics({ ipc, platform, reporter }: Core, options: DiagnosticsOptions): void {
  const { windows, labsFeatures, recordingCapture, recordingVault, voiceInput } = options

  function summarizeDesktopSubprocesses(): DesktopSubprocesses {
    // If the voice input system is not running, there is no health to ask for. A summary is then
    // made from the platform and the current ring setting.
    const health =
      voiceInput.getSystem()?.getSubprocessHealth() ??
      summarizeInactiveVoiceInputSubprocessHealth(platform.os === 'mac', labsFeatures.getSnapshot().ring)
    // Capture belongs to recording rather than voice input, so its state is added to either form
    // of the health data.
    return { ...health, audioteeActive: recordingCapture.isCapturing() }
  }

  async function collect() {
    // Loaded on request and side by side, which spares the startup the cost of code that is seldom
    // needed.
    const [{ collectDesktopDiagnostics }, { readDesktopMainLogTail }] = await Promise.all([
      import('./diagnostics-collector'),
      import('./log-tail-reader'),
    ])
    // Several functions are passed without their objects, so they must not depend on 'this'.
    return collectDesktopDiagnostics({
      getRedactionHints: readRuntimeRedactionHints,
      async readLog(hints) {
        // Awaited before the read, so that the tail is taken from a log that has settled.
        await settleMainLog()
        const directory = resolveDesktopLogDirectory(platform.nativeOs)
        return readDesktopMainLogTail({ directory, packageName: desktopIdentity.bundleId, hints })
      },
      getPowerLifecycle: recordingCapture.getPowerLifecycle,
      getActiveWindowCount: () => windows.manager.getAll().length,
      getSubprocesses: summarizeDesktopSubprocesses,
      getVaultLocks: recordingVault.getLockSummary,
      getRecentFaults: reporter.getRecentMainFaults,
      isSentryActive: isMainProcessSentryActive,
    })
  }

  // The last argument answers for failures. A bare channel has no success or error wrapper, so the
  // fallback must have the same shape as a real result.
  ipc.createBareIpcHandler(platformChannels.diagnostics.collect, collect, () => EMPTY_DESKTOP_DIAGNOSTICS_SLICE)
}
