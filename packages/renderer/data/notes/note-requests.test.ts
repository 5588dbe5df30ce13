/*
 * Tests the note requests, the storage check and the upload rules against a stubbed `fetch`, so
 * the real code runs from the public function down to the network call. Most tests set one backend
 * envelope with `answerWith` and then look at the result or the error. Calling it again midway
 * changes what the backend says from then on. The last test makes `fetch` reject instead, to stand
 * for an unreachable backend.
 */
import { QueryClient } from '@tanstack/react-query'
import { expect, test, vi } from 'vitest'
import { isNotFoundError } from '#renderer/foundation/errors/is-not-found'
import { systemConfigQuery } from '#renderer/foundation/system-config'
import { completeNoteWithAi, fetchAudioProcessStatus, rewriteVoiceText, startAudioProcess } from './ai-repo'
import { planAttachmentUpload } from './attachment-quota'
import { fetchNoteDetail, fetchNoteKeywordSearch, fetchNoteList, isNoteDeleted } from './note-fetches'
import { createSpaceCheck } from './storage-space'
import { parseUploadResponse } from './upload-file'
import { parseAttachmentSizeRules, uploadRules } from './upload-rules'

/**
 * A new `Response` is built for each call because a body can be read only once. The mock is
 * returned so that a test can check whether anything was sent.
 */
function answerWith(envelope: object) {
  const fetch = vi.fn(async (_url: string, _init: RequestInit) => Response.json(envelope))
  vi.stubGlobal('fetch', fetch)
  vi.stubGlobal('navigator', { userAgent: '', onLine: true })
  return fetch
}

const source = { noteId: 'n', sourceId: 'm', sourceType: 'memo' } as const

// Code 0 means success, so these errors come from the check of the payload and not from a refusal.
// The blank `context` shows that whitespace counts as empty too.
test.each([
  { call: () => fetchNoteDetail('n', 't'), data: null, userMessage: 'Fetch note detail failed: empty payload' },
  { call: () => completeNoteWithAi('t', 'text'), data: undefined, userMessage: 'AI completion failed' },
  { call: () => rewriteVoiceText('t', 'text'), data: { context: ' \n' }, userMessage: 'AI voice polish failed' },
])('an empty success fails with "$userMessage"', async ({ call, data, userMessage }) => {
  answerWith({ code: 0, data })
  await expect(call()).rejects.toMatchObject({
    name: 'NoteApiError',
    code: 0,
    userMessage,
    requestId: expect.any(String),
  })
})

test('refusals stay recognisable', async () => {
  answerWith({ code: 10308, desc: 'gone' })
  const error = await fetchNoteDetail('n', 't').catch((failure: unknown) => failure)
  expect(error).toMatchObject({ message: 'Note API business error: /note/detail code=10308', desc: 'gone' })
  expect(isNotFoundError(error)).toBe(true)

  answerWith({ code: 10501, desc: 'busy' })
  await expect(startAudioProcess('t', source)).rejects.toMatchObject({
    name: 'AudioProcessInProgressError',
    desc: 'busy',
  })
})

// Two things must hold: the note is named in the deletion, and the backend answers 10308. Another
// failure such as 10501 proves nothing, and in the last row the deletion names a different note.
test.each([
  [['n'], { code: 10308 }, true],
  [['n'], { code: 0, data: { noteId: 'n' } }, false],
  [['n'], { code: 10501 }, false],
  [['other'], { code: 10308 }, false],
])('after a deletion of %j, a note that is answered with %j counts as deleted: %j', async (noteIds, answer, isGone) => {
  answerWith(answer)
  expect(await isNoteDeleted({ kind: 'notes', noteIds }, 'n', 't')).toBe(isGone)
})

test('an invalid request is never sent, and a status without data is no task', async () => {
  const fetch = answerWith({ code: 0 })
  await expect(fetchNoteList({ page: 0 }, 't')).rejects.toThrow()
  await expect(fetchNoteKeywordSearch({ keyword: ' ', type: 'note', page: 1 }, 't')).rejects.toThrow(
    'non-empty keyword',
  )
  // This must stand before the status read below, which does reach `fetch`.
  expect(fetch).not.toHaveBeenCalled()
  expect(await fetchAudioProcessStatus('t', source)).toBeUndefined()
})

