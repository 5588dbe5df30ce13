import { expect, test } from 'vitest'
import { API_CODE } from '#shared/backend-api/codes'
import type { FinishRequest } from '#shared/backend-api/recording'
import { readIdTime } from '#shared/recording-domain/ids'
import type { RecordingMetaKey } from '#shared/recording-domain/storage/meta-keys'
import { vaultOk } from '#shared/recording-domain/storage/vault-result'
import { type RestorableAudio, restoreAudioNote } from './restore-audio-note'
import { createMemoryBackend, refusal } from './testing/memory-backend'
import { createMemoryVault } from './testing/memory-vault'
import { IDA } from './testing/test-engine'

const BEGAN = Date.parse('2025-05-14T09:00:00Z')
const SOURCE = { directory: 'local-1', owner: IDA, createdAt: BEGAN, backup: null, manifest: null } as const
const AUDIO: RestorableAudio = { ...SOURCE, channels: 2, byteLength: 4000 }
const BACKUP = { noteId: 'published', memoId: 'spoken' } as NonNullable<RestorableAudio['backup']>
const RECEIPT: RecordingMetaKey = { kind: 'restored-receipt', target: 'audio' }

function openPage() {
  const vault = createMemoryVault().connect('settings')
  const backend = createMemoryBackend()
  const cloud = backend.openCloud(new AbortController().signal)
  const requests: FinishRequest[] = []
  const transcodedBytes: number[] = []
  const context = {
    vault,
    cloud: {
      ...cloud,
      finish(request: FinishRequest) {
        requests.push(request)
        return cloud.finish(request)
      },
    },
    async transcodeAudio({ pcmBytes }: { pcmBytes: number }) {
      transcodedBytes.push(pcmBytes)
      return { sizeBytes: 1, sessionId: 's' }
    },
  }
  return { vault, backend, requests, transcodedBytes, restore: restoreAudioNote.bind(null, context) }
}

test('every attempt makes the same note of the same audio', async () => {
  const { backend, requests, transcodedBytes, restore } = openPage()
  backend.after = (call) => {
    if (call === 'finish') throw new TypeError('Failed to fetch')
  }
  await expect(restore(AUDIO, 62)).rejects.toThrow('Failed to fetch')
  backend.after = () => {}
  const grown = { ...AUDIO, byteLength: 8000 }
  const noteIds = await Promise.all([restore(grown, 125), restore(grown, 125)])

  expect(new Set(noteIds)).toEqual(new Set([requests[0]?.noteId]))
  expect(new Set(requests.map((request) => JSON.stringify(request))).size).toBe(1)
  expect(requests[0]).toMatchObject({ durationMs: 62, title: '', channelLayout: ['microphone', 'system'] })
  // The backend dates the note by it.
  expect(readIdTime(requests[0]?.memoId ?? '')).toBe(BEGAN)
  expect(new Set(transcodedBytes)).toEqual(new Set([4000]))
})

test('a new note that the backend does not show yet is not made twice, but a deleted one is made again', async () => {
  const { backend, requests, restore } = openPage()
  backend.before = (call) => {
    if (call === 'readNote') throw refusal(API_CODE.noteNotFound)
  }
  const noteId = await restore(AUDIO, 62)
  expect(requests.map((request) => request.noteId)).toEqual([noteId])
  expect(await restore(AUDIO, 62)).not.toBe(noteId)
  expect(new Set(requests.map((request) => request.noteId)).size).toBe(2)
})

test('a backup leads to its note, and becomes another one once that is without the recording', async () => {
  const { backend, requests, restore } = openPage()
  backend.note.memos = [{ memoId: 'spoken', content: '' }]
  expect(await restore({ ...AUDIO, backup: BACKUP }, 62)).toBe('published')
  expect(requests).toEqual([])

  backend.note.memos = []
  await restore(AUDIO, 62)
  await restore({ ...AUDIO, backup: BACKUP }, 62)
  expect(new Set(requests.map(({ noteId }) => noteId)).size).toBe(2)
  expect(requests[1]).not.toHaveProperty('channelLayout')
})

test('a damaged receipt is kept, since its note may exist', async () => {
  const { vault, requests, restore } = openPage()
  await vault.writeMeta(AUDIO.directory, RECEIPT, '{"byteLength":4000}')
  await expect(restore(AUDIO, 62)).rejects.toMatchObject({ code: 'corrupted' })
  expect(await vault.readMeta(AUDIO.directory, RECEIPT)).toEqual(vaultOk('{"byteLength":4000}'))
  expect(requests).toEqual([])
})
