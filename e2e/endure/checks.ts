import { readFile } from 'node:fs/promises'
import path from 'node:path'
import { readRecordingManifestV1 } from '#shared/recording-domain/recording-manifest'
import { retry } from '../lib/retry'
import type { BackendNote } from '../note/note-page'
import { digestOf, type Ledger, listRecordingFolders, readAudio, TYPED_WORD, type TypedText } from './ledger'
import type { Report } from './report'
import { ACCOUNT, type Session, type Surroundings } from './surroundings'
import { interruptedRows, openRecordingSettings, restoreFirstRecording } from './work'

const SENDING_MS = 45_000
const MARK_LENGTH = `${TYPED_WORD}0000`.length

export interface CheckContext {
  readonly ledger: Ledger
  readonly surroundings: Surroundings
  readonly session: Session
  readonly report: Report
}

export type Note = BackendNote & { readonly attachments?: readonly { readonly type: string }[] }

export async function readNotes({ backend }: Surroundings): Promise<Note[]> {
  const notes = (await backend.control({ do: 'state', account: ACCOUNT, get: 'notes' })) as Record<string, Note> | null
  return Object.values(notes ?? {})
}

/** Texts that the backend does not have exactly once. */
async function findWrongTexts(surroundings: Surroundings, texts: readonly TypedText[]) {
  const notes = await readNotes(surroundings)
  const stored = notes.flatMap(({ title, memos }) => [title, ...memos.map(({ content }) => content)]).join('\n')
  return texts
    .filter(({ safePart }) => safePart.length >= MARK_LENGTH)
    .map(({ safePart, place }) => ({ safePart, place, count: stored.split(safePart).length - 1 }))
    .filter(({ count }) => count !== 1)
}

/** Waits until every text is on the backend, and reports those that do not arrive exactly once. */
async function checkTexts({ surroundings, report }: CheckContext, texts: readonly TypedText[]): Promise<void> {
  const deadline = Date.now() + SENDING_MS
  let wrong = await findWrongTexts(surroundings, texts)
  while (wrong.length > 0 && Date.now() < deadline) {
    await new Promise((resolve) => setTimeout(resolve, 250))
    wrong = await findWrongTexts(surroundings, texts)
  }
  for (const { safePart, place, count } of wrong) {
    report.fail(`text of a ${place} ${count === 0 ? 'lost' : 'doubled'}`, `"${safePart}" is there ${count} times`)
  }
}

async function readManifest(folder: string) {
  const text = await readFile(path.join(folder, 'manifest.json'), 'utf8').catch(() => null)
  return text === null ? null : readRecordingManifestV1(text, path.basename(folder))
}

/** A recording is a file on this machine that begins with all that was there at the kill, or a finished note. */
async function checkAudio({ surroundings, ledger, report }: CheckContext): Promise<void> {
  const folders = await listRecordingFolders(surroundings.userData)
  for (const [id, { byteLength, digest }] of ledger.recordings) {
    const folder = folders.find((candidate) => path.basename(candidate) === id) ?? ''
    const receipt = (await readManifest(folder))?.publication?.receipt
    if (receipt) {
      const publishedBytes = receipt.sampleCount * receipt.audio.channels * 2
      if (publishedBytes < byteLength)
        report.fail('audio lost', `${id} became a note of ${publishedBytes} of ${byteLength} bytes`)
      continue
    }
    const audio = await readAudio(folder)
    if (audio === null || digestOf(audio.subarray(0, byteLength)) !== digest) {
      report.fail('audio lost', `${id} holds ${audio?.length ?? 'none'} of ${byteLength} bytes`)
    }
  }
}

async function checkDictations({ session, ledger, report }: CheckContext): Promise<void> {
  const reply = await session.page.evaluate(() => window.__TESSALOOM__.voiceInput.getHistory())
  const ids = reply.success ? reply.data.entries.map(({ id }) => id) : []
  for (const id of ledger.dictations) {
    const count = ids.filter((other) => other === id).length
    if (count !== 1) report.fail('dictation lost or doubled', `${id} is there ${count} times`)
  }
}

export async function checkAfterStart(context: CheckContext): Promise<void> {
  await checkAudio(context)
  await checkDictations(context)
  await checkTexts(
    context,
    context.ledger.texts.filter(({ place }) => place === 'note'),
  )
}

/** Makes a note of every recording that is left, and checks that each became exactly one. */
export async function checkRecordingNotes(context: CheckContext): Promise<void> {
  const { session, surroundings, ledger, report } = context
  const settings = await openRecordingSettings(session)
  await settings.getByRole('listitem').first().waitFor()
  for (let left = await interruptedRows(settings).count(); left > 0; left -= 1) {
    await restoreFirstRecording(settings)
    await retry(async () => {
      if ((await interruptedRows(settings).count()) >= left) throw new Error('A recording does not become a note')
    }, SENDING_MS)
  }
  await checkAudio(context)
  await checkTexts(context, ledger.texts)

  const folders = await listRecordingFolders(surroundings.userData)
  const manifests = await Promise.all(folders.map(readManifest))
  const expected = manifests.flatMap((manifest) => manifest?.publication?.receipt.noteId ?? []).sort()
  const notes = (await readNotes(surroundings)).filter(({ id }) => !ledger.earlierNotes.has(id))
  const withAudio = notes.filter(({ attachments = [] }) => attachments.some(({ type }) => type === 'audio'))
  const found = withAudio.map(({ id }) => id).sort()
  if (found.join() !== expected.join()) {
    report.fail('recordings lost or doubled', `${expected.length} recordings became ${found.length} notes`)
  }
}
