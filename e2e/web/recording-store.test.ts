import path from 'node:path'
import { chromium, type Page } from 'playwright-core'
import { rolldown } from 'rolldown'
import { expect, test } from 'vitest'
import { PROJECT_ROOT } from '../lib/application'

const ID = 'local-0a1b2c3d-0000-4000-8000-000000000001'
const ADDRESS = 'http://store.localhost/'
const HEADER = { recordingId: ID, channels: 2, createdAtMs: 1, owner: { account: 'uid-1', environment: 'test' } }

async function bundle(file: string): Promise<string> {
  const renderer = path.join(PROJECT_ROOT, 'packages/renderer')
  const options = { input: path.join(renderer, file), resolve: { alias: { '#renderer': renderer } } }
  const { output } = await (await rolldown({ ...options, logLevel: 'silent' })).generate({
    format: 'iife',
    name: 'code',
  })
  return output[0].code
}

/** With a profile on disk, because a private window has no quota. */
const openBrowser = () =>
  chromium.launchPersistentContext('', { executablePath: '/usr/bin/chromium', args: ['--no-sandbox'] })

/** An empty page with the store's worker beside it, without the application. */
async function openEmptyPage(page: Page): Promise<void> {
  const worker = await bundle('foundation/recording-storage/opfs-meta.worker.ts')
  await page.route(`${ADDRESS}**`, (route) =>
    route.request().url().endsWith('.js')
      ? route.fulfill({ contentType: 'text/javascript', body: worker })
      : route.fulfill({ contentType: 'text/html', body: '' }),
  )
  await page.goto(ADDRESS)
}

async function openStore(page: Page) {
  await openEmptyPage(page)
  await page.evaluate("globalThis.workers = [1, 2].map(() => new Worker('/worker.js'))")
  let id = 0

  return {
    /** The reply without its id. `worker` 1 is that of another tab. */
    ask: (type: string, fields: object = {}, worker = 0): Promise<Record<string, unknown>> =>
      page.evaluate(
        ([request, index]) => {
          const target: Worker = Reflect.get(globalThis, 'workers')[index]
          const { bytes, ...rest } = request as { bytes?: number[] }
          return new Promise((resolve) => {
            target.onmessage = ({ data: { id: _, ...reply } }) => resolve(reply)
            target.postMessage(bytes ? { ...rest, buffer: new Uint8Array(bytes).buffer } : rest)
          })
        },
        [{ type, id: ++id, ...fields }, worker] as const,
      ),
    /** Null where there is no such file. */
    read: (...names: string[]): Promise<string | null> =>
      page.evaluate(async (segments) => {
        let directory = await navigator.storage.getDirectory()
        const name = segments.pop() ?? ''
        for (const segment of segments) directory = await directory.getDirectoryHandle(segment)
        const file = await directory.getFileHandle(name).catch(() => null)
        return file && (await file.getFile()).text()
      }, names),
    write: (name: string, text: string): Promise<void> =>
      page.evaluate(
        async ([file, content]) => {
          const handle = await (await navigator.storage.getDirectory()).getFileHandle(file, { create: true })
          const stream = await handle.createWritable()
          await stream.write(content)
          await stream.close()
        },
        [name, text] as const,
      ),
  }
}

