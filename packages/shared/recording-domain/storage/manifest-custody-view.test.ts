/*
 * Feeds manifests through JSON text into parseRecordingManifestV1Json and looks at the resulting
 * view or error message. Each case starts from a small valid manifest and overrides some members,
 * so a failure can be traced to the members named in the case. The first two tests cover derived
 * values, the last one the checks and their order.
 */
import { expect, test } from 'vitest'
import { parseRecordingManifestV1Json } from './manifest-custody-view'

const recordingId = 'local-0a1b2c3d-0000-4000-8000-000000000001'
const content = (revision: number) => ({ revision, title: '', memos: [], assets: [] })
/**
 * Sealed at revision 2 and edited up to revision 4, which leaves 2 to 4 as the range for confirmed
 * and submitted content.
 */
const sealed = { sealedAt: 5, sealedContent: content(2), content: content(4) }
/**
 * Consistent in itself: both parts name commit c, and the receipt's contentRevision equals the
 * descriptor's revision 2.
 */
const publication = {
  descriptor: { commitId: 'c', content: content(2) },
  receipt: { commitId: 'c', recordingId, contentRevision: 2, noteId: 'AB-1', assets: [{ assetId: 'a', fileId: 'f' }] },
  uploadedAssets: [{ assetId: 'b', fileId: 'g' }],
}
/**
 * The change replaces whole members of the publication, so a changed receipt must be spread from
 * the valid one.
 */
const published = (change: object) => ({ ...sealed, publication: { ...publication, ...change } })

/**
 * Returns the view or, for a corrupt manifest, just the message. JSON.stringify drops undefined
 * members, so passing undefined removes a default.
 */
function parse(members: object) {
  const manifest = {
    formatVersion: 1,
    recordingId,
    owner: { account: 'uid-1', environment: 'e' },
    sealedAt: null,
    ...members,
  }
  const result = parseRecordingManifestV1Json(JSON.stringify(manifest), recordingId)
  return result.kind === 'ok' ? result.manifest : result.error.message
}

test('the note comes from the receipt, the target, the older cloud binding or the id, in that order', () => {
  const refs = { target: { noteId: 'T' }, cloud: { noteId: 'C' } }
  // Each manifest lacks the source that won in the one before, down to the last, which has only
  // the recording id left.
  const views = [{ ...published({}), ...refs }, refs, { cloud: refs.cloud }, { captions: 'not read here' }].map(parse)
  // Note ids arrive normalized: AB-1 becomes ab1, and the id loses its local- prefix and its
  // hyphens.
  expect(views).toMatchObject(['ab1', 't', 'c', '0a1b2c3d000040008000000000000001'].map((noteId) => ({ noteId })))
})

test('the view lists uploaded files and release keys', () => {
  const releases = [
    { ref: { kind: 'audio' }, state: 'authorized' },
    { ref: { kind: 'asset', id: 'a' }, state: 'released' },
  ]
  expect(parse({ ...published({}), releases })).toMatchObject({
    ownerKey: 'e:uid-1',
    releases: [{ key: 'audio' }, { key: 'asset:a' }],
    publication: { remoteAssetFiles: [{ fileId: 'f' }, { fileId: 'g' }] },
  })
})

// The owner case is also damaged in sealedAt, which shows that the owner is checked first. The
// bare publication fails because the manifest is not sealed. Confirmed revision 5 lies above the
// current 4, and submitted revision 2 lies below the confirmed 3.
test.each([
  [{ recordingId: recordingId.toUpperCase() }, 'Recording manifest directory mismatch'],
  [{ owner: {}, sealedAt: -1 }, 'Manifest owner is invalid'],
  [{ sealedAt: undefined }, 'Manifest sealedAt is invalid'],
  [{ content: { ...content(0), memos: [{}] } }, 'Manifest content is invalid'],
  [{ releases: [{ ref: { kind: 'asset' }, state: 'released' }] }, 'Manifest releases are invalid'],
  [{ publication }, 'Manifest publication is invalid'],
  [published({ receipt: { ...publication.receipt, commitId: 'd' } }), 'Manifest publication receipt mismatch'],
  [published({ confirmedContent: content(5) }), 'Manifest confirmedContent is invalid'],
  [published({ confirmedContent: content(3), submittedContent: content(2) }), 'Manifest submittedContent is invalid'],
  [{ target: { noteId: 'a'.repeat(65) } }, 'Manifest noteId is invalid'],
])('damaged manifest %#: %j', (members, message) => {
  expect(parse(members)).toBe(message)
})
