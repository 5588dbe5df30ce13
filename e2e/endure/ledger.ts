import { createHash } from 'node:crypto'
import { readdir, readFile } from 'node:fs/promises'
import path from 'node:path'
import { decodePcmHeader, PCM_HEADER_BYTES } from '#shared/recording-domain/storage/pcm-header'

/** Text typed later than this before the kill may be lost. */
const GRACE_MS = 1000

/** Begins every typed text, so that the logs can be searched for it. */
export const TYPED_WORD = 'Quillwharf'
export const SPOKEN_WORD = 'Ferrymoor'

const NUMBER_LENGTH = 4

/** The audio of a recording that was on disk when the application was killed. */
export interface KeptAudio {
  /** The memo that the recording becomes. */
  readonly memoId: string
  readonly sampleBytes: number
  readonly byteLength: number
  readonly digest: string
}

/** Everything that must outlast the kills. */
export interface Ledger {
  /** Parts of what was typed, each of them unique. */
  readonly texts: Set<string>
  /** By the recording's id. */
  readonly recordings: Map<string, KeptAudio>
  /** The memos of all recordings so far. The application keeps only the latest finished ones. */
  readonly memoIds: Set<string>
  /** Those whose audio the backend has. */
  readonly published: Set<string>
  /** The ids of history entries that were said to be stored. */
  readonly dictations: Set<string>
  /** What is being typed, with the time of each key. */
  readonly typing: { readonly text: string; readonly keyTimes: number[] }[]
  typedCount: number
}

export const createLedger = (): Ledger => ({
  texts: new Set(),
  recordings: new Map(),
  memoIds: new Set(),
  published: new Set(),
  dictations: new Set(),
  typing: [],
  typedCount: 0,
})

/** Returns a new text. The caller notes the time of each key. */
export function announceText(ledger: Ledger): Ledger['typing'][number] {
  ledger.typedCount += 1
  const name = TYPED_WORD + String(ledger.typedCount).padStart(NUMBER_LENGTH, '0')
  const typing = { text: `${name} turns at the ebb. `, keyTimes: [] }
  ledger.typing.push(typing)
  return typing
}

export function listRecordingFolders(userData: string): Promise<string[]> {
  const folder = path.join(userData, 'recordings')
  return readdir(folder).then(
    (names) => names.filter((name) => name.startsWith('local-')).map((name) => path.join(folder, name)),
    () => [],
  )
}

/** The samples of a recording, or null once they are deleted. */
export async function readAudio(folder: string): Promise<Buffer | null> {
  const file = await readFile(path.join(folder, 'pcm.bin')).catch(() => null)
  return file?.subarray(PCM_HEADER_BYTES) ?? null
}

export const digestOf = (bytes: Uint8Array) => createHash('sha256').update(bytes).digest('hex')

async function keepAudio(folder: string, recordings: Ledger['recordings']): Promise<void> {
  const id = path.basename(folder)
  const file = await readFile(path.join(folder, 'pcm.bin')).catch(() => Buffer.alloc(0))
  const decoded = decodePcmHeader(file, id)
  if (!decoded.ok || decoded.header.target === undefined) return
  const { target, channels } = decoded.header
  const sampleBytes = 2 * channels
  // The file may end inside a sample, which is cut off at the next start.
  const byteLength = Math.floor((file.length - PCM_HEADER_BYTES) / sampleBytes) * sampleBytes
  // Audio that has become shorter while the application ran is lost, too.
  if (byteLength <= (recordings.get(id)?.byteLength ?? 0)) return
  const digest = digestOf(file.subarray(PCM_HEADER_BYTES, PCM_HEADER_BYTES + byteLength))
  recordings.set(id, { memoId: target.memoId, sampleBytes, byteLength, digest })
}

/** Notes what must be there after the next start. */
export async function closeLedger(ledger: Ledger, userData: string, killedAt: number): Promise<void> {
  for (const { text, keyTimes } of ledger.typing.splice(0)) {
    const keyCount = keyTimes.filter((time) => time < killedAt - GRACE_MS).length
    if (keyCount >= TYPED_WORD.length + NUMBER_LENGTH) ledger.texts.add(text.slice(0, keyCount).trimEnd())
  }
  for (const folder of await listRecordingFolders(userData)) await keepAudio(folder, ledger.recordings)
}
