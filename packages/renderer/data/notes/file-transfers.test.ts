/*
 * Runs a download and several uploads against stubbed browser globals, without a network or a real
 * dialog. The stubs have to be in place before the function under test is called, and are removed
 * after each test. For downloads, a fake picker collects the file name and the text written. For
 * uploads, a fake request hands itself to the test's `answer`, which plays the part of the server.
 */
import { QueryClient } from '@tanstack/react-query'
import { afterEach, expect, test, vi } from 'vitest'
import { downloadUrlToFile } from '#renderer/markdown/file-urls/download-url-to-file'
import { uploadFile } from './upload-file'

afterEach(() => {
  vi.unstubAllGlobals()
})

/**
 * The returned object fills while the download runs: the name when the picker opens, the text
 * chunk by chunk. A URL ending in `fresh` yields four bytes, any other a 403.
 */
function stubSaveDialog() {
  const saved = { name: '', text: '' }
  const decoder = new TextDecoder()
  const write = (chunk: Uint8Array) => {
    saved.text += decoder.decode(chunk)
  }
  async function showSaveFilePicker({ suggestedName }: { suggestedName: string }) {
    saved.name = suggestedName
    return { createWritable: async () => new WritableStream({ write }) }
  }
  vi.stubGlobal('window', { showSaveFilePicker })
  vi.stubGlobal('fetch', async (url: string) =>
    url.endsWith('fresh')
      ? new Response('tide', { headers: { 'content-length': '4' } })
      : new Response('denied', { status: 403 }),
  )
  return saved
}

test('a download renews an expired URL and is streamed into the chosen file', async () => {
  const saved = stubSaveDialog()
  const progress: (number | null)[] = []
  const options = { refreshUrl: async () => 'https://files.example/a.pdf?fresh' }
  await downloadUrlToFile(
    'https://files.example/a.pdf?old',
    '../Report: v1.2',
    (value) => progress.push(value),
    options,
  )
  // The name loses `../`, its colon becomes `_`, and `.pdf` comes from the URL, as `v1.2` does not
  // count as an extension. Progress stops at 0.99 before the final 1.
  expect([saved, progress]).toEqual([{ name: 'Report_ v1.2.pdf', text: 'tide' }, [0, 0.99, 1]])
})

test('a refused download writes nothing', async () => {
  const saved = stubSaveDialog()
  await expect(downloadUrlToFile('https://files.example/a.pdf', 'a')).rejects.toThrow('status 403')
  expect(saved.text).toBe('')
})

class FakeRequest {
  /**
   * The code under test constructs the request itself, so the answer reaches the instance through
   * a static field, which `upload` sets beforehand.
   */
  static answer: (request: FakeRequest) => void
  readonly upload: { onprogress?(event: object): void } = {}
  readonly headers: Record<string, string> = {}
  form = new FormData()
  onload = () => {}
  onerror = () => {}
  onabort = () => {}
  open() {}
  /**
   * Looks up `onabort` when called, and so reaches the handler assigned after construction.
   */
  abort = () => this.onabort()
  setRequestHeader = (name: string, value: string) => Object.assign(this.headers, { [name]: value })
  /**
   * Status and text are put on the request before `onload` runs, because the handler takes no
   * arguments and has to read them there.
   */
  respond = (status: number, body: object) =>
    Object.assign(this, { status, responseText: JSON.stringify(body) }).onload()
  send(form: FormData) {
    this.form = form
    FakeRequest.answer(this)
  }
}

function upload(
  answer: (request: FakeRequest, controller: AbortController) => void,
  onProgress?: (fraction: number) => void,
) {
  const controller = new AbortController()
  FakeRequest.answer = (request) => answer(request, controller)
  vi.stubGlobal('XMLHttpRequest', FakeRequest)
  vi.stubGlobal('navigator', { userAgent: '', onLine: true })
  // Every fetch gets this one body, whatever its URL.
  vi.stubGlobal('fetch', async () => Response.json({ code: 0, data: { appConfigs: [], usedSize: 0, limitSize: 0 } }))
  const options = { queryClient: new QueryClient(), signal: controller.signal, noteId: 'n' }
  return uploadFile('token', new File(['tide'], 'a.txt'), 'document', onProgress, options)
}

test('an upload sends the form with the token and reports its progress', async () => {
  const onProgress = vi.fn()
  const result = await upload((request) => {
    expect([[...request.form.keys()], request.headers['x-access-token']]).toEqual([['file', 'type', 'noteId'], 'token'])
    request.upload.onprogress?.({ lengthComputable: true, loaded: 1, total: 4 })
    request.respond(200, { code: 0, data: { fileId: 'f' } })
  }, onProgress)
  // One of four bytes gives 0.25, and a response without a URL gives null.
  expect([result, onProgress.mock.calls]).toEqual([{ fileId: 'f', url: null }, [[0.25]]])
})

// A status of 200 is not enough: a body with code 12302 rejects too, and the error carries that
// code.
test.each<[object, Parameters<typeof upload>[0]]>([
  [{ message: 'Upload failed with status 413' }, (request) => request.respond(413, {})],
  [{ code: 12302 }, (request) => request.respond(200, { code: 12302 })],
  [{ name: 'UploadNetworkError' }, (request) => request.onerror()],
  [{ name: 'AbortError' }, (_, controller) => controller.abort()],
])('an upload fails with %j', async (expected, answer) => {
  await expect(upload(answer)).rejects.toMatchObject(expected)
})
