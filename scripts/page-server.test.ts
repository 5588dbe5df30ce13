import { once } from 'node:events'
import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises'
import { get } from 'node:http'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { servePages } from './page-server.mjs'

test('survives malformed paths and serves nothing outside its folder', async () => {
  const folder = await mkdtemp(path.join(tmpdir(), 'page-server-'))
  onTestFinished(() => rm(folder, { recursive: true }))
  await mkdir(path.join(folder, 'pages'))
  await writeFile(path.join(folder, 'pages/index.html'), 'page')
  await writeFile(path.join(folder, 'secret.txt'), 'secret')
  const port = await servePages(path.join(folder, 'pages'))

  async function readStatus(target: string): Promise<number> {
    const [response] = await once(get({ host: '127.0.0.1', port, path: target, agent: false }), 'response')
    return response.resume().statusCode
  }
  const targets = ['//', '/%00.js', '/../secret.txt', '/boards?file=a.txt']
  expect(await Promise.all(targets.map(readStatus))).toEqual([200, 404, 404, 200])
})
