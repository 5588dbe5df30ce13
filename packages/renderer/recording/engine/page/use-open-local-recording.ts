/*
 * Opens one recording from a list: the current page selects it by id, and the router then goes to
 * `/recording`. Selecting takes time, so what held at the click is checked again before
 * navigating. A ref carries the mounted and running flags across renders, while `pending` shows
 * the caller that an open is under way.
 */
import { useRouter } from '@tanstack/react-router'
import { useEffect, useRef, useState } from 'react'
import { getCurrentRecoveryOwner, sameRecordingOwner } from '#renderer/foundation/session/recording-owner'
import type { LocalRecordingHandle } from '../custody/handle'
import { getRecordingFaultReporter } from '../faults/fault-reporter'
import { recordingSourceStore } from '../source-store'

/** Selects a recording from a list and then goes to the recording page. One open runs at a time. */
export function useOpenLocalRecording(onBeforeNavigate?: () => void) {
  const router = useRouter()
  const [pending, setPending] = useState(false)
  // One object for the component's lifetime, changed in place: an `open` that is still awaiting
  // reads the current flags, and a second click is refused before `pending` has rendered.
  const status = useRef({ isMounted: false, isRunning: false }).current

  useEffect(() => {
    status.isMounted = true
    return () => {
      status.isMounted = false
    }
  }, [status])

  async function open(recording: LocalRecordingHandle): Promise<void> {
    const page = recordingSourceStore.getSnapshot()?.page
    const isOwned = () => sameRecordingOwner(recording.owner, getCurrentRecoveryOwner())
    if (status.isRunning || page === undefined || !isOwned()) return
    const { href } = router.state.location
    // Turns false after an unmount, a navigation elsewhere or a change of owner, so a late result
    // cannot pull the user away.
    const isRelevant = () => status.isMounted && router.state.location.href === href && isOwned()
    const reporter = getRecordingFaultReporter()
    const origin = reporter?.captureOrigin({ recordingId: recording.id }, recording.owner, isRelevant)
    status.isRunning = true
    setPending(true)
    try {
      await page.open(recording.id)
      const shown = page.getSnapshot()
      // Compared by identity: another handle does not count as shown, even with the same id.
      const isShown = shown.kind === 'ready' && shown.recording === recording
      // What blocks it is explained on the recording page, too.
      if (!isRelevant() || (!isShown && shown.kind !== 'blocked')) return
      onBeforeNavigate?.()
      await router.navigate({ href: '/recording' })
    } catch (error) {
      reporter?.report(error, { origin, scope: 'local:open-task', fingerprint: ['storage', 'open-task'] })
    } finally {
      status.isRunning = false
      setPending(false)
    }
  }

  return { open, pending }
}
