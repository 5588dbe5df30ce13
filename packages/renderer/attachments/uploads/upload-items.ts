import type { FileParam } from '#shared/backend-api/notes'

/** An item that failed at the attach step keeps its uploaded file, so that a retry does not send it again. */
type UploadStep = { readonly kind: 'upload' } | { readonly kind: 'attach'; readonly fileParam: FileParam }

export interface UploadFailure {
  readonly error: string | null
  readonly retryable: boolean
  /** The note had no place left for it. */
  readonly isOverLimit?: boolean
}

export type UploadItem = { readonly id: string; readonly file: File; readonly step: UploadStep } & (
  | { readonly status: 'queued' | 'attaching' | 'complete' }
  | { readonly status: 'uploading'; readonly progress: number }
  | ({ readonly status: 'failed' } & UploadFailure)
)

export function isPendingItem({ status }: UploadItem): boolean {
  return status !== 'complete' && status !== 'failed'
}

/** Whether the file can still reach its note. */
export function isWaitingItem(item: UploadItem): boolean {
  return isPendingItem(item) || (item.status === 'failed' && item.retryable)
}

/** An attach cannot be taken back, so an item stays from then on. */
export function isRemovableItem({ status }: UploadItem): boolean {
  return status !== 'attaching' && status !== 'complete'
}

export function fileIdOf({ step }: UploadItem): string | null {
  return step.kind === 'attach' ? step.fileParam.fileId : null
}

export function progressOf(item: UploadItem): number {
  if (item.status === 'uploading') return item.progress
  return item.step.kind === 'attach' ? 1 : 0
}

export function requeue({ id, file, step }: UploadItem): UploadItem {
  return { id, file, step, status: 'queued' }
}

/** The place of a file that cannot be attached after all goes to the first one that had none. */
export function passPlaceOn(items: readonly UploadItem[]): readonly UploadItem[] {
  const next = items.find((item) => item.status === 'failed' && item.isOverLimit)
  return items.map((item) => (item === next ? requeue(item) : item))
}
