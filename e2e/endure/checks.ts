/*
 * Compares what the ledger says must exist with what the backend, the recording folders and the
 * dictation history hold. A pass reads the manifests and the cloud once, and four searches each
 * return their findings as plain sentences. The passes repeat until one finds nothing new or the
 * time is up, and only the findings of the last pass reach the report. Passes also write to the
 * ledger: they add the memo ids they see and mark the recordings whose upload was long enough.
 */
import { execFileSync } from 'node:child_process'
import { readFile } from 'node:fs/promises'
import path from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { callUrl } from '#shared/backend-api/call'
import { getNoteDetail } from '#shared/backend-api/note-detail'
import { readRecordingManifestV1 } from '#shared/recording-domain/recording-manifest'
import { PCM_SAMPLE_RATE } from '#shared/recording-domain/storage/pcm-geometry'
import type { Backend } from '../lib/backend'
import type { BackendNote } from '../note/note-page'
import { digestOf, type KeptAudio, type Ledger, listRecordingFolders, readAudio } from './ledger'
import type { Report } from './report'
import { ACCOUNT, readToken, type Session, type Surroundings } from './surroundings'

const SENDING_MS = 45_000

export interface CheckContext {
  readonly ledger: Ledger
  readonly surroundings: Surroundings
  readonly session: Session
  readonly report: Report
}

/** What the backend has: notes by their id, and the finished recordings by the id of their memo. */
interface Cloud {
  readonly notes: Readonly<Record<string, BackendNote>>
  readonly finishReceipts: Readonly<Record<string, { readonly noteId: string }>>
}

async function readCloud({ control }: Backend): Promise<Cloud> {
  const read = (get: string) => control({ do: 'state', account: ACCOUNT, get })
  return { notes: await read('notes'), finishReceipts: await read('finishReceipts') } as Cloud
}

async function readManifests(userData: string) {
  const folders = await listRecordingFolders(userData)
  // A folder whose manifest can't be read becomes null and is skipped, while the position in the
  // list still links each text to its folder.
  const texts = await Promise.all(
    folders.map((folder) => readFile(path.join(folder, 'manifest.json'), 'utf8').catch(() => null)),
  )
  return texts.flatMap((text, index) =>
    text === null ? [] : readRecordingManifestV1(text, path.basename(folders[index] ?? '')),
  )
}

type Manifest = Awaited<ReturnType<typeof readManifests>>[number]

/** The text of a recording is in its manifest until it is a note. */
function findWrongTexts({ texts }: Ledger, { notes, finishReceipts }: Cloud, manifests: readonly Manifest[]): string[] {
  // Once a memo has a finish receipt, its manifest no longer counts. Otherwise a text present in
  // both the note and the manifest would be counted twice. A manifest without a target still
  // counts as waiting.
  const waiting = manifests.filter(({ target }) => !(target && target.memoId in finishReceipts))
  const stored = [...Object.values(notes), ...waiting.map(({ content }) => content)]
    .flatMap(({ title, memos }) => [title, ...memos.map(({ content }) => content)])
    .join('\n')
  // Splitting gives one part more than there are matches: a text found twice yields 3 parts and so
  // a count of 2. Both 0 (lost) and 2 (doubled) are reported.
  return [...texts].flatMap((text) => {
    const count = stored.split(text).length - 1
    return count === 1 ? [] : `"${text}" is stored ${count} times`
  })
}

/** How many bytes the uploaded audio of a memo had before it was compressed. */
async function measureUpload(
  { session, surroundings }: CheckContext,
  noteId: string,
  { memoId, sampleBytes }: KeptAudio,
): Promise<number> {
  const response = await fetch(callUrl(surroundings.backend.apiUrl, getNoteDetail, { params: { noteId } }), {
    headers: { 'x-access-token': await readToken(session), connection: 'close' },
  })
  const { data } = getNoteDetail.envelope.parse(await response.json())
  const url = data?.memoDetails?.find((memo) => memo.memoId === memoId)?.url ?? ''
  const options = ['-v', 'error', '-show_entries', 'stream=duration', '-of', 'csv=p=0']
  // The duration in seconds becomes a whole number of samples and then bytes, so that the result
  // can be compared with the byte length noted at the kill.
  const seconds = Number(execFileSync('ffprobe', [...options, url], { encoding: 'utf8' }))
  return Math.round(seconds * PCM_SAMPLE_RATE) * sampleBytes
}

