import { UserFacingError } from '#renderer/data/notes/note-errors'
import { abortable } from '#shared/async/abortable'
import type { UploadRequests } from './upload-requests'

export const NO_LIMITS = { rules: null, audioMaxBytes: null }

export const filesNamed = (...names: string[]) => names.map((name) => new File(['x'], name))

/** Logs every request. One that is named in `scripts` does what its script does, once. */
export function createFakeRequests() {
  const log: string[] = []
  const scripts = new Map<string, (signal: AbortSignal) => Promise<unknown>>()

  async function request(name: string, signal = new AbortController().signal): Promise<void> {
    log.push(name)
    const script = scripts.get(name)
    scripts.delete(name)
    await script?.(signal)
  }

  const requests: UploadRequests = {
    upload: ({ name }, signal) => request(`upload ${name}`, signal).then(() => ({ fileId: name, type: 'document' })),
    attach: (_, { fileId }, signal) => request(`attach ${fileId}`, signal),
    refreshNote: () => request('refresh'),
    createNote: ({ fileParams }, signal) => request(`create ${fileParams.map(({ fileId }) => fileId)}`, signal),
    discardNotes: (noteIds) => request(`discard ${noteIds.length}`),
    explain: (error) => ({ error: 'Offline', retryable: !(error instanceof UserFacingError) }),
  }
  return {
    log,
    scripts,
    loadRequests: async () => requests,
    fail: (name: string) => scripts.set(name, () => Promise.reject(new Error('offline'))),
    refuse: (name: string) => scripts.set(name, () => Promise.reject(new UserFacingError('Damaged', 'Damaged'))),
    stall: (name: string) => scripts.set(name, (signal) => abortable(new Promise(() => {}), signal)),
  }
}
