/*
 * Replays short sequences of updates through the pure update function, starting from no document,
 * and compares the serialized result with the exact JSON expected. Each step receives the document
 * the previous one returned, so entries, completeness and revision build up as they would across
 * commits. The epoch is fixed, which keeps the expected text constant. Further tests cover updates
 * that yield no document, stale scans, and texts that the parser must refuse.
 */
import { expect, test } from 'vitest'
import {
  type LocalCustodyObligationDocument,
  type ObligationEntry,
  parseLocalCustodyObligationDocumentJson as parse,
  serializeLocalCustodyObligationDocument as serialize,
} from './obligation-document'
import {
  applyLocalCustodyObligationUpdate,
  type LocalCustodyObligationUpdate,
  type ObligationEntryUpdate,
  type ObligationReconcileUpdate,
} from './obligation-update'

const A = 'local-00000000-0000-4000-8000-00000000000a'
const B = 'local-00000000-0000-4000-8000-00000000000b'
const overlay = { noteId: 'n1', overlay: true, startup: false }
const startup = { noteId: null, overlay: false, startup: true }
const both = { noteId: 'n1', overlay: true, startup: true }

/**
 * Leaves out `kind`, which is enough for an entry update, since the code tests only for
 * 'reconcile'.
 */
const entry = (phase: ObligationEntryUpdate['phase'], desired: ObligationEntry | null) => ({
  ownerKey: 'o',
  recordingId: A,
  phase,
  desired,
})
/**
 * By default the scan found owner `o` with no recordings at all. The expected epoch matches the
 * one that `apply` hands out.
 */
const scan = (expectedRevision: number, more: Partial<ObligationReconcileUpdate> = {}) =>
  ({ kind: 'reconcile', expectedEpoch: 7, expectedRevision, owners: { o: {} }, ...more }) as const
const apply = (document: LocalCustodyObligationDocument | null, update: LocalCustodyObligationUpdate) =>
  applyLocalCustodyObligationUpdate(document, update, () => 7)
/**
 * An update that changes nothing returns the document it was given, so the chain simply goes on
 * with the old one.
 */
const play = (updates: LocalCustodyObligationUpdate[]) =>
  updates.reduce<LocalCustodyObligationDocument | null>((document, update) => apply(document, update).document, null)
const written = entry('after-write', overlay)

// The revision counts applied updates, not calls: in "a complete owner stays empty" the scan gives
// 1, the write 2 and the removal 3, while the repeat stays at 1 because ' N-1' is normalized to
// 'n1' before the comparison.
test.each([
  {
    story: 'before-write only raises flags',
    updates: [written, entry('before-write', startup)],
    owners: { o: { [A]: both } },
    revision: 2,
    partial: true,
  },
  {
    story: 'after-write sets them exactly',
    updates: [written, entry('after-write', startup)],
    owners: { o: { [A]: startup } },
    revision: 2,
    partial: true,
  },
  {
    story: 'a repeat changes nothing',
    updates: [written, entry('after-write', { ...overlay, noteId: ' N-1' })],
    owners: { o: { [A]: overlay } },
    revision: 1,
    partial: true,
  },
  {
    story: 'a partial owner goes with its last entry',
    updates: [written, entry('clear-overlay', null)],
    owners: {},
    revision: 2,
  },
  {
    story: 'a complete owner stays empty',
    updates: [scan(0), written, entry('after-write', null)],
    owners: { o: {} },
    revision: 3,
  },
  {
    story: 'clearing an overlay keeps start-up work',
    updates: [entry('after-write', both), entry('clear-overlay', null)],
    owners: { o: { [A]: { ...both, overlay: false } } },
    revision: 2,
    partial: true,
  },
  { story: 'a scan drops what it did not find', updates: [written, scan(1)], owners: { o: {} }, revision: 2 },
  {
    story: 'a scan keeps what it could not read',
    updates: [written, scan(1, { preservedRecordingIds: [A] })],
    owners: { o: { [A]: overlay } },
    revision: 2,
  },
  {
    story: 'an unread, unknown recording leaves the owner partial',
    updates: [scan(0, { preservedRecordingIds: [B] })],
    owners: { o: {} },
    revision: 1,
    partial: true,
  },
])('$story', ({ updates, owners, revision, partial }) => {
  // Member order matters here, because the serialized text is compared as a string.
  const expected = { version: 1, owners, epoch: 7, revision, ...(partial && { partialOwners: ['o'] }) }
  const document = play(updates)
  expect(document && serialize(document)).toBe(JSON.stringify(expected))
  expect(parse(JSON.stringify(expected))).toEqual(expected)
})

test('a removal creates no document, and a scan of an older document is stale', () => {
  // Removing an entry that does not exist is no change, so the null document comes back.
  expect(play([entry('after-write', null), entry('clear-overlay', null)])).toBeNull()
  const document = play([written])
  // The document is at epoch 7, revision 1: the first scan fails on the revision, the second
  // passes that check and fails on the epoch.
  for (const update of [scan(0), scan(1, { expectedEpoch: 6 })]) {
    expect(apply(document, update)).toEqual({ applied: false, stale: true, document })
  }
})

test.each([
  '"owners":{},"other":1',
  '"owners":{},"epoch":0',
  '"owners":{},"partialOwners":["o"]',
  '"owners":{"o":{}},"partialOwners":["o","o"]',
  '"owners":{"__proto__":{}}',
  '"owners":{"o":{"x":{"noteId":null,"overlay":true,"startup":true}}}',
  `"owners":{"o":{"${A}":{"noteId":"N-1","overlay":true,"startup":true}}}`,
])('a document with %s is refused whole', (members) => {
  expect(parse(`{"version":1,${members}}`)).toBeNull()
})
