import { once } from 'node:events'
import { setTimeout as sleep } from 'node:timers/promises'
import { app, BrowserWindow } from 'electron'
import { DEFERRED_VERDICT, type PermissionVerdict } from '#shared/permission-domain/grant'
import { type SystemAudioHost, stopQuietly } from './audiotee-source'
import { hasSignal } from './system-audio-process'

const PERMISSION_PROBE_MS = 600
const ANSWER_BUDGET_MS = 30_000

/** Listens for a moment. If the user has not decided yet, this makes the system ask. */
async function probeSystemAudio(host: SystemAudioHost): Promise<{ heardSignal: boolean }> {
  const result = { heardSignal: false }
  if (host.availability.kind === 'unavailable') return result
  const report = (error: unknown) =>
    host.reporter.reportDesktopError(error, {
      kind: 'recording-capture',
      key: ['permission-probe'],
      tags: { recording_capture_step: 'permission-probe' },
    })
  try {
    const capture = await host.startCapture({
      onChunk(chunk) {
        result.heardSignal ||= hasSignal(chunk)
      },
      onError: report,
    })
    await sleep(PERMISSION_PROBE_MS)
    void stopQuietly(capture, host)
  } catch (error) {
    report(error)
  }
  return result
}

/** Whether the focus was away, at the system's prompt or its settings, and came back in time. */
async function hasUserReturned(): Promise<boolean> {
  if (BrowserWindow.getFocusedWindow() !== null) return false
  return once(app, 'browser-window-focus', { signal: AbortSignal.timeout(ANSWER_BUDGET_MS) }).then(
    () => true,
    () => false,
  )
}

/** macOS cannot be asked about this permission: only sound proves it, and silence proves nothing. */
export function createSystemAudioGrant(host: SystemAudioHost, source: { isCapturing(): boolean; noteSignal(): void }) {
  const hears = async () => !source.isCapturing() && (await probeSystemAudio(host)).heardSignal
  return async (): Promise<PermissionVerdict> => {
    if (source.isCapturing()) return DEFERRED_VERDICT
    const isGranted = (await hears()) || ((await hasUserReturned()) && (await hears()))
    if (!isGranted) return DEFERRED_VERDICT
    source.noteSignal()
    return { kind: 'settled', granted: true }
  }
}
