import { randomUUID } from 'node:crypto'
import { mkdir, readdir, readFile, rename, rm, stat, writeFile } from 'node:fs/promises'
import path from 'node:path'
import { setTimeout } from 'node:timers/promises'
import type { DesktopReporter } from '#main/lib/reporter'
import { pcmToWav } from '#shared/audio/wav'
import {
  type HistoryAudioAsset,
  isSafeVoiceInputAudioAssetId,
  MAX_SINGLE_FAILED_AUDIO_BYTES,
} from '#shared/voice-input-domain/history-entry'
import type { FailedAudioStore } from '../ports/history-services'
import type { CapturedTakeAudio } from '../ports/recording-services'

const MAX_FAILED_AUDIO_FILES = 50
/** Ten of the longest dictations. */
const MAX_TOTAL_FAILED_AUDIO_BYTES = 300 * 1024 * 1024
/** Time enough to finish writing a file, and to add the history entry that refers to it. */
const UNCLAIMED_MS = 5 * 60 * 1000

const MIME_TYPES: Record<string, string> = { wav: 'audio/wav', m4a: 'audio/mp4' }

export interface FailedAudioStoreOptions {
  readonly userDataFolder: string
  readonly reportWarning: DesktopReporter['reportDesktopWarning']
  readonly now?: () => number
  readonly maxFiles?: number
  readonly maxTotalBytes?: number
  readonly writeAgainMs?: number
}

type AssetFile = Pick<HistoryAudioAsset, 'id' | 'format'>

/** The history determines which files are still needed. */
export interface FailedAudioFolder extends FailedAudioStore {
  deleteAssets(assets: readonly AssetFile[]): Promise<void>
  clearAll(): Promise<void>
  /** Removes files that are unreferenced or over the size limit. */
  pruneOrphans(referencedIds: ReadonlySet<string>): Promise<void>
}

/** The id of a file that is ours; others in the folder are left alone. */
function readAssetId(name: string): string | null {
  const { name: id, ext } = path.parse(name)
  return Object.hasOwn(MIME_TYPES, ext.slice(1)) && isSafeVoiceInputAudioAssetId(id) ? id : null
}

/** One folder of audio files. What does not fit on the disk stays in memory until it does. No operation rejects. */
export function createFailedAudioStore(options: FailedAudioStoreOptions): FailedAudioFolder {
  const { now = Date.now, maxFiles = MAX_FAILED_AUDIO_FILES, maxTotalBytes = MAX_TOTAL_FAILED_AUDIO_BYTES } = options
  const { writeAgainMs = 10_000 } = options
  const folder = path.join(options.userDataFolder, 'voice-input-failed-audio')
  const inFolder = (name: string) => path.join(folder, name)
  const warn = (message: string, key: string) => options.reportWarning(message, { kind: 'voice-input', key: [key] })

  const unwritten = new Map<string, Uint8Array>()

  const listNames = () => readdir(folder).catch((): string[] => [])
  const examine = (name: string) => stat(inFolder(name)).catch(() => null)

  async function remove(name: string): Promise<void> {
    unwritten.delete(name)
    try {
      await rm(inFolder(name), { force: true })
    } catch {
      warn('Voice input failed-audio cleanup failed', 'failed-audio-cleanup')
    }
  }

  function fileOf({ id, format }: AssetFile): string | null {
    return isSafeVoiceInputAudioAssetId(id) && Object.hasOwn(MIME_TYPES, format) ? `${id}.${format}` : null
  }

  /** Deletes the oldest files beyond the limits, but never the new one. */
  async function makeRoom(newName?: string): Promise<void> {
    const names = (await listNames()).filter((name) => readAssetId(name) !== null)
    const examined = await Promise.all(names.map(async (name) => ({ name, file: await examine(name) })))
    const files = examined.flatMap(({ name, file }) => (file?.isFile() ? [{ name, ...file }] : []))
    files.sort((a, b) => a.mtimeMs - b.mtimeMs)
    const inMemory = Array.from(unwritten, ([name, { length: size }]) => ({ name, size }))
    const takes = [...files, ...inMemory]
    let count = takes.length
    let bytes = takes.reduce((sum, { size }) => sum + size, 0)
    for (const { name, size } of takes) {
      if (count <= maxFiles && bytes <= maxTotalBytes) return
      if (name === newName) continue
      await remove(name)
      count -= 1
      bytes -= size
    }
  }

  async function write(name: string, bytes: Uint8Array): Promise<boolean> {
    const temporary = `${name}.${randomUUID().slice(0, 8)}.tmp`
    try {
      await mkdir(folder, { recursive: true })
      await writeFile(inFolder(temporary), bytes, { flush: true, mode: 0o600 })
      await rename(inFolder(temporary), inFolder(name))
      return true
    } catch {
      await rm(inFolder(temporary), { force: true }).catch(() => {})
      return false
    }
  }

  async function writeLater(name: string): Promise<void> {
    while (unwritten.has(name)) {
      await setTimeout(writeAgainMs, undefined, { ref: false })
      const bytes = unwritten.get(name)
      const isWritten = bytes !== undefined && (await write(name, bytes))
      // It may have been deleted meanwhile.
      if (isWritten && !unwritten.delete(name)) await remove(name)
    }
  }

  async function saveAudio({ format, data, durationMs, source }: CapturedTakeAudio): Promise<HistoryAudioAsset | null> {
    if (data.length === 0 || data.length > MAX_SINGLE_FAILED_AUDIO_BYTES) return null
    const bytes = format === 'm4a' ? data : pcmToWav(data)
    const asset = { id: randomUUID(), format: format === 'm4a' ? 'm4a' : 'wav' } as const
    const name = `${asset.id}.${asset.format}`
    if (!(await write(name, bytes))) {
      warn('Voice input failed-audio save failed', 'failed-audio-save')
      unwritten.set(name, bytes)
      void writeLater(name)
    }
    await makeRoom(name)
    return { ...asset, durationMs: Math.max(0, Math.round(durationMs)), byteSize: bytes.length, source }
  }

  async function isOrphan(name: string, referencedIds: ReadonlySet<string>): Promise<boolean> {
    const id = readAssetId(name)
    if (id === null ? !name.endsWith('.tmp') : referencedIds.has(id)) return false
    const file = await examine(name)
    return file !== null && now() - file.mtimeMs > UNCLAIMED_MS
  }

  return {
    saveAudio,
    async readAudio(asset) {
      const name = fileOf(asset)
      if (name === null) return null
      try {
        const bytes = unwritten.get(name) ?? (await readFile(inFolder(name)))
        return bytes.length === 0 ? null : { bytes, mimeType: MIME_TYPES[asset.format] ?? '' }
      } catch (error) {
        const isMissing = (error as NodeJS.ErrnoException).code === 'ENOENT'
        if (!isMissing) warn('Voice input failed-audio read failed', 'failed-audio-read')
        return null
      }
    },
    async deleteAssets(assets) {
      const names = assets.map(fileOf).filter((name) => name !== null)
      await Promise.all(names.map(remove))
    },
    async clearAll() {
      const ours = (await listNames()).filter((name) => readAssetId(name) !== null || name.endsWith('.tmp'))
      await Promise.all([...ours, ...unwritten.keys()].map(remove))
    },
    async pruneOrphans(referencedIds) {
      const names = await listNames()
      await Promise.all(names.map(async (name) => ((await isOrphan(name, referencedIds)) ? remove(name) : undefined)))
      await makeRoom()
    },
  }
}