test('the space check counts its batch, reads again after a refusal, and passes all when use is unknown', async () => {
  answerWith({ code: 0, data: { usedSize: 50, limitSize: 100, reservedBytes: 10 } })
  const client = new QueryClient()
  const check = createSpaceCheck(client, 't')
  // 50 used, 10 reserved and 30 new make 90 of 100, so the file passes and its 30 bytes count from
  // now on.
  await check(30)
  // 80 used, 10 reserved and 11 new make 101. The error reports 80, which includes the accepted 30
  // but not the reserved bytes.
  await expect(check(11)).rejects.toMatchObject({ code: 12302, responseBody: { data: { usedSize: 80 } } })
  // Exactly 100 still fits, which also shows that the refused 11 bytes were not counted.
  await check(10)

  // The refusal above outdated the cached figures, so a new check on the same client reads this
  // answer. With the old ones, 50 + 10 + 100 would be refused.
  answerWith({ code: 0, data: { usedSize: 0, limitSize: 100 } })
  await createSpaceCheck(client, 't')(100)

  // A new client has no cached figures to fall back on, so the failed read leaves the use unknown.
  answerWith({ code: 6 })
  await expect(createSpaceCheck(new QueryClient(), 't')(1e12)).resolves.toBeUndefined()
})

// A refusal passes on the backend's own text. A `fileId` of the wrong type makes the whole answer
// invalid, while a missing one has a message of its own.
test.each([
  [{ code: 12302, desc: 'full' }, 'full'],
  ['<html>', 'Invalid upload response'],
  [{ code: 0, data: { fileId: 7 } }, 'Invalid upload response'],
  [{ code: 0, data: { fileUrl: 'u' } }, 'Upload succeeded but fileId is missing'],
])('the upload answer %j fails with "%s"', (body, message) => {
  expect(() => parseUploadResponse(body)).toThrow(message)
})

test('a batch is judged by the rules, and an invalid file takes no place', () => {
  const setting = (name: string, value: string) => ({ id: 1, name, value })
  // The stray string must not spoil the valid rule beside it, and the blank audio setting below
  // leaves the huge mp3 acceptable.
  const rules = JSON.stringify([{ type: 'document', extensions: ['pdf'], maxBytes: 10 }, 'nonsense'])
  const limits = parseAttachmentSizeRules([setting('attachments_max_size', rules), setting('audio_max_file_size', ' ')])
  const files = [
    { name: 'big.PDF', size: 11 },
    { name: 'tool.exe', size: 1 },
    { name: 'talk.mp3', size: 1e9 },
    { name: 'small.pdf', size: 10 },
  ]
  const plan = (occupiedCount: number) =>
    planAttachmentUpload({ occupiedCount, files, validateFile: (file) => uploadRules.validate(file, limits) })
  const kinds = ['invalid', 'invalid', 'accept', 'skip-limit']
  // With 99 places taken, one is left. The first two files are invalid and leave it free,
  // `talk.mp3` takes it, and `small.pdf`, valid at exactly 10 bytes, finds none. At 100 there are
  // no decisions per file at all.
  expect(plan(99)).toMatchObject({ decisions: kinds.map((kind) => ({ kind })) })
  expect(plan(100)).toEqual({ kind: 'at-limit' })
})

test('while the backend cannot be reached, files are judged by the rules that it sent last', async () => {
  const { queryKey } = systemConfigQuery('t')
  const client = new QueryClient()
  // The update time of 1 makes the settings look decades old.
  const keep = (appConfigs: { id: number; name: string; value: string }[]) =>
    client.setQueryData(queryKey, { appConfigs, actionCards: [], capDualChannel: false }, { updatedAt: 1 })
  const rules = JSON.stringify([{ type: 'image', extensions: ['png'], maxBytes: 10 }])
  vi.stubGlobal('fetch', () => Promise.reject(new TypeError('Failed to fetch')))
  vi.stubGlobal('navigator', { userAgent: '', onLine: true })

  keep([{ id: 1, name: 'attachments_max_size', value: rules }])
  // Not awaited yet, so the first check below sees the rules before the failed request has
  // settled, and the second sees them afterwards.
  const asking = uploadRules.current(client, 't')
  const isRefused = () => uploadRules.validate({ name: 'map.png', size: 11 }, uploadRules.cached()) !== null
  expect(isRefused()).toBe(true)
  await asking
  expect(isRefused()).toBe(true)

  // `uploadRules` is shared by the whole module, so the test ends by handing it settings without
  // the image rule.
  keep([])
  await uploadRules.current(client, 't')
})
