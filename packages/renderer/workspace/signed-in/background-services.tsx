import { useEffect } from 'react'
import { useKeptEvents } from '#renderer/calendar/page/use-kept-events'
import { useIsDesktop } from '#renderer/foundation/platform/platform-env'
import { useDesktopUpdater } from '#renderer/foundation/updater/updater-store'
import { RecordingAnnouncement } from '#renderer/recording/status/recording-announcement'
import { notifyAboutAppUpdate } from '#renderer/shell/updates/app-update-notification'
import { UpdatePrompt } from '#renderer/shell/updates/update-prompt'
import { MotionWarmup } from '#renderer/ui/motion/motion-warmup'
import { WhatsNewDialog } from '../announcements/whats-new-dialog'

/** What can wait until the workspace has settled: announcements, updates, kept events, and a warm-up for animations. */
export function BackgroundServices() {
  useKeptEvents()
  return (
    <>
      <MotionWarmup />
      <WhatsNewDialog />
      <RecordingAnnouncement />
      {useIsDesktop() && <UpdateNotices />}
    </>
  )
}

function UpdateNotices() {
  const snapshot = useDesktopUpdater()
  useEffect(() => void notifyAboutAppUpdate(snapshot), [snapshot])
  return <UpdatePrompt />
}
