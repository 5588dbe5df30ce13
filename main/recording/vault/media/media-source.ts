import type { PlaybackRequest } from '#shared/ipc/recording-vault'
import { type MediaFiles, type MediaPlan, planOwnedMedia } from '#shared/recording-domain/storage/media-plan'
import { statPcmFile } from '../disk/pcm-file'
import type { VaultDisk } from '../disk/vault-disk'

/** A planned medium with the path of its file. */
export interface MediaSource extends MediaPlan {
  readonly file: string
}

export function mediaFilesOn(disk: VaultDisk): MediaFiles {
  const { fs, layout } = disk
  return {
    statPcm: (recordingId) => statPcmFile(disk, recordingId),
    m4aSize: (recordingId) => fs.regularFileSize(layout.m4a(recordingId)),
    readMeta: (recordingId, key) => fs.readTextFileIfExists(layout.meta(recordingId, key)),
  }
}

export async function resolveOwnedMediaSource(disk: VaultDisk, request: PlaybackRequest): Promise<MediaSource> {
  const { layout } = disk
  const file = (request.kind === 'm4a' ? layout.m4a : layout.pcm)(request.recordingId)
  return { ...(await planOwnedMedia(mediaFilesOn(disk), request)), file }
}

export async function readSliceFromMedia({ fs }: VaultDisk, source: MediaSource, start: number, end: number) {
  const { header, file, fileOffset } = source
  const storedStart = Math.max(start, header.length)
  const stored = await fs.readOnDemandRange(file, fileOffset + storedStart - header.length, end - storedStart)
  return start < header.length ? Buffer.concat([header.subarray(start, end), stored]) : stored
}
