/*
 * Checks which local files a recording may give up, what it still owes, and which manifests are
 * refused on reading. One sealed manifest is the base: publish adds a descriptor and a receipt,
 * while released and submitting build later states as copies. Manifests also go through JSON and
 * the reader, so the schema and the consistency checks are covered together.
 */
import { expect, test } from 'vitest'
import { deriveLocalCustodyObligation, readCustodyManifestFacts } from '../custody/manifest-obligation'
import published from '../published-manifest.fixture.json'
import { type RecordingManifestV1, readRecordingManifestV1, type SaveReceipt } from '../recording-manifest'
import { byteRefKey } from '../storage/manifest-custody-view'
import { AUDIO_REF, assetRef, isRecordingSettled, listReleasableByteRefs } from './byte-releases'
import { attachFinishRequest } from './finish-request'
import { buildPublicationDescriptor } from './publication-descriptor'

const recordingId = 'local-00000000-0000-4000-8000-000000000001'
const assetId = '00000000-0000-4000-8000-000000000002'
/**
 * The published cases hold only if the descriptor turns the asset id into this same form without
 * hyphens, as file ids are compared exactly.
 */
const fileId = assetId.replaceAll('-', '')
const owner = { account: 'uid-1', environment: 'test' }

const content: RecordingManifestV1['content'] = {
  revision: 2,
  title: 'Plans',
  memos: [],
  // Not in the order of the schema, which reading changes.
  markers: [{ imageIds: [assetId], timestampSec: 0.5, kind: 'image', markerId: 'k' }],
  assets: [
    {
      assetId,
      name: 'a.png',
      mimeType: 'image/png',
      size: 3,
      fileType: 'image',
      target: { kind: 'marker', markerId: 'k' },
    },
  ],
}

/**
 * 16,000 samples at 16,000 Hz are one second, hence the durationMs of 1000 expected below. Current
 * and sealed content are the same object, so nothing counts as edited yet.
 */
const sealed = attachFinishRequest({
  formatVersion: 1,
  recordingId,
  owner,
  createdAt: 1000,
  target: { noteId: 'note', memoId: 'memo' },
  cloud: null,
  backup: { segments: [], content: null },
  interruptions: [],
  format: { channels: 2, sampleRate: 16000, encoding: 'pcm-s16le' },
  audio: { totalFrames: 5, tailBytes: 0, sampleCount: 16_000 },
  content,
  sealedContent: content,
  sealedAt: 2000,
})

function publish(change: Partial<SaveReceipt> = {}): RecordingManifestV1 {
  // The descriptor comes from the unchanged manifest, so a change makes the receipt alone disagree
  // with it.
  const descriptor = buildPublicationDescriptor(sealed)
  if (descriptor === null) throw new Error('Not publishable')
  const receipt: SaveReceipt = {
    commitId: 'finish:memo',
    recordingId,
    noteId: 'note',
    memoId: 'memo',
    sampleCount: 16_000,
    contentRevision: 2,
    audio: { fileId: 'memo', channels: 2 },
    assets: [{ assetId, fileId }],
    verifiedBy: 'finish-receipt',
    owner,
    request: sealed.finishRequest,
    ...change,
  }
  const progress = { confirmedContent: content, submittedContent: null, uploadedAssets: [], createdMemoIds: [] }
  return { ...sealed, publication: { descriptor, receipt, ...progress } }
}

/**
 * Writing to JSON drops members that are undefined, as on disk, and reading throws if the result
 * is inconsistent.
 */
const reread = (manifest: RecordingManifestV1) => readRecordingManifestV1(JSON.stringify(manifest), recordingId)
const released = (state: 'authorized' | 'released'): RecordingManifestV1 => ({
  ...publish(),
  releases: [
    { ref: AUDIO_REF, state: 'released' },
    { ref: assetRef(assetId), state },
  ],
})

const submitting = (manifest: RecordingManifestV1, submittedContent: RecordingManifestV1['content']) => ({
  ...manifest,
  publication: manifest.publication && { ...manifest.publication, submittedContent },
})

