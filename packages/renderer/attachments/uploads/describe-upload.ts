import * as m from '#renderer/messages/attachments'
import type { UploadItem } from './upload-items'

const STATUS_TEXTS = { queued: m.uploadWaiting, attaching: m.uploadAttaching, complete: m.uploadComplete }

export function describeUpload(item: UploadItem): string {
  if (item.status === 'uploading') return m.uploadRunning({ percent: Math.floor(item.progress * 100) })
  return item.status === 'failed' ? (item.error ?? m.uploadFailed()) : STATUS_TEXTS[item.status]()
}
