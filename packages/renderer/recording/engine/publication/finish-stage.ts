import type { FinishReceipt } from '#shared/backend-api/recording'
import { normalizeCloudId } from '#shared/recording-domain/ids'
import { isSameJson } from '#shared/recording-domain/publication/canonical-json'
import {
  buildPublicationDescriptor,
  matchesSaveReceipt,
} from '#shared/recording-domain/publication/publication-descriptor'
import type {
  PublicationDescriptor,
  RecordingAsset,
  RecordingManifestV1,
  RecordingPublication,
  SaveReceipt,
} from '#shared/recording-domain/recording-manifest'
import { PublicationBlockedError, type PublicationStep } from './publication-step'

/** Every file is uploaded under an id of its own, so a repeat lands on the same file. */
async function uploadOnce({ uploadedFileIds }: PublicationStep, fileId: string, upload: () => Promise<string>) {
  if (uploadedFileIds.has(fileId)) return
  if ((await upload()) !== fileId) throw new PublicationBlockedError('published-asset-receipt-conflict')
  uploadedFileIds.add(fileId)
}

export async function uploadAssets(step: PublicationStep, assets: readonly RecordingAsset[]): Promise<void> {
  for (const [index, asset] of assets.entries()) {
    const report = (fraction: number) =>
      step.report({ state: 'transferring', phase: 'attachments', progress: (index + fraction) / assets.length })
    await uploadOnce(step, normalizeCloudId(asset.assetId), async () =>
      step.cloud.uploadAsset(asset, await step.readAsset(asset), report),
    )
  }
}

function toSaveReceipt(
  record: RecordingManifestV1,
  descriptor: PublicationDescriptor,
  reply: FinishReceipt,
): SaveReceipt {
  const { request, fileIds, ...confirmed } = reply
  return {
    ...confirmed,
    verifiedBy: 'finish-receipt',
    commitId: descriptor.commitId,
    recordingId: record.recordingId,
    owner: record.owner,
    sampleCount: descriptor.sampleCount,
    contentRevision: descriptor.content.revision,
    request: isSameJson(request, record.finishRequest) ? record.finishRequest : undefined,
    assets: descriptor.assets.flatMap(({ assetId, fileId }) =>
      fileId && fileIds.includes(fileId) ? { assetId, fileId } : [],
    ),
  }
}

/** Sends the sealed recording and makes its note. The result proves that the backend holds all of it. */
export async function finishRecording(step: PublicationStep): Promise<RecordingPublication> {
  const { record, cloud, report } = step
  const { finishRequest, recordingId, owner } = record
  const descriptor = buildPublicationDescriptor(record)
  if (descriptor === null || finishRequest === undefined) throw new PublicationBlockedError('no-audio')
  const { noteId, memoId: fileId } = finishRequest

  report({ state: 'preparing', phase: 'audio' })
  const byteLength = await step.prepareAudio((progress) => report({ state: 'preparing', phase: 'audio', progress }))
  await uploadAssets(step, descriptor.content.assets)
  await uploadOnce(step, fileId, () => {
    const reportSent = (progress: number) => report({ state: 'transferring', phase: 'audio', progress })
    reportSent(0)
    return cloud.uploadAudio({ recordingId, owner, noteId, fileId, byteLength }, reportSent)
  })

  report({ state: 'saving' })
  const receipt = toSaveReceipt(record, descriptor, await cloud.finish(finishRequest))
  if (!matchesSaveReceipt(record, descriptor, receipt)) throw new PublicationBlockedError('receipt-mismatch')
  return { descriptor, receipt, confirmedContent: null, submittedContent: null, uploadedAssets: [], createdMemoIds: [] }
}
