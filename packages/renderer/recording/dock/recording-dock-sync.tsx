import { useLocation, useRouter } from '@tanstack/react-router'
import { useEffect, useEffectEvent, useRef } from 'react'
import { getDesktopBridge } from '#renderer/foundation/platform/desktop-bridge'
import type { RecordingDockSnapshot } from '#shared/ipc/recording-dock'
import { createDisposables } from '#shared/state/disposables'
import type { LocalCustodyCoordinator } from '../engine/custody/coordinator'
import { isRecordingRoutePath } from '../start-request'
import { handleRecordingDockCommand, subscribeRecordingDock } from './dock-projection'

/** Keeps the core's dock in step with this page's recording, and carries out the dock's commands. */
export function RecordingDockSync({ session }: { session: LocalCustodyCoordinator }) {
  const router = useRouter()
  const isAtRecording = useLocation({ select: ({ pathname }) => isRecordingRoutePath(pathname) })
  const latest = useRef<RecordingDockSnapshot | null>(null)
  const lastSent = useRef('null')

  const send = useEffectEvent((snapshot: RecordingDockSnapshot | null) => {
    // Nobody sees the dock's level while the user is on the recording page.
    const shown = snapshot && isAtRecording && document.hasFocus() ? { ...snapshot, rms: 0 } : snapshot
    const text = JSON.stringify(shown && [shown, isAtRecording])
    if (text === lastSent.current) return
    lastSent.current = text
    // The next change sends again.
    getDesktopBridge()
      ?.recordingDock.update(shown, isAtRecording)
      .catch(() => {})
  })

  useEffect(() => {
    const page = new AbortController()
    let isVisible = true
    function setVisible(next: boolean): void {
      isVisible = next
      send(next ? latest.current : null)
    }
    window.addEventListener('pagehide', () => setVisible(false), page)
    window.addEventListener('pageshow', () => setVisible(true), page)
    const offCommand = getDesktopBridge()?.recordingDock.onCommand(
      (command) => isVisible && handleRecordingDockCommand(session, command, router),
    )
    return createDisposables(
      () => setVisible(false),
      () => page.abort(),
      () => offCommand?.(),
      subscribeRecordingDock(session, (snapshot) => {
        latest.current = snapshot
        if (isVisible) send(snapshot)
      }),
    ).dispose
  }, [router, session])

  // biome-ignore lint/correctness/useExhaustiveDependencies: the core hides the dock while the recording page shows
  useEffect(() => send(latest.current), [isAtRecording])
  return null
}
