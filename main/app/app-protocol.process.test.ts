import path from 'node:path'
import { expect, test, vi } from 'vitest'

// The handler itself needs nothing of the host; importing its module does.
vi.mock('electron', () => ({ net: {}, protocol: {} }))

const { createAppProtocolHandler, createRendererFileResolver } = await import('./app-protocol')

const RENDERER_DIR = path.resolve('/pages')
const INDEX = path.join(RENDERER_DIR, 'index.html')

function setUp(isDev = false) {
  const files = new Set([INDEX, path.join(RENDERER_DIR, 'assets/app.js')])
  const readIndexHtml = vi.fn(async () => '<html><head><title>t</title></head></html>')
  const blocked: string[] = []
  const handler = createAppProtocolHandler({
    isDev,
    mediaHost: 'recording-media',
    indexPath: INDEX,
    handleMediaRequest: async () => new Response('media'),
    resolveRendererFile: createRendererFileResolver({
      rendererDir: RENDERER_DIR,
      indexPath: INDEX,
      appHost: 'app',
      exists: (file) => files.has(file),
    }),
    readIndexHtml,
    fetchFile: async (file) => new Response(path.relative(RENDERER_DIR, file)),
    onBlockedRequest: (type) => blocked.push(type),
  })
  const get = async (address: string) => {
    const response = await handler({ url: `tessaloom-global://${address}` } as Request)
    return { status: response.status, text: await response.text() }
  }
  return { get, blocked, readIndexHtml }
}

test.each([
  ['app/assets/app.js', 200, 'assets/app.js'],
  ['app/assets/missing.js', 404, 'Not found'],
  ['app/note/v1.2', 404, 'Not found'],
  ['other/index.html', 404, 'Not found'],
  ['recording-media/abc', 200, 'media'],
  ['app/..%2f..%2fetc%2fpasswd', 400, 'Bad request'],
  ['app/%E0%A4%A', 400, 'Bad request'],
])('%s: %i %s', async (address, status, text) => {
  expect(await setUp().get(address)).toEqual({ status, text })
})

test('routes and the index itself get one patched index, read once', async () => {
  const { get, readIndexHtml } = setUp()
  const pages = await Promise.all(['app/note/1', 'app/', 'app/index.html'].map(get))
  expect(new Set(pages.map((page) => page.text)).size).toBe(1)
  expect(pages[0]?.text).toMatch(/^<html><head><script>.*randomUUID/s)
  expect(readIndexHtml).toHaveBeenCalledOnce()
})

test('an index that could not be read is read again for the next request', async () => {
  const { get, readIndexHtml } = setUp()
  readIndexHtml.mockRejectedValueOnce(new Error('EMFILE'))
  await expect(get('app/')).rejects.toThrow('EMFILE')
  expect((await get('app/')).status).toBe(200)
})

test('in development the scheme serves only recorded audio', async () => {
  const { get } = setUp(true)
  expect((await get('app/')).status).toBe(404)
  expect((await get('recording-media/abc')).text).toBe('media')
})
