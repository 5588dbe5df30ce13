import type { Locator, Page } from 'playwright-core'
import { pcmToWav } from '#shared/audio/wav'
import type { Backend } from '../lib/backend'
import { addNote } from '../note/note-page'

const SENTENCE_MS = 3600
/** The lowest that the browser plays, so that three hours stay small. */
const SAMPLE_RATE = 3000

export const SENTENCES = [
  'When did the mill actually run?',
  'On the ebb only.',
  'So the working day moved with the tide?',
  'Fifty minutes later every day.',
  'And at spring tide?',
  'Then they ground through the night.',
]

/** Two channels, with a tone on the first and silence on the second. */
export function createWav(sentenceCount: number): Uint8Array {
  const samples = new Int16Array((sentenceCount * SENTENCE_MS * SAMPLE_RATE * 2) / 1000)
  for (let index = 0; index < samples.length; index += 2) samples[index] = index % 64 < 32 ? 4000 : -4000
  return pcmToWav(new Uint8Array(samples.buffer), 2, SAMPLE_RATE)
}

/** Adds a note whose memo "<id>-0" is a transcribed recording of two speakers who take turns. */
export async function addRecordedNote(backend: Backend, account: string, id: string, count = SENTENCES.length) {
  const fileId = `${id}-0`
  const form = new FormData()
  form.set('type', 'audio')
  form.set('fileId', fileId)
  form.set('file', new File([Buffer.from(createWav(count))], 'talk.wav', { type: 'audio/wav' }))
  await fetch(`${backend.apiUrl}/file/upload`, {
    method: 'POST',
    headers: { 'x-access-token': `dev-${account}` },
    body: form,
  })
  await addNote(backend, account, id, [''])

  const sentences = Array.from({ length: count }, (_, index) => ({
    id: `s${index}`,
    start: index * SENTENCE_MS,
    end: (index + 1) * SENTENCE_MS - 200,
    text: SENTENCES[index % SENTENCES.length],
    speaker: index % 2,
  }))
  const audio = { state: 2, isLong: true, duration: (count * SENTENCE_MS) / 1000, sentences, modifiedSentences: '[]' }
  const set = (path: string, value: unknown) =>
    backend.control({ do: 'state', account, set: { path: `notes.${id}.${path}`, value } })
  await set('attachments', [{ fileId, type: 'audio', createTime: 0 }])
  await set('memos.0.audio', audio)
}

export const transcript = (page: Page): Locator => page.getByRole('list', { name: 'Transcript' })
export const sentence = (page: Page, index: number): Locator => transcript(page).locator(`[data-part-id="s${index}"]`)
export const playingLine = (page: Page): Locator => transcript(page).locator('[aria-current="true"]')
export const player = (page: Page): Locator => page.getByRole('region', { name: 'Player' })

export async function openAudio(page: Page): Promise<void> {
  await page.locator('[data-slot="recording-transcript-entry"]').click()
  await player(page).waitFor()
}

export async function positionOf(page: Page): Promise<number> {
  return Number(await player(page).getByRole('slider').getAttribute('aria-valuenow'))
}
