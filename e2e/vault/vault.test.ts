import { execFileSync } from 'node:child_process'
import { createHash, randomBytes } from 'node:crypto'
import { existsSync } from 'node:fs'
import { mkdir, readdir, readFile, stat, writeFile } from 'node:fs/promises'
import path from 'node:path'
import type { Page } from 'playwright-core'
import { deriveOwnerBindingKey, rootMetaBaseName } from '#shared/recording-domain/storage/meta-keys'
import { decodePcmHeader, encodePcmHeader, PCM_HEADER_BYTES } from '#shared/recording-domain/storage/pcm-header'
import { ACCOUNT, expect, type LaunchedApp, test } from '../lib/test'
import { loadVaultClients, OWNER, RECORDING_ID, STEREO_FRAME_BYTES, startCapture } from './vault-page'

const recording = { recordingId: RECORDING_ID, owner: OWNER }
const fileOf = (userData: string, name: string) => path.join(userData, 'recordings', RECORDING_ID, name)

/** Fills frame n with the byte n + 1, and flushes after each frame. */
function writeFrames(page: Page, frameCount: number): Promise<void> {
  return page.evaluate(
    async ([count, frameBytes]) => {
      for (let frame = 0; frame < count; frame += 1) {
        void frameWriter.writeAt(frame * frameBytes, new Uint8Array(frameBytes).fill(frame + 1))
        if (!(await frameWriter.sync()).ok) throw new Error('The flush failed')
      }
    },
    [frameCount, STEREO_FRAME_BYTES] as const,
  )
}

function framesOf(frameCount: number): Buffer {
  return Buffer.concat(Array.from({ length: frameCount }, (_, frame) => Buffer.alloc(STEREO_FRAME_BYTES, frame + 1)))
}

async function expectWholeFrames(app: LaunchedApp, atLeast: number): Promise<void> {
  const file = await readFile(fileOf(app.userData, 'pcm.bin'))
  const frameCount = (file.length - PCM_HEADER_BYTES) / STEREO_FRAME_BYTES
  expect(decodePcmHeader(file, RECORDING_ID).ok).toBe(true)
  expect(frameCount).toBeGreaterThanOrEqual(atLeast)
  expect(file.subarray(PCM_HEADER_BYTES).equals(framesOf(frameCount))).toBe(true)
}

async function storeRecording(userData: string, m4a: Uint8Array): Promise<void> {
  await mkdir(fileOf(userData, ''), { recursive: true })
  await writeFile(fileOf(userData, 'pcm.bin'), encodePcmHeader({ ...recording, channels: 1, createdAtMs: 1 }))
  await writeFile(fileOf(userData, 'audio.m4a'), m4a)
}

const takeWriterLease = (page: Page) =>
  page.evaluate((id) => window.__TESSALOOM__.recordingVault.acquireLock('writer', id), RECORDING_ID)

async function openSecondWindow(app: LaunchedApp): Promise<Page> {
  await app.page.evaluate(() => window.__TESSALOOM__.windows.open({ route: '/settings' }))
  const page = await app.findPage('/settings')
  await page.waitForLoadState()
  return page
}

test.for([
  { run: 'a development run', env: {} },
  { run: 'a packaged run', env: { HOST_PACKAGED: '1' } },
])('in $run, ten seconds written through the port can be played, sought and exported', async ({ env }, { launch }) => {
  const app = await launch({ env })
  const { leaseIds } = await startCapture(app.page)
  await writeFrames(app.page, 50)

  const played = await app.page.evaluate(
    async ({ request, leaseIds }) => {
      const vault = window.__TESSALOOM__.recordingVault
      const whileCapturing = await vault.openPlaybackMedia(request)
      await frameWriter.close()
      for (const leaseId of leaseIds) await vault.releaseLock(leaseId)
      const media = await vault.openPlaybackMedia(request)
      if (!media.ok) throw new Error(media.code)

      const audio = Object.assign(new Audio(), { crossOrigin: 'anonymous', muted: true })
      const next = (type: string) =>
        new Promise((resolve, reject) => {
          audio.addEventListener(type, resolve)
          audio.addEventListener('error', () => reject(new Error(audio.error?.message)))
        })
      audio.src = media.value.url
      await next('loadedmetadata')
      audio.currentTime = 9.5
      await Promise.all([audio.play(), next('ended')])
      await vault.releasePlaybackMedia(media.value.token)
      return { whileCapturing, duration: audio.duration, playedFrom: audio.played.start(0) }
    },
    { request: { ...recording, kind: 'pcm-as-wav' as const }, leaseIds },
  )
  expect(played).toEqual({ whileCapturing: { ok: false, code: 'lock-conflict' }, duration: 10, playedFrom: 9.5 })

  const exporting = app.page.evaluate((request) => window.__TESSALOOM__.recordingVault.exportAudioToDisk(request), {
    ...recording,
    kind: 'pcm-as-wav' as const,
    exportId: 'export',
    suggestedFileName: 'Stand-up',
  })
  const filePath = path.join(app.configFolder, 'Stand-up.wav')
  await app.control({
    command: 'answer',
    number: (await app.nextCall('dialog.showSaveDialog')).number,
    answer: { filePath },
  })
  expect(await exporting).toEqual({ ok: true, value: { status: 'exported', byteLength: 640_044 } })
  const decoded = execFileSync('ffmpeg', [
    '-v',
    'error',
    '-i',
    filePath,
    '-ar',
    '16000',
    '-ac',
    '2',
    '-f',
    's16le',
    '-',
  ])
  expect(decoded.equals(framesOf(50))).toBe(true)
})

