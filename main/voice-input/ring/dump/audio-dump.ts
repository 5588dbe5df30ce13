// A diagnostic recorder for development and internal builds: what a ring sent, and what the voice session got.
import { chmodSync, lstatSync, mkdirSync } from 'node:fs'
import { readdir, rm, writeFile } from 'node:fs/promises'
import path from 'node:path'
import { createSerialQueue } from '#shared/async/serial-queue'
import { RING_AUDIO_SAMPLE_RATE } from '#shared/ring-domain/ring-events'
import { listErrorCodes } from '../cause-chain'
import type { RingClock, RingTimerHandle } from '../ports'
import { type DumpedTake, type DumpStream, summarizeRingAudioTake } from './take-summary'
import { createFaultTolerantWavWriter, type WavWriter } from './wav-writer'

const RING_AUDIO_DUMP_DIR_NAME = 'tessaloom-ring-audio'
const RING_AUDIO_DUMP_IDLE_TIMEOUT_MS = 2000
const RING_AUDIO_DUMP_MAX_RETAINED_TAKES = 20

export interface RingAudioDumpFault {
  readonly phase: 'open' | 'write' | 'close'
  readonly code: string | null
}

export interface RingAudioDumpOptions {
  readonly temporaryDirectory: string
  readonly clock: RingClock
  onDiagnosticFault(fault: RingAudioDumpFault): void
}

/** Events with less than 2 s between them go into one folder. Nothing here throws or waits for the disk. */
export interface RingAudioDump {
  received(samples: Int16Array, channels: number): void
  forwarded(samples: Int16Array): void
  note(event: string, detail?: object): void
  dispose(): Promise<void>
}

interface OpenTake extends DumpedTake {
  readonly directory: string
  readonly startedAt: string
  readonly monotonicStartedAtMs: number
  readonly writers: Readonly<Record<DumpStream, WavWriter>>
  /** Set by any fault. The take then records nothing more, and gets no JSON files. */
  isDegraded: boolean
}

/** On Linux the temporary folder is everybody's, so somebody else may have put a link or a folder under this name. */
function ensurePrivateFolder(folder: string): void {
  mkdirSync(folder, { recursive: true, mode: 0o700 })
  const stats = lstatSync(folder)
  if (!stats.isDirectory() || stats.uid !== (process.getuid?.() ?? stats.uid)) {
    throw Object.assign(new Error('The folder is a link, or belongs to another user.'), { code: 'EPERM' })
  }
  if ((stats.mode & 0o077) !== 0) chmodSync(folder, 0o700)
}

async function persistTakeMetadata(take: OpenTake): Promise<void> {
  const { takeId, startedAt, frames, notes } = take
  const write = (name: string, value: object) =>
    writeFile(path.join(take.directory, name), JSON.stringify(value, null, '\t'), { mode: 0o600 })
  await write('take.json', { takeId, startedAt, sampleRate: RING_AUDIO_SAMPLE_RATE, frames, notes })
  await write('summary.json', summarizeRingAudioTake(take))
}

/** The folders' names sort by age. */
async function pruneOldTakes(rootDir: string, inFlightIds: ReadonlySet<string>): Promise<void> {
  ensurePrivateFolder(rootDir)
  const surplus = (await readdir(rootDir)).sort().slice(0, -RING_AUDIO_DUMP_MAX_RETAINED_TAKES)
  for (const name of surplus) {
    if (!inFlightIds.has(name)) await rm(path.join(rootDir, name), { recursive: true, force: true })
  }
}

export function createRingAudioDump({
  temporaryDirectory,
  clock,
  onDiagnosticFault,
}: RingAudioDumpOptions): RingAudioDump {
  const rootDir = path.join(temporaryDirectory, RING_AUDIO_DUMP_DIR_NAME)
  const inFlightIds = new Set<string>()
  const enqueueClose = createSerialQueue()
  let current: OpenTake | null = null
  let idleTimer: RingTimerHandle | null = null
  let takeCount = 0
  let isDisposed = false

  function reportFault(phase: RingAudioDumpFault['phase'], error: unknown): void {
    onDiagnosticFault({ phase, code: listErrorCodes(error)[0] ?? null })
  }

  function openTake(nowMs: number): OpenTake {
    const startedAt = new Date(clock.wallNowMs()).toISOString()
    const takeId = `${startedAt.replace(/[:.]/g, '-')}-${String(++takeCount).padStart(4, '0')}`
    const directory = path.join(rootDir, takeId)
    ensurePrivateFolder(rootDir)
    mkdirSync(directory, { mode: 0o700 })
    const openWriter = (stream: DumpStream) =>
      createFaultTolerantWavWriter(path.join(directory, `${stream}.wav`), (phase, error) => {
        take.isDegraded = true
        reportFault(phase, error)
      })
    const writers = { received: openWriter('received'), forwarded: openWriter('forwarded') }
    const take: OpenTake = {
      takeId,
      directory,
      startedAt,
      monotonicStartedAtMs: nowMs,
      writers,
      frames: [],
      notes: [],
      isDegraded: false,
    }
    inFlightIds.add(takeId)
    return take
  }

  async function finishTake(take: OpenTake): Promise<void> {
    await take.writers.received.close()
    await take.writers.forwarded.close()
    if (!take.isDegraded) await persistTakeMetadata(take).catch((error) => reportFault('close', error))
    inFlightIds.delete(take.takeId)
    await pruneOldTakes(rootDir, inFlightIds).catch((error) => reportFault('close', error))
  }

  function closeTake(): Promise<void> {
    const take = current
    current = null
    idleTimer?.cancel()
    return enqueueClose(() => (take === null ? undefined : finishTake(take)))
  }

  function record(add: (take: OpenTake, atMs: number) => void): void {
    if (isDisposed || current?.isDegraded) return
    const nowMs = clock.nowMs()
    try {
      current ??= openTake(nowMs)
      add(current, nowMs - current.monotonicStartedAtMs)
    } catch (error) {
      reportFault('open', error)
    }
    idleTimer?.cancel()
    idleTimer = clock.setTimeout(() => void closeTake(), RING_AUDIO_DUMP_IDLE_TIMEOUT_MS)
  }

  function addFrame(stream: DumpStream, samples: Int16Array): void {
    record((take, atMs) => {
      take.writers[stream].write(samples)
      take.frames.push({ stream, atMs, samples: samples.length })
    })
  }

  function note(event: string, detail?: object): void {
    record((take, atMs) => take.notes.push({ atMs, event, detail }))
  }

  return {
    received(samples, channels) {
      if (channels === 1) addFrame('received', samples)
      else note('unsupported-channels', { channels, samples: samples.length })
    },
    forwarded: (samples) => addFrame('forwarded', samples),
    note,
    dispose() {
      isDisposed = true
      return closeTake()
    },
  }
}
