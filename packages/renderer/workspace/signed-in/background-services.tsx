import { useEffect } from 'react'
import { useKeptEvents } from '#renderer/calendar/page/use-kept-events'
import { SessionAlertHost } from '#renderer/chat/sessions/session-alert-host'
import { useIsDesktop } from '#renderer/foundation/platform/platform-env'
import { useDesktopUpdater } from '#renderer/foundation/updater/updater-store'
import { RecordingAnnouncement } from '#renderer/recording/status/recording-announcement'
import { notifyAboutAppUpdate } from '#renderer/shell/updates/app-update-notification'
import { UpdatePrompt } from '#renderer/shell/updates/update-prompt'
import { MotionWarmup } from '#renderer/ui/motion/motion-warmup'
import { WhatsNewDialog } from '../announcements/whats-new-dialog'

/** What can wait until the workspace has settled: news, answers, updates, kept events, a warm-up for animations. */
export function BackgroundServices() {
  useKeptEvents()
  return (
    <>
      <MotionWarmup />
      <WhatsNewDialog />
      <SessionAlertHost />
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
