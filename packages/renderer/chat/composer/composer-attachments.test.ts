import { expect, test, vi } from 'vitest'
import { createDeferred } from '#shared/async/deferred'
import { createComposerAttachments, keptFilesOf, uploadedFilesOf } from './composer-attachments'

const fileOf = (name: string, content = 'x') => new File([content], name)

function setUp() {
  const uploads = new Map<string, ReturnType<typeof createDeferred<{ fileId: string; url: null }>>>()
  const onRefused = vi.fn()
  const onFailed = vi.fn(() => 'failed')
  const attachments = createComposerAttachments({
    onRefused,
    onFailed,
    startBatch: () => (file, signal) => {
      const upload = createDeferred<{ fileId: string; url: null }>()
      signal.addEventListener('abort', () => upload.reject(signal.reason))
      uploads.set(file.name, upload)
      return upload.promise
    },
  })
  return { attachments, uploads, onRefused, onFailed }
}

test('audio, video and empty files are refused, each kind once', () => {
  const { attachments, onRefused } = setUp()
  attachments.addFiles([fileOf('a.mp3'), fileOf('b.mp3'), fileOf('c.mp4'), fileOf('d.txt', '')])
  expect([onRefused.mock.calls.flat(), attachments.store.get()]).toEqual([
    ['audio-unsupported', 'video-unsupported', 'empty-file'],
    [],
  ])
})

test('a file of a kept draft that is gone stays visible, and is not sent', () => {
  const { attachments } = setUp()
  attachments.addUploaded([{ id: 'old', url: '', name: 'old.txt', mimeType: 'text/plain', fileSize: 1 }])
  attachments.setMissing(0, 'gone')
  const [file] = attachments.store.get()
  expect([file?.errorMessage, uploadedFilesOf(attachments.store.get())]).toEqual(['gone', []])
})

test('only finished files are sent; a failed one stays visible, also in a kept draft, and a cancelled one goes silently', async () => {
  const { attachments, uploads, onFailed } = setUp()
  attachments.addFiles(['good', 'bad', 'slow'].map((name) => fileOf(name)))
  const waiting = attachments.wait()
  uploads.get('good')?.resolve({ fileId: 'f', url: null })
  uploads.get('bad')?.reject(new Error('refused'))
  await vi.waitFor(() => expect(onFailed).toHaveBeenCalled())
  await attachments.cancel()

  expect([await waiting, onFailed.mock.calls.length]).toEqual([false, 1])
  expect(attachments.store.get()).toMatchObject([{ status: 'done' }, { status: 'error', errorMessage: 'failed' }])
  expect(uploadedFilesOf(attachments.store.get())).toMatchObject([
    { id: 'f', name: 'good', mimeType: 'application/octet-stream' },
  ])

  const { attachments: next } = setUp()
  next.addUploaded(keptFilesOf(attachments.store.get()))
  expect(next.store.get()).toMatchObject([
    { fileId: 'f', status: 'done' },
    { meta: { name: 'bad' }, status: 'error' },
  ])
  attachments.dispose()
})