/** A recording is a file on this machine that begins with all that was there at the kill, or else a memo. */
async function findLostAudio(context: CheckContext, { finishReceipts }: Cloud): Promise<string[]> {
  const { recordings, published } = context.ledger
  const lost: string[] = []
  for (const [id, kept] of recordings) {
    // An upload that once proved long enough is not measured again in later passes or rounds.
    if (published.has(id)) continue
    const receipt = finishReceipts[kept.memoId]
    if (receipt !== undefined) {
      const byteLength = await measureUpload(context, receipt.noteId, kept)
      if (byteLength >= kept.byteLength) published.add(id)
      else lost.push(`${id} was uploaded with ${byteLength} of ${kept.byteLength} bytes`)
      continue
    }
    // Without a receipt the audio must still be on disk. It may have grown since the kill, so only
    // the noted beginning is hashed: with 6400 bytes noted and 9600 present, the first 6400 count.
    // A shorter file gives another digest and is reported as well.
    const audio = await readAudio(path.join(context.surroundings.userData, 'recordings', id))
    if (audio === null || digestOf(audio.subarray(0, kept.byteLength)) !== kept.digest)
      lost.push(`${id} has ${audio?.length ?? 0} of ${kept.byteLength} bytes`)
  }
  return lost
}

function findDoubledRecordings(
  { memoIds }: Ledger,
  { finishReceipts }: Cloud,
  manifests: readonly Manifest[],
): string[] {
  // The ids are added to the ledger and stay there, so a memo remains known after its manifest is
  // gone. A receipt is reported only if no manifest read so far has named its memo.
  for (const { target } of manifests) if (target) memoIds.add(target.memoId)
  const unknown = Object.keys(finishReceipts).filter((memoId) => !memoIds.has(memoId))
  return unknown.map((memoId) => `memo ${memoId} is of no recording`)
}

async function findWrongDictations({ session, ledger }: CheckContext): Promise<string[]> {
  const reply = await session.page.evaluate(() => window.__TESSALOOM__.voiceInput.getHistory())
  // If the history can't be read, the list is empty and every noted dictation counts as stored 0
  // times, which leads to another pass.
  const ids = reply.success ? reply.data.entries.map(({ id }) => id) : []
  return [...ledger.dictations].flatMap((id) => {
    const count = ids.filter((other) => other === id).length
    return count === 1 ? [] : `dictation ${id} is stored ${count} times`
  })
}

async function findLosses(context: CheckContext): Promise<string[]> {
  const { ledger, surroundings, report } = context
  // Read first: a recording that becomes a note meanwhile is then still looked for on this machine.
  const manifests = await readManifests(surroundings.userData)
  const cloud = await readCloud(surroundings.backend)
  const losses = [
    ...findWrongTexts(ledger, cloud, manifests),
    ...(await findLostAudio(context, cloud)),
    ...findDoubledRecordings(ledger, cloud, manifests),
    ...(await findWrongDictations(context)),
  ]
  // Failures already reported are left out, so an old loss does not make each later round wait for
  // the full time.
  return losses.filter((loss) => !report.has(loss))
}

/** Gives the application time to send what it has kept, and reports what is then missing or doubled. */
export async function checkLosses(context: CheckContext): Promise<void> {
  const deadline = Date.now() + SENDING_MS
  let losses = await findLosses(context)
  // The deadline is checked between passes only, so a pass that has begun is completed even if it
  // runs over.
  while (losses.length > 0 && Date.now() < deadline) {
    await sleep(250)
    losses = await findLosses(context)
  }
  for (const loss of losses) context.report.fail(loss)
}
