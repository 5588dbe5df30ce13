import { useLocation } from '@tanstack/react-router'
import { useUserProfile } from '#renderer/data/account/user-profile'
import { useStore, useStoreSelector } from '#renderer/foundation/browser/use-store'
import { useSystemConfig } from '#renderer/foundation/system-config'
import { useLocale } from '#renderer/messages/locale'
import { accessVisible } from '#renderer/recording/access/recording-access'
import { isActivePhase } from '#renderer/recording/engine/phase-rules'
import { recordingSourceStore } from '#renderer/recording/engine/source-store'
import { isRecordingRoutePath } from '#renderer/recording/start-request'
import { markAnnouncementSeen, seenAnnouncements } from './seen-announcements'
import { parseWhatsNewAnnouncement } from './whats-new-announcement'
import { WhatsNewDialogView } from './whats-new-dialog-view'

const MAX_USER_ID_LENGTH = 256

function useIsRecordingBusy(): boolean {
  const session = useStoreSelector(recordingSourceStore, (source) => source?.host)
  const isCapturing = useStoreSelector(session, (snapshot) => snapshot !== undefined && isActivePhase(snapshot.phase))
  const isAtRecording = useLocation({ select: ({ pathname }) => isRecordingRoutePath(pathname) })
  return [isCapturing, useStore(accessVisible), isAtRecording].includes(true)
}

/** Shows the service's latest announcement once to each user, and never over a recording. */
export function WhatsNewDialog() {
  const text = useSystemConfig().appConfigs.find(({ name }) => name === 'whats_new')?.value
  const announcement = parseWhatsNewAnnouncement(text, useLocale().locale)
  const userId = useUserProfile().profile?.uid.trim() ?? ''
  const seen = useStore(seenAnnouncements)
  const isBusy = useIsRecordingBusy()

  if (announcement === null) return null
  const { id, imageUrl, title, content } = announcement
  const isSeen = seen.some((entry) => entry.userId === userId && entry.id === id)
  const isKnownUser = userId !== '' && userId.length <= MAX_USER_ID_LENGTH
  return (
    <WhatsNewDialogView
      open={isKnownUser && !isSeen && !isBusy}
      onOpenChange={(open) => !open && markAnnouncementSeen(userId, id)}
      imageSrc={imageUrl}
      title={title}
      description={content}
    />
  )
}
