import type { AgentApiAttachment } from '#renderer/data/agent/agent-chat-request'
import { FOLDER_TYPE } from '#renderer/data/notes/upload-rules'
import { createExternalStore } from '#renderer/foundation/browser/external-store'
import { composerUploadFailed } from '#renderer/messages/chat-composer'
import { fileKindOf } from '#shared/files/file-kind'

export interface ComposerAttachment {
  readonly localId: number
  readonly meta: { readonly name: string; readonly mimeType: string; readonly size: number }
  readonly previewUrl: string
  readonly status: 'uploading' | 'done' | 'error'
  /** Whole percent. */
  readonly progress: number
  readonly fileId?: string
  readonly url?: string | null
  readonly errorMessage?: string
}

export type RefusalReason = 'audio-unsupported' | 'video-unsupported' | 'empty-file'

export type UploadFile = (
  file: File,
  signal: AbortSignal,
  onProgress: (fraction: number) => void,
) => Promise<{ fileId: string; url: string | null }>

export interface ComposerAttachmentsOptions {
  /** The files that an edited question or a kept draft already has. */
  readonly uploaded?: readonly AgentApiAttachment[]
  /** Called once for each batch, whose files share one check of the free space. */
  startBatch(): UploadFile
  onRefused(reason: RefusalReason): void
  /** Returns the message that the attachment shows. */
  onFailed(error: unknown, file: File): string
}

function refusalOf({ name, type, size }: File): RefusalReason | undefined {
  const kind = fileKindOf(name, type)
  if (kind === 'audio' || kind === 'video') return `${kind}-unsupported`
  // The upload rules say more about a folder.
  return size === 0 && type !== FOLDER_TYPE ? 'empty-file' : undefined
}

function toAttachment(file: AgentApiAttachment, localId: number): ComposerAttachment {
  const { id, url, name, mimeType, fileSize: size } = file
  const shared = { localId, url, previewUrl: url, meta: { name, mimeType, size } }
  return id === ''
    ? { ...shared, status: 'error', progress: 0, errorMessage: composerUploadFailed() }
    : { ...shared, fileId: id, status: 'done', progress: 100 }
}

/** What a draft keeps of its files. One that was not uploaded has no id, and comes back as failed. */
export function keptFilesOf(attachments: readonly ComposerAttachment[]): AgentApiAttachment[] {
  return attachments.map(({ fileId: id = '', url, previewUrl, meta: { name, mimeType, size } }) => ({
    id,
    url: url ?? previewUrl,
    name,
    mimeType,
    fileSize: size,
  }))
}

/** The files that can be sent. */
export function uploadedFilesOf(attachments: readonly ComposerAttachment[]): AgentApiAttachment[] {
  return keptFilesOf(attachments).filter(({ id }) => id !== '')
}

/** The files of the question that is being written. Each is uploaded as soon as it is added. */
export function createComposerAttachments({
  uploaded = [],
  startBatch,
  onRefused,
  onFailed,
}: ComposerAttachmentsOptions) {
  const store = createExternalStore<readonly ComposerAttachment[]>(uploaded.map(toAttachment))
  const uploads = new Map<number, { controller: AbortController; completion: Promise<boolean> }>()
  const previewUrls = new Set<string>()
  let nextId = uploaded.length

  function update(localId: number, change: Partial<ComposerAttachment>): void {
    store.set(
      store.get().map((attachment) => (attachment.localId === localId ? { ...attachment, ...change } : attachment)),
    )
  }

  async function send(localId: number, file: File, upload: UploadFile, signal: AbortSignal): Promise<boolean> {
    let shown = 0
    try {
      const { fileId, url } = await upload(file, signal, (fraction) => {
        const progress = Math.round(fraction * 100)
        if (progress !== shown) update(localId, { progress })
        shown = progress
      })
      update(localId, { fileId, url, progress: 100, status: 'done' })
      return !signal.aborted
    } catch (error) {
      if (!signal.aborted) update(localId, { status: 'error', errorMessage: onFailed(error, file) })
      return false
    }
  }

  function add(file: File, upload: UploadFile): void {
    const localId = nextId++
    const previewUrl = URL.createObjectURL(file)
    previewUrls.add(previewUrl)
    const meta = { name: file.name, mimeType: file.type || 'application/octet-stream', size: file.size }
    store.set([...store.get(), { localId, meta, previewUrl, status: 'uploading', progress: 0 }])
    const controller = new AbortController()
    uploads.set(localId, {
      controller,
      completion: send(localId, file, upload, controller.signal).finally(() => uploads.delete(localId)),
    })
  }

  function remove({ localId, previewUrl }: ComposerAttachment): void {
    uploads.get(localId)?.controller.abort()
    URL.revokeObjectURL(previewUrl)
    previewUrls.delete(previewUrl)
    store.set(store.get().filter((attachment) => attachment.localId !== localId))
  }

  async function wait(): Promise<boolean> {
    return (await Promise.all([...uploads.values()].map(({ completion }) => completion))).every(Boolean)
  }

  /** Finished files keep their preview, which the message that was just sent may show. */
  function clear(): void {
    for (const attachment of store.get()) if (attachment.status !== 'done') remove(attachment)
    store.set([])
  }

  return {
    store,
    remove,
    wait,
    clear,

    addFiles(files: readonly File[]): void {
      for (const reason of new Set(files.map(refusalOf))) if (reason !== undefined) onRefused(reason)
      const accepted = files.filter((file) => refusalOf(file) === undefined)
      if (accepted.length === 0) return
      const upload = startBatch()
      for (const file of accepted) add(file, upload)
    },

    cancel(): Promise<unknown> {
      for (const attachment of store.get()) if (attachment.status === 'uploading') remove(attachment)
      return wait()
    },

    /** For a file of a kept draft, which has no URL. */
    setUrl: (localId: number, url: string): void => update(localId, { url, previewUrl: url }),

    /** For a file of a kept draft that was deleted meanwhile. */
    setMissing: (localId: number, errorMessage: string): void =>
      update(localId, { fileId: undefined, status: 'error', errorMessage }),

    /** Files that another question already had. */
    addUploaded(files: readonly AgentApiAttachment[] = []): void {
      const fresh = files.filter(({ id }) => !store.get().some(({ fileId }) => fileId === id))
      store.set([...store.get(), ...fresh.map((file) => toAttachment(file, nextId++))])
    },

    dispose(): void {
      clear()
      for (const url of previewUrls) URL.revokeObjectURL(url)
      previewUrls.clear()
    },
  }
}
