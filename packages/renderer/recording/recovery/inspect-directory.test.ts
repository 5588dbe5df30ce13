import { expect, test } from 'vitest'
import type { RecordingManifestV1 } from '#shared/recording-domain/recording-manifest'
import { alignPcmPayload } from '#shared/recording-domain/storage/pcm-geometry'
import type { PcmFileStatus } from '#shared/recording-domain/storage/pcm-header'
import type { RecordingOwner } from '#shared/recording-domain/storage/vault-owner'
import type { RecordingBackupState } from '../engine/store/backup-audio'
import { createManifest } from '../engine/store/new-manifest'
import { classifyRecoveryDirectory, type DirectoryStates } from './inspect-directory'

const ID = 'local-1'
const IDA: RecordingOwner = { account: 'uid-1', environment: 'test' }
const BOB: RecordingOwner = { ...IDA, account: 'uid-2' }
const HEADER = { recordingId: ID, owner: IDA, channels: 2, createdAtMs: 1 } as const

/** A stereo file with 10 samples and 3 bytes of another. */
function pcm(owner = IDA, payloadBytes = 43): PcmFileStatus {
  const header = { ...HEADER, owner, formatVersion: 1, sampleRate: 16000, encoding: 'pcm-s16le' } as const
  return { status: 'valid', header, geometry: alignPcmPayload(payloadBytes, 2) }
}

const damagedPcm: PcmFileStatus = { status: 'corrupted-header', reason: 'crc-mismatch', hasNonEmptyBytes: true }

function manifest(change: Partial<RecordingManifestV1> = {}): DirectoryStates['manifest'] {
  return { kind: 'valid', manifest: { ...createManifest(HEADER), ...change } }
}

const sealed = (sampleCount: number) => manifest({ sealedAt: 2, audio: { totalFrames: 0, tailBytes: 0, sampleCount } })
const abandoned = manifest({ abandon: { operationId: 'a', status: 'abandoned', files: [], cleared: false } })
const released = manifest({ releases: [{ ref: { kind: 'audio' }, state: 'authorized' }] })

function backup(kind: 'valid' | 'incomplete'): RecordingBackupState {
  const saved = { completedAt: 3, noteId: 'n', memoId: 'm', snapshotDigest: 'd' }
  const file = { createdAt: 1, durationMs: 5, byteLength: 7 }
  return { kind, backup: { formatVersion: 1, recordingId: ID, owner: IDA, ...file, ...saved } }
}

test.each<[string, Partial<DirectoryStates>, number | 'unreadable' | 'ignore']>([
  ['offers all whole samples of an interrupted recording', { pcm: pcm(), manifest: manifest() }, 40],
  ['needs no manifest', { pcm: pcm() }, 40],
  ['offers what a finished recording was sealed with', { pcm: pcm(), manifest: sealed(8) }, 32],
  ['offers the whole file when it is shorter than that', { pcm: pcm(), manifest: sealed(11) }, 40],
  ['hides a recording without audio', { pcm: pcm(IDA, 3), manifest: manifest() }, 'ignore'],
  ['hides an empty directory', { manifest: manifest() }, 'ignore'],
  ['hides a discarded recording', { pcm: pcm(), manifest: abandoned }, 'ignore'],
  ['hides audio that the cloud holds', { pcm: pcm(), manifest: released }, 'ignore'],
  ['but offers its backup', { pcm: pcm(), manifest: released, backup: backup('valid') }, 7],
  ['counts an incomplete backup', { pcm: pcm(), backup: backup('incomplete') }, 'unreadable'],
  ['counts an M4A file that nothing describes', { m4aBytes: 7 }, 'unreadable'],
  ['counts a damaged PCM file', { pcm: damagedPcm }, 'unreadable'],
  ['hides another account’s audio', { pcm: pcm(BOB), backup: backup('valid') }, 'ignore'],
  ['and its damaged audio', { pcm: damagedPcm, manifest: { kind: 'foreign' } }, 'ignore'],
])('%s', (_, states, expected) => {
  const absent = { backup: { kind: 'absent' }, manifest: { kind: 'absent' }, pcm: null, m4aBytes: 0 } as const
  const found = classifyRecoveryDirectory(ID, IDA, { ...absent, ...states })
  expect(found.kind === 'entry' ? found.entry.byteLength : found.kind).toBe(expected)
})
