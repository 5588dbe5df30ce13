import type { UploadResult } from '#renderer/data/notes/upload-file'

/** A photo that the backend has stored. */
export interface StoredPhoto {
  readonly key: string
  readonly url: string
}

/** Absent leaves a contact's photo as it is, null removes it. */
export type PhotoChange<Photo> = Photo | null | undefined

/**
 * The part of a photo's address that stays the same, or null for one that cannot be shown. Every answer signs the
 * address anew.
 */
export function normalizePhotoAddress(address: string | null | undefined): string | null {
  const url = address?.trim() ? URL.parse(address.trim()) : null
  return url?.protocol === 'https:' || url?.protocol === 'http:' ? url.origin + url.pathname : null
}

interface PhotoUploadOptions {
  upload(file: File): Promise<UploadResult>
  resolveUrl(fileId: string): Promise<string>
}

/** Uploads a contact's new photo. A retry with the same file does not send it again. */
export function createPhotoUpload({ upload, resolveUrl }: PhotoUploadOptions) {
  let last: { readonly file: File; readonly result: UploadResult; readonly key: string } | undefined

  return async function resolvePhoto(photo: PhotoChange<File>): Promise<PhotoChange<StoredPhoto>> {
    if (!photo) return photo
    if (last?.file !== photo) {
      const result = await upload(photo)
      const key = result.fileKey?.trim()
      if (!key) throw new Error('Contact photo upload is missing its storage key')
      last = { file: photo, result, key }
    }
    const url = normalizePhotoAddress(last.result.url ?? (await resolveUrl(last.result.fileId)))
    if (url === null) throw new Error('Contact photo upload has no usable display address')
    return { key: last.key, url }
  }
}
