import { useEffect, useState } from 'react'
import { getDesktopBridge } from '#renderer/foundation/platform/desktop-bridge'
import { reportRendererError } from '#renderer/foundation/telemetry/renderer-reporter'
import { useLocale } from '#renderer/messages/locale'
import type { RecordingDockCommand, RecordingDockSnapshot } from '#shared/ipc/recording-dock'
import { RecordingDockView } from './recording-dock-view'

/** These rejections only mean that the window is going away. */
function isDockIpcTeardownError(error: unknown): boolean {
  return /no handler registered|render frame was disposed|object has been destroyed|reply was never sent/i.test(
    String(error),
  )
}

async function sendRecordingDockCommand(command: RecordingDockCommand): Promise<boolean> {
  try {
    return (await getDesktopBridge()?.recordingDock.command(command))?.success === true
  } catch (cause) {
    if (isDockIpcTeardownError(cause)) return false
    const options = { scope: 'recording-dock-command', extra: { commandType: command.type } }
    reportRendererError(new Error('Recording dock command failed', { cause }), 'ipc', options)
    return false
  }
}

export function RecordingDockPage() {
  useLocale()
  // The last snapshot stays after the recording has ended, so that the capsule can play its exit.
  const [shown, setShown] = useState<{ snapshot: RecordingDockSnapshot; visible: boolean } | null>(null)

  useEffect(() => {
    const dock = getDesktopBridge()?.recordingDock
    if (dock === undefined) return
    let isAnswerWanted = true
    function show(snapshot: RecordingDockSnapshot | null): void {
      isAnswerWanted = false
      setShown((last) => (snapshot ? { snapshot, visible: true } : last && { ...last, visible: false }))
    }
    const unsubscribe = dock.onState(show)
    dock.getState().then(
      (reply) => isAnswerWanted && reply.success && show(reply.data),
      (cause: unknown) => {
        if (isDockIpcTeardownError(cause)) return
        reportRendererError(new Error('Recording dock state failed', { cause }), 'ipc', {
          scope: 'recording-dock-state',
        })
      },
    )
    return () => {
      isAnswerWanted = false
      unsubscribe()
    }
  }, [])

  return (
    shown && (
      <main className="fixed inset-0 overflow-hidden p-12 select-none">
        <RecordingDockView {...shown} send={sendRecordingDockCommand} />
      </main>
    )
  )
}
