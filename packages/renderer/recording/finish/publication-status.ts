import { UserFacingError } from '#renderer/data/notes/note-errors'
import { recordingSaving } from '#renderer/messages/recording'
import * as m from '#renderer/messages/recording-finish'
import type { PublicationIssue } from '../engine/custody/flight'
import type { LocalRecordingSnapshot } from '../engine/custody/snapshot'
import { isContentConfirmed } from '../engine/snapshot-rules'

export interface PublicationStatus {
  readonly kind: 'working' | 'waiting' | 'blocked'
  readonly text: string
  /** From 0 to 1. */
  readonly ratio?: number
}

/** The notice above the bar gives the reason. Only a refused file is named here. */
function describeIssue({ cause }: PublicationIssue): string {
  return cause instanceof UserFacingError ? cause.userMessage : m.recordingUploadStopped()
}

/** How far a sealed recording is on its way into its note; null once the note holds all of it. */
export function describePublicationStatus(snapshot: LocalRecordingSnapshot): PublicationStatus | null {
  const { publicationIssue, publicationProgress } = snapshot
  if (publicationIssue) return { kind: 'blocked', text: describeIssue(publicationIssue) }
  const { state = 'saving', phase, progress: ratio } = publicationProgress ?? {}
  switch (state) {
    case 'waiting-for-network':
      return { kind: 'waiting', text: m.recordingWaitingForNetwork() }
    case 'preparing':
      return { kind: 'working', text: m.recordingPreparingAudio(), ratio }
    case 'transferring':
      return {
        kind: 'working',
        text: phase === 'audio' ? m.recordingUploadingAudio() : m.recordingUploadingAttachments(),
        ratio,
      }
    case 'saving':
      return isContentConfirmed(snapshot) ? null : { kind: 'working', text: recordingSaving() }
  }
}