test('a page that reloads while it writes leaves a whole file, and another window gets the lease', async ({ app }) => {
  await startCapture(app.page)
  const other = await openSecondWindow(app)
  expect(await takeWriterLease(other)).toEqual({ ok: false, code: 'lock-conflict' })

  // A link that the navigation policy sends to the browser leaves the recording alone.
  await app.page.evaluate(() => location.assign('https://example.com/'))
  await app.nextCall('shell.openExternal')
  await writeFrames(app.page, 10)

  const reloaded = app.page.waitForEvent('load')
  await app.page.evaluate((frameBytes) => {
    let frame = 10
    setInterval(() => {
      void frameWriter.writeAt(frame * frameBytes, new Uint8Array(frameBytes).fill(frame + 1))
      frame += 1
      if (frame === 20) location.reload()
    }, 10)
  }, STEREO_FRAME_BYTES)
  await reloaded

  expect(await takeWriterLease(other)).toMatchObject({ ok: true })
  await expectWholeFrames(app, 10)
})

test('after the application was killed, the flushed audio is there and leftovers are gone', async ({ app }) => {
  await startCapture(app.page)
  await writeFrames(app.page, 10)
  const assetId = RECORDING_ID.slice('local-'.length)
  await app.page.evaluate(
    async ([id, asset]) => {
      const bridge = window.__TESSALOOM__
      await vaultClient.createRecordingVaultClient(bridge).writeAsset(id, asset, new Blob([new Uint8Array(9e6)]))
      await bridge.recordingVault.beginAssetWrite(id, asset)
    },
    [RECORDING_ID, assetId] as const,
  )
  expect(await readdir(fileOf(app.userData, 'assets'))).toHaveLength(2)

  const restarted = await app.restart({ kill: true })
  const status = await restarted.page.evaluate((id) => window.__TESSALOOM__.recordingVault.statPcm(id), RECORDING_ID)
  expect(status).toMatchObject({ value: { status: 'valid', geometry: { totalFrames: 10 } } })
  expect(await readdir(fileOf(app.userData, 'assets'))).toEqual([`${assetId}.bin`])
  expect((await stat(fileOf(app.userData, `assets/${assetId}.bin`))).size).toBe(9e6)
  await expectWholeFrames(restarted, 10)
})

test('an upload arrives byte for byte; signing out ends the next one and forgets the owner', async ({
  launch,
  backend,
}) => {
  const m4a = randomBytes(12_000_000)
  const token = `dev-${ACCOUNT}`
  const app = await launch({ prepare: (userData) => storeRecording(userData, m4a) })
  await loadVaultClients(app.page)
  const request = {
    source: { kind: 'recording-m4a', recordingId: RECORDING_ID },
    owner: OWNER,
    noteId: '',
    fileId: 'a'.repeat(32),
    expectedByteLength: m4a.length,
    token,
    apiBaseUrl: backend.apiUrl,
    headers: { 'x-language': 'en' },
  } as const

  const sent = await app.page.evaluate(
    (upload) => window.__TESSALOOM__.recordingVault.streamUploadAttempt({ ...upload, uploadId: 'first' }),
    request,
  )
  expect(sent).toMatchObject({ value: { kind: 'http', status: 200, body: expect.stringContaining(request.fileId) } })
  const [call] = await backend.calls('/file/upload')
  expect(call?.files).toMatchObject([{ sha256: createHash('sha256').update(m4a).digest('hex'), size: m4a.length }])

  const bindingKey = deriveOwnerBindingKey(backend.apiUrl, token)
  const binding = path.join(app.userData, 'recordings', `${bindingKey && rootMetaBaseName(bindingKey)}.json`)
  await writeFile(binding, '{}')
  await backend.control({ do: 'rule', account: ACCOUNT, path: '/file/upload', stallRequest: true })
  const interrupted = await app.page.evaluate((upload) => {
    const { recordingVault, auth } = window.__TESSALOOM__
    recordingVault.onStreamUploadProgress(({ kind }) => kind === 'started' && void auth.clear(upload.token, 'revoked'))
    return recordingVault.streamUploadAttempt({ ...upload, uploadId: 'second' })
  }, request)
  expect(interrupted).toEqual({ ok: true, value: { kind: 'auth-mismatch' } })
  expect(existsSync(binding)).toBe(false)
})

test('a port that a frame offers is not taken for the vault’s', async ({ app }) => {
  await loadVaultClients(app.page)
  const claimed = await app.page.evaluate(async () => {
    const frame = document.body.appendChild(document.createElement('iframe'))
    const message = { type: 'tessaloom:recording-vault-port-relay', grantId: 'grant', kind: 'pcm' }
    const [fromFrame, fromElsewhere, otherGrant, real] = [1, 2, 3, 4].map(() => new MessageChannel().port1)
    const offer = (port: MessagePort | undefined, init: MessageEventInit) =>
      window.dispatchEvent(
        new MessageEvent('message', { data: message, source: window, origin, ports: port ? [port] : [], ...init }),
      )
    const bridge = {
      ...window.__TESSALOOM__,
      recordingVaultPorts: {
        ...window.__TESSALOOM__.recordingVaultPorts,
        openPcmPort: async (recordingId: string) =>
          ({ ok: true, value: { grantId: 'grant', recordingId, channels: 1, resumeTailFrame: null } }) as const,
        async claimPort() {
          offer(fromFrame, { source: frame.contentWindow })
          offer(fromElsewhere, { origin: 'https://example.com' })
          offer(otherGrant, { data: { ...message, grantId: 'other' } })
          offer(real, {})
          return { ok: true, value: undefined } as const
        },
      },
    }
    const opened = await vaultClient.createRecordingVaultClient(bridge).openPcmTransport('id', { channels: 1 })
    return opened.ok && opened.value.port === real
  })
  expect(claimed).toBe(true)
})
