import { expect, onTestFinished, test } from 'vitest'
import { pcmToWav } from '#shared/audio/wav'
import { API_CODE } from '#shared/backend-api/codes'
import { noteDetailSchema } from '#shared/backend-api/note-detail'
import { startBackend } from '../backend'
import { createTestClient } from '../test-client'

const SOURCE = { noteId: 'n', sourceId: 'm', sourceType: 'memo' }
const REQUEST = {
  noteId: 'n',
  memoId: 'm',
  durationMs: 12_000,
  title: 'At the gates',
  memos: [],
  markers: [],
  attachments: [],
}

async function open() {
  const backend = await startBackend({ port: 0, recogniser: null })
  onTestFinished(() => backend.close())
  const client = createTestClient(backend.url, 'ida')
  const read = async (answer: Promise<Response>) => (await (await answer).json()) as { code: number; data: unknown }
  return {
    client,
    call: (route: string, body: object) => read(client.post(route, body)),
    memos: async () => noteDetailSchema.parse((await read(client.get('/note/detail/n'))).data).memoDetails,
    uploadAudio(sample: number) {
      const form = new FormData()
      form.set('type', 'audio')
      form.set('fileId', 'm')
      form.set('file', new File([pcmToWav(new Uint8Array(12 * 32_000).fill(sample), 1, 16_000)], 'recording.wav'))
      return client.upload('/file/upload', form)
    },
  }
}

test('a finish needs its audio, happens once, and is followed by the transcript', async () => {
  const { call, memos, uploadAudio } = await open()
  expect((await call('/note/record/finish', REQUEST)).code).toBe(API_CODE.notFound)
  await uploadAudio(1)
  const markers = [{ markerId: 'k', markerJson: '{"timestampSec":3,"text":"Hinge"}', clientTs: 1 }]
  const first = await call('/note/record/finish', { ...REQUEST, markers })
  expect(await call('/note/record/finish', { ...REQUEST, title: 'Other' })).toEqual(first)

  const sentences = [
    { start: 0, end: 10_000, text: 'heard 320000 bytes' },
    { start: 10_000, end: 12_000, text: 'heard 64000 bytes' },
  ]
  await expect
    .poll(memos, { timeout: 30_000 })
    .toMatchObject([{ state: 2, sentences, markers: [{ id: 'k', text: 'Hinge' }] }])
})

test('audio above the user’s limit waits to be asked for, and silence ends in "no speech"', async () => {
  const { client, call, uploadAudio } = await open()
  await client.control({ do: 'state', set: { path: 'settings.auto_transcription_limit', value: '10' } })
  await uploadAudio(0)
  await call('/note/record/finish', REQUEST)
  const readTask = async () => (await call('/ai/audio/processStatus', SOURCE)).data
  expect(await readTask()).toBeNull()

  await call('/ai/audio/process', SOURCE)
  await expect.poll(readTask, { timeout: 30_000 }).toMatchObject({ status: 0, errorCode: API_CODE.nothingRecognised })
})