test('the browser’s store survives torn writes, keeps a second writer out and publishes only whole files', async () => {
  const browser = await openBrowser()
  try {
    const page = await browser.newPage()
    const { ask, read, write } = await openStore(page)
    const ok = { type: 'ok' }

    // The browser's own estimate shows free space even then.
    const devtools = await page.context().newCDPSession(page)
    const { origin } = new URL(ADDRESS)
    await devtools.send('Storage.overrideQuotaForOrigin', { origin, quotaSize: 32 * 1024 * 1024 })
    expect(await ask('probe-opfs')).toEqual({ type: 'probe-result', available: true, isFull: true })
    await devtools.send('Storage.overrideQuotaForOrigin', { origin })
    expect(await ask('probe-opfs')).toEqual({ type: 'probe-result', available: true, isFull: false })

    const binding = { scope: { kind: 'root' }, baseName: 'owner-a-b' }
    for (const jsonText of ['"first"', '"second"']) {
      expect(await ask('write-dual-slot', { ...binding, jsonText })).toEqual(ok)
    }
    expect(await read('owner-a-b.b.bin')).toContain('"second"')
    await write('owner-a-b.b.bin', 'TLMETA01 torn')
    expect(await ask('ensure-dual-slot', { ...binding, jsonText: '"third"' })).toEqual({
      type: 'json',
      jsonText: '"first"',
    })
    expect(await ask('delete-dual-slot', binding)).toEqual(ok)
    expect(await read('owner-a-b.a.bin')).toBeNull()

    // The document of an earlier version is taken over.
    const entry = { noteId: null, overlay: false, startup: true }
    const document = { version: 1, owners: { 'test:uid-2': { [ID]: entry } }, epoch: 5, revision: 7 }
    await write('recording-obligations.v1.json', JSON.stringify(document))
    const update = { ownerKey: 'test:uid-1', recordingId: ID, phase: 'after-write', desired: entry }
    expect(await ask('update-obligations', { update })).toMatchObject({
      result: { applied: true, document: { epoch: 5, revision: 8, owners: { 'test:uid-2': { [ID]: entry } } } },
    })
    expect(await read('recording-obligations.v1.json')).toBeNull()

    expect(await ask('init-pcm', { header: HEADER })).toEqual(ok)
    expect(await ask('init-pcm', { header: HEADER })).toEqual(ok)
    const foreign = { ...HEADER, owner: { account: 'uid-2', environment: 'test' } }
    expect(await ask('init-pcm', { header: foreign })).toEqual({ type: 'err', code: 'ownership-mismatch' })

    const pcm = { recordingId: ID, channels: 2 }
    const { sinkId } = await ask('pcm-sink-open', pcm)
    expect(await ask('pcm-sink-open', pcm, 1)).toEqual({ type: 'err', code: 'lock-conflict' })
    const samples = Array.from({ length: 803 }, (_, index) => index % 100)
    expect(await ask('pcm-sink-write', { sinkId, logicalOffset: 0, bytes: samples })).toEqual(ok)
    expect(await ask('pcm-sink-close', { sinkId })).toEqual(ok)
    expect(await ask('pcm-sink-sync', { sinkId })).toEqual({ type: 'err', code: 'aborted' })
    expect(await ask('repair-pcm-tail', { recordingId: ID })).toMatchObject({
      geometry: { alignedPayloadBytes: 800, needsTailRepair: false },
    })
    const resumed = await ask('pcm-sink-open', { ...pcm, resume: { totalFrames: 1, tailBytes: 400 } }, 1)
    expect(Object.values(resumed.resumeTailFrame as object)).toEqual(samples.slice(0, 400))

    const { transcodeId } = await ask('transcode-open', { recordingId: ID, destination: { kind: 'recording-m4a' } })
    await ask('transcode-write', { transcodeId, offset: 0, bytes: [65, 66, 67] })
    expect(await read(ID, 'audio.m4a')).toBeNull()
    expect(await ask('transcode-finalize', { transcodeId, fastStartRelocate: true })).toMatchObject({
      byteLength: 3,
      fastStartRelocated: false,
      ephemeralFileName: null,
    })
    expect(await read(ID, 'audio.m4a')).toBe('ABC')
  } finally {
    await browser.close()
  }
})

test('tabs take leases as windows do, and a closed tab gives its own back', async () => {
  const browser = await openBrowser()
  try {
    const tabs = [await browser.newPage(), await browser.newPage()] as const
    const locks = await bundle('recording/vault/browser/browser-locks.ts')
    for (const tab of tabs) {
      await openEmptyPage(tab)
      await tab.evaluate(`${locks}; globalThis.locks = code.createBrowserLocks(); globalThis.events = []`)
      await tab.evaluate('locks.subscribe((event) => events.push(event.kind))')
    }
    const [first, second] = tabs
    const acquire = (tab: Page, kind: string, id = ID): Promise<string> =>
      tab.evaluate(`locks.acquire${kind}('${id}').then((lease) => lease.code ?? 'granted')`)

    expect(await Promise.all(tabs.map((tab) => acquire(tab, 'Writer')))).toEqual(
      expect.arrayContaining(['granted', 'lock-conflict']),
    )
    const [holder, other] = (await first.evaluate(`locks.isOwnWriter('${ID}')`)) ? [first, second] : [second, first]
    expect(await acquire(holder, 'Capturing')).toBe('granted')
    expect(await acquire(other, 'Capturing', ID.replace('1', '2'))).toBe('lock-conflict')
    expect(await acquire(other, 'BackupReader')).toBe('lock-conflict')

    await holder.close()
    await other.waitForFunction("events.join() === 'capture-started,capture-ended'")
    expect(await acquire(other, 'BackupReader')).toBe('granted')
    expect(await acquire(other, 'BackupReader')).toBe('granted')
    expect(await acquire(other, 'BackupExclusive')).toBe('lock-conflict')
    expect(await acquire(other, 'Writer')).toBe('granted')
  } finally {
    await browser.close()
  }
})
