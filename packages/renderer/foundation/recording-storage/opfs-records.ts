/*
 * Keeps small text records as frames in two slot files, each frame with a generation that tells
 * which is newer. A write first examines both slots and then puts a frame with the next generation
 * in the slot chosen for it. Reads take the newest frame and fall back to plain JSON files when
 * the slots are empty or corrupted. They need no lock because they retry when a file changes under
 * them, whereas writers depend on their caller's lock between choosing a slot and filling it.
 */
import { decodeUtf8 } from '#shared/recording-domain/storage/bytes'
import {
  classifyDualSlotCandidate,
  DUAL_SLOT_RETRY_DELAYS_MS,
  DUAL_SLOTS,
  type DualSlot,
  type DualSlotChoice,
  encodeDualSlotFrame,
  nextDualSlotGeneration,
  pickDualSlotWinner,
  readNewestDualSlotPayload,
} from '#shared/recording-domain/storage/dual-slot-frame'
import { parseJson } from '#shared/recording-domain/storage/parse-json'
import {
  VaultError,
  type VaultErrorCode,
  type VaultResult,
  vaultOk,
} from '#shared/recording-domain/storage/vault-result'
import { classifyOpfsError, isOutdatedFileError } from './opfs-errors'
import { findFile, readFileRange, removeEntry } from './opfs-layout'
import { replaceContent } from './sync-access'

type Directory = FileSystemDirectoryHandle

const slotFileName = (baseName: string, slot: DualSlot) => `${baseName}.${slot}.bin`

/** Earlier versions kept each record as plain JSON. */
function plainFileNames(baseName: string): readonly string[] {
  // The order matters: readPlainRecord returns the first usable file, so the previous manifest
  // counts only when the current one is missing or unreadable as JSON.
  return baseName === 'manifest' ? ['recording.json', 'recording.previous.json'] : [`${baseName}.json`]
}

/**
 * Returns a failure as a code instead of throwing, so trouble with one slot does not hide the
 * other.
 */
async function readSlot(directory: Directory, name: string): Promise<Uint8Array | VaultErrorCode> {
  try {
    const file = await findFile(directory, name)
    return file === null ? 'not-found' : new Uint8Array(await file.arrayBuffer())
  } catch (cause) {
    // The file was changed between looking it up and reading it. Reported as a conflict, this
    // makes readNewestSlot try again.
    return isOutdatedFileError(cause) ? 'lock-conflict' : classifyOpfsError(cause)
  }
}

function readSlots(directory: Directory, baseName: string) {
  return Promise.all(DUAL_SLOTS.map((slot) => readSlot(directory, slotFileName(baseName, slot))))
}

async function readNewestSlot(directory: Directory, baseName: string): Promise<VaultResult<string | null>> {
  const read = async () =>
    readNewestDualSlotPayload(await readSlots(directory, baseName), decodeUtf8, (text: string) => text)
  let newest = await read()
  // One read, then at most one more per delay. Each try reads both slots afresh, since the write
  // that got in the way may have changed which is newest. After the last delay a conflict is
  // returned as it is.
  for (const delay of DUAL_SLOT_RETRY_DELAYS_MS) {
    if (newest.ok || newest.code !== 'lock-conflict') break
    await new Promise((resolve) => setTimeout(resolve, delay))
    newest = await read()
  }
  return newest
}

async function readPlainRecord(directory: Directory, baseName: string): Promise<string | null> {
  for (const name of plainFileNames(baseName)) {
    const bytes = await readFileRange(directory, name, ({ size }) => [0, size])
    const text = bytes && decodeUtf8(bytes)
    // Text that does not parse is passed over, so a damaged recording.json gives way to
    // recording.previous.json. The text itself is returned, not the parsed value.
    if (text !== null && parseJson(text) !== undefined) return text
  }
  return null
}

/** Reads a record without a lock, in any context. Null when there is none. */
export async function readRecord(directory: Directory | null, baseName: string): Promise<VaultResult<string | null>> {
  if (directory === null) return vaultOk(null)
  const newest = await readNewestSlot(directory, baseName)
  // Goes on to the plain files only when the slots are empty or corrupted. Other failures, such as
  // a lasting conflict, are returned: the slots may hold newer text, and the plain one would pass
  // for current.
  if (newest.ok ? newest.value !== null : newest.code !== 'corrupted') return newest
  const plain = await readPlainRecord(directory, baseName)
  return plain === null ? newest : vaultOk(plain)
}

// The operations below need the record's lock, and a worker.

async function chooseSlot(directory: Directory, baseName: string): Promise<DualSlotChoice> {
  const [a, b] = (await readSlots(directory, baseName)).map((slot) => {
    if (slot === 'not-found') return classifyDualSlotCandidate('missing')
    if (slot === 'lock-conflict') return classifyDualSlotCandidate('locked')
    // A slot that cannot be read stops the operation. Its generation is unknown, so a choice made
    // without it might overwrite the newest text.
    if (typeof slot === 'string') throw new VaultError(slot)
    return classifyDualSlotCandidate(slot)
  })
  if (a === undefined || b === undefined) throw new VaultError('io-failed')
  const choice = pickDualSlotWinner(a, b)
  if (choice.kind === 'retry-locked') throw new VaultError('lock-conflict')
  return choice
}

async function writeSlot(directory: Directory, baseName: string, choice: DualSlotChoice, text: string): Promise<void> {
  // With a winner of generation 7 and `nextWriteSlot` b, the frame for b gets the generation that
  // follows 7. Without a winner, slot a is used and `generation` is undefined. That includes
  // corrupted slots, which writeRecord therefore overwrites.
  const [slot, generation] = choice.kind === 'winner' ? [choice.nextWriteSlot, choice.frame.generation] : ['a' as const]
  const frame = encodeDualSlotFrame(nextDualSlotGeneration(generation), text)
  await replaceContent(await directory.getFileHandle(slotFileName(baseName, slot), { create: true }), frame)
}

export async function writeRecord(directory: Directory, baseName: string, text: string): Promise<void> {
  await writeSlot(directory, baseName, await chooseSlot(directory, baseName), text)
}

/** Returns the text that is stored now: the earlier one if there was one. */
export async function ensureRecord(directory: Directory, baseName: string, text: string): Promise<string> {
  const choice = await chooseSlot(directory, baseName)
  if (choice.kind === 'winner') return choice.frame.jsonText
  // Damaged is not the same as missing: the given text must not take the place of a record that
  // was there.
  if (choice.kind === 'corrupted') throw new VaultError('corrupted')
  const plain = await readPlainRecord(directory, baseName)
  // Plain text that is found is returned but not copied into the slots.
  if (plain === null) await writeSlot(directory, baseName, choice, text)
  return plain ?? text
}

export async function removePlainRecord(directory: Directory, baseName: string): Promise<void> {
  for (const name of plainFileNames(baseName)) await removeEntry(directory, name)
}

export async function removeRecord(directory: Directory | null, baseName: string): Promise<void> {
  if (directory === null) return
  for (const slot of DUAL_SLOTS) await removeEntry(directory, slotFileName(baseName, slot))
  // Otherwise the older text would take the record's place.
  await removePlainRecord(directory, baseName)
}