test('manifests that are on users’ disks are read as they are, and only a wrong finish request is replaced', () => {
  const { publication, releases, ...waiting } = published
  const read = (manifest: object) => readRecordingManifestV1(JSON.stringify(manifest), published.recordingId)
  const withRequest = (change: object) => ({ ...waiting, finishRequest: { ...waiting.finishRequest, ...change } })
  // The member language is not in the schema and still has to survive reading, next to a changed
  // duration.
  for (const manifest of [published, waiting, withRequest({ durationMs: 5099, language: 'en' })]) {
    expect(read(manifest)).toEqual(manifest)
  }
  expect(read(withRequest({ title: 'Others' }))).toEqual(waiting)
})

test('the finish request carries a marker’s picture in the marker, not as an attachment', () => {
  // The time 1500 equals createdAt 1000 plus the marker's 0.5 seconds in milliseconds.
  expect(sealed.finishRequest).toMatchObject({
    durationMs: 1000,
    channelLayout: ['microphone', 'system'],
    markers: [{ clientTs: 1500, markerJson: expect.stringContaining(fileId) }],
    attachments: [],
  })
})

// Each row gives a name, a manifest, the refs it may release and the obligation left. An edit to
// revision 3 against a confirmed revision 2 holds back the asset but not the audio, and an asset
// in submitted content is kept even when the newest content dropped it. Refs already listed in
// releases are not offered again.
test.each<[string, RecordingManifestV1, string[], object | null]>([
  ['sealed', sealed, [], { overlay: true, startup: true }],
  ['published', publish(), ['audio', `asset:${assetId}`], { overlay: false, startup: true }],
  ['edited since', { ...publish(), content: { ...content, revision: 3 } }, ['audio'], { overlay: true, startup: true }],
  [
    'sending a file that is removed meanwhile',
    { ...submitting(publish(), { ...content, revision: 3 }), content: { ...content, revision: 4, assets: [] } },
    ['audio'],
    { overlay: true, startup: true },
  ],
  ['released, but sending', submitting(released('released'), content), [], { overlay: true, startup: true }],
  ['half released', released('authorized'), [], { overlay: false, startup: true }],
  ['settled', released('released'), [], null],
])('what a recording that is %s may release, and still owes', (name, manifest, releasable, obligation) => {
  const facts = readCustodyManifestFacts(JSON.stringify(manifest), recordingId)
  expect(listReleasableByteRefs(reread(manifest)).map(byteRefKey)).toEqual(releasable)
  expect(facts && deriveLocalCustodyObligation(facts.fact)).toEqual(obligation && { noteId: 'note', ...obligation })
  expect(isRecordingSettled(manifest)).toBe(name === 'settled')
})

// Each row breaks one thing. In the read-back receipt, 16,000 samples of two 16-bit channels
// already fill 64,000 bytes, which leaves no room for the WAV header.
test.each<[string, RecordingManifestV1]>([
  ['a receipt for less audio', publish({ sampleCount: 15_999 })],
  ['a receipt for another owner', publish({ owner: { ...owner, account: 'uid-2' } })],
  ['a receipt that lacks an asset', publish({ assets: [] })],
  [
    'an unverified receipt of the wrong size',
    publish({ verifiedBy: 'read-back', audio: { fileId: 'memo', channels: 2, size: 64_000 } }),
  ],
  ['a release without a publication', { ...sealed, releases: [{ ref: AUDIO_REF, state: 'authorized' }] }],
])('%s releases nothing and makes the manifest unreadable', (_, manifest) => {
  // The manifest goes in directly, because reread would throw before anything could be listed.
  expect(listReleasableByteRefs(manifest)).toEqual([])
  // The word "inconsistent" shows that the schema accepted the shape and a later check refused it;
  // a schema failure says "invalid".
  expect(() => reread(manifest)).toThrow('inconsistent')
})
