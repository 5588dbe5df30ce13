import { expect, test } from 'vitest'
import { pcmToWav } from '#shared/audio/wav'
import { unwrapVaultResult, vaultErr } from '#shared/recording-domain/storage/vault-result'
import { ID, ORIGIN, OWNER, startVault } from '../start-vault.fixture'
import { parseByteRangeHeader } from './byte-range-header'

const WAV = { recordingId: ID, owner: OWNER, kind: 'pcm-as-wav' } as const
const PAYLOAD = Uint8Array.from({ length: 300_000 }, (_, index) => index % 251)

async function startPlayback() {
  const rig = await startVault()
  await rig.storePcm(PAYLOAD)
  const media = unwrapVaultResult(await rig.page.openPlaybackMedia(WAV))
  const get = (range?: string) => rig.getMedia(media.url, { headers: range === undefined ? {} : { range } })
  return { ...rig, media, get }
}

test.each([
  ['bytes=0-499', 0, 500],
  ['bytes=500-', 500, 1000],
  ['bytes=-200', 800, 1000],
  ['bytes=-5000', 0, 1000],
  ['bytes=900-5000', 900, 1000],
  ['BYTES= 0-1 ', 0, 2],
])('the range %s of 1000 bytes', (header, start, end) => {
  expect(parseByteRangeHeader(header, 1000)).toEqual({ start, end })
})

test.each(['bytes=1000-', 'bytes=5-4', 'bytes=-0', 'bytes=-', 'bytes=0-1,5-6', 'items=0-1', 'bytes=0 - 1'])(
  'the range %s cannot be satisfied',
  (header) => expect(parseByteRangeHeader(header, 1000)).toBeNull(),
)

test('the PCM is served as a WAV file, whole and in ranges', async () => {
  const { get } = await startPlayback()
  const wav = Buffer.from(pcmToWav(PAYLOAD))
  expect(Buffer.from(await get().arrayBuffer()).equals(wav)).toBe(true)
  for (const [start, end] of [
    [0, 10],
    [40, 48],
    [44, 50],
  ] as const) {
    const response = get(`bytes=${start}-${end - 1}`)
    expect(Buffer.from(await response.arrayBuffer())).toEqual(wav.subarray(start, end))
    expect(Object.fromEntries(response.headers)).toMatchObject({
      'content-range': `bytes ${start}-${end - 1}/300044`,
      'access-control-allow-origin': ORIGIN,
    })
  }
})

test('requests are judged by method, requester, path and range, in that order', async () => {
  const { get, getMedia, media, page } = await startPlayback()
  const responses = [
    getMedia(media.url, { method: 'POST' }, 'null'),
    getMedia(media.url, { headers: { origin: ORIGIN, referer: ORIGIN } }, 'https://example.com'),
    getMedia(media.url, {}, ''),
    getMedia(`${media.url}%2f`),
    getMedia(media.url.slice(0, -1)),
    get('bytes=999999-'),
    getMedia(media.url, { method: 'HEAD' }),
  ]
  expect(responses.map(({ status }) => status)).toEqual([405, 403, 403, 400, 404, 416, 200])
  expect(responses[1]?.headers.has('access-control-allow-origin')).toBe(false)
  expect(await page.openPlaybackMedia({ ...WAV, owner: { ...OWNER, account: 'uid-bob' } })).toEqual(
    vaultErr('ownership-mismatch'),
  )
})

test('a capture that starts ends the running response and the URL', async () => {
  const { get, page, openPage, media } = await startPlayback()
  expect(await openPage().releasePlaybackMedia(media.token)).toEqual(vaultErr('ownership-mismatch'))
  const running = get()
  await page.acquireLock('capturing', ID)
  await expect(running.arrayBuffer()).rejects.toThrow('Playback media stream interrupted: aborted')
  expect(get().status).toBe(404)
})
