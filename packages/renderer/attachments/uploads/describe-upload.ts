import { uploadRules } from '#renderer/data/notes/upload-rules'
import * as m from '#renderer/messages/attachments'
import { classifyDroppedFile } from '../drop/classify-dropped-file'
import type { UploadItem } from './upload-items'

const STATUS_TEXTS = { queued: m.uploadWaiting, attaching: m.uploadAttaching, complete: m.uploadComplete }

export function describeUpload(item: UploadItem): string {
  if (item.status === 'uploading') return describeProgress(item.file, item.progress)
  return item.status === 'failed' ? (item.error ?? m.uploadFailed()) : STATUS_TEXTS[item.status]()
}

/** The first half of an audio file's progress is its conversion, which can take minutes. */
function describeProgress(file: File, progress: number): string {
  const percentOf = (fraction: number) => ({ percent: Math.floor(fraction * 100) })
  if (classifyDroppedFile(file, uploadRules.cached()).kind !== 'audio') return m.uploadRunning(percentOf(progress))
  return progress < 0.5 ? m.uploadConverting(percentOf(progress * 2)) : m.uploadRunning(percentOf(progress * 2 - 1))
}
