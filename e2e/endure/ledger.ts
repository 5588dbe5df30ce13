import { createHash } from 'node:crypto'
import { readdir, readFile } from 'node:fs/promises'
import path from 'node:path'
import { PCM_HEADER_BYTES } from '#shared/recording-domain/storage/pcm-header'

/** Text typed later than this before the kill may be lost. */
const GRACE_MS = 1000

/** Begins every typed text, so that the logs can be searched for it. */
export const TYPED_WORD = 'Quillwharf'
export const SPOKEN_WORD = 'Ferrymoor'

/** A text of its own that is typed key by key. */
export interface TypedText {
  readonly text: string
  /** Where it is typed. Notes reach the backend by themselves, but an interrupted recording waits for its user. */
  readonly place: 'note' | 'recording'
  readonly keyTimes: number[]
  /** Set after the kill: the part that must have been stored by then. */
  safePart: string
}

/** The audio of a recording that was on disk when the application was killed. */
export interface KeptAudio {
  readonly byteLength: number
  readonly digest: string
}

/** Everything that must outlast the kills. */
export interface Ledger {
  /** The notes that a new account has. */
  readonly earlierNotes: Set<string>
  readonly texts: TypedText[]
  /** By the recording's id. */
  readonly recordings: Map<string, KeptAudio>
  /** The ids of history entries that were said to be stored. */
  readonly dictations: Set<string>
}

export const createLedger = (): Ledger => ({
  earlierNotes: new Set(),
  texts: [],
  recordings: new Map(),
  dictations: new Set(),
})

export function announceText({ texts }: Ledger, place: TypedText['place']): TypedText {
  const name = `${TYPED_WORD}${String(texts.length).padStart(4, '0')}`
  const text = { text: `${name} is where the ebb turns the mill at night`, place, keyTimes: [], safePart: '' }
  texts.push(text)
  return text
}

export function listRecordingFolders(userData: string): Promise<string[]> {
  const folder = path.join(userData, 'recordings')
  return readdir(folder).then(
    (names) => names.filter((name) => name.startsWith('local-')).map((name) => path.join(folder, name)),
    () => [],
  )
}

export async function readAudio(folder: string): Promise<Buffer | null> {
  const file = await readFile(path.join(folder, 'pcm.bin')).catch(() => null)
  return file?.subarray(PCM_HEADER_BYTES) ?? null
}

export const digestOf = (bytes: Uint8Array) => createHash('sha256').update(bytes).digest('hex')

/** Records what must be there after the next start. */
export async function closeLedger(ledger: Ledger, userData: string, killedAt: number): Promise<void> {
  for (const text of ledger.texts) {
    const safeKeys = text.keyTimes.filter((time) => time < killedAt - GRACE_MS).length
    text.safePart = text.text.slice(0, safeKeys).trimEnd()
  }
  for (const folder of await listRecordingFolders(userData)) {
    const audio = await readAudio(folder)
    if (audio === null) continue
    // A recording may end inside a sample, which is cut off at the next start.
    const byteLength = audio.length - (audio.length % 4)
    ledger.recordings.set(path.basename(folder), { byteLength, digest: digestOf(audio.subarray(0, byteLength)) })
  }
}
