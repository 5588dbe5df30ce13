import type { VoiceInputHistorySnapshot } from '#shared/ipc/voice-input'
import type { RecordingManifestV1 } from '#shared/recording-domain/recording-manifest'
import { deriveEnvironmentSegment } from '#shared/recording-domain/storage/meta-keys'
import { alignPcmPayload, frameBytes } from '#shared/recording-domain/storage/pcm-geometry'
import { vaultOk } from '#shared/recording-domain/storage/vault-result'
import {
  DEFAULT_VOICE_INPUT_RING_SNAPSHOT,
  type RingFleetSnapshot,
  type RingView,
} from '#shared/ring-domain/ring-snapshot'
import { API_URL, NOW } from './frame'
import type { KitScreen, Scene } from './scene'

const NOW_MS = Date.parse(NOW)
const HOUR_MS = 3_600_000

const historyOf = (entries: VoiceInputHistorySnapshot['entries']): Scene => ({
  core: { 'voiceInput.getHistory': { success: true, data: { entries, revision: 0, persistence: { state: 'saved' } } } },
})

const HISTORY = historyOf([
  {
    id: 'dictation',
    timestamp: NOW_MS - HOUR_MS / 4,
    type: 'transcription',
    transcribedText: 'The doors open at six and there are no speeches before the water moves.',
    outcome: 'inserted',
    app: 'Mail',
    persisted: true,
  },
  {
    id: 'rewrite',
    timestamp: NOW_MS - 2 * HOUR_MS,
    type: 'askAi',
    entryKind: 'selection_rewrite',
    transcribedText: 'Make it shorter.',
    selectedText: 'We would like to take this opportunity to invite you to the opening of our exhibition.',
    finalText: 'Come to the opening of our exhibition.',
    outcome: 'replaced',
    persisted: true,
  },
  {
    id: 'failure',
    timestamp: NOW_MS - 26 * HOUR_MS,
    type: 'transcription',
    transcribedText: '',
    outcome: 'transcription_failed',
    transcriptionFailure: { reason: 'network' },
    audioAsset: { id: 'audio', format: 'wav', durationMs: 8400, byteSize: 268_800, source: 'microphone' },
    persisted: true,
  },
])

const RING: RingView = {
  id: 'ring',
  bluetoothId: 'ring',
  macAddress: null,
  name: 'Ida’s ring',
  connectionState: 'online',
  rssi: -58,
  linkQuality: 'good',
  hardwareVersion: '1.2',
  protocolVersion: 1,
  firmwareVersion: '2.4.0',
  pendingErase: false,
  dfuState: { status: 'idle' },
  errorCode: null,
  batteryPercent: 76,
  isCharging: false,
  chargingState: 'not_charging',
  latestFirmwareVersion: '2.5.0',
  firmwareUpdateAvailable: true,
  firmwareCheckStatus: 'available',
  firmwareCheckErrorCode: null,
}

function ringsOf(rings: RingView[], fields: Partial<RingFleetSnapshot> = {}): Scene {
  const snapshot = { ...DEFAULT_VOICE_INPUT_RING_SNAPSHOT, rings, ...fields }
  return {
    core: {
      'voiceInput.getRingSnapshot': { success: true, data: snapshot },
      'voiceInput.executeRingCommand': { ok: true, snapshot },
    },
  }
}

const owner = { account: 'uid-ida', environment: deriveEnvironmentSegment(API_URL) }
const recordingId = 'local-7d1f8a52-5c55-4f0c-9d5e-2f3a3b1c9e01'
const target = { noteId: 'recorded-note', memoId: 'recorded-memo' }
const PCM = alignPcmPayload(1500 * frameBytes(1), 1)

/** Cut short by a crash, so that it can be continued. */
const MANIFEST: RecordingManifestV1 = {
  formatVersion: 1,
  recordingId,
  owner,
  createdAt: NOW_MS - HOUR_MS,
  target,
  cloud: null,
  backup: { segments: [], content: null },
  interruptions: [],
  format: { channels: 1, sampleRate: 16_000, encoding: 'pcm-s16le' },
  audio: { totalFrames: PCM.totalFrames, tailBytes: PCM.tailBytes, sampleCount: PCM.sampleCount },
  content: {
    revision: 1,
    title: 'Interview with the lock keeper',
    memos: [],
    assets: [],
    markers: [{ markerId: 'marker', kind: 'text', timestampSec: 12, text: 'Quote for the first wall' }],
  },
  sealedContent: null,
  sealedAt: null,
}

const RECORDING: Scene = {
  core: {
    'recordingVault.listRecordings': vaultOk([recordingId]),
    'recordingVault.readMeta': (_, { kind }) => vaultOk(kind === 'manifest' ? JSON.stringify(MANIFEST) : null),
    'recordingVault.statPcm': vaultOk({
      status: 'valid',
      header: {
        recordingId,
        channels: 1,
        createdAtMs: MANIFEST.createdAt,
        owner,
        target,
        formatVersion: 1,
        sampleRate: 16_000,
        encoding: 'pcm-s16le',
      },
      geometry: PCM,
    }),
    'recordingVault.repairPcmTail': vaultOk(PCM),
    'recordingVault.listAssets': vaultOk([]),
  },
}

export const VOICE_SCREENS = {
  recording: { route: '/recording', empty: {}, full: RECORDING },
  'recordings-here': { route: '/settings?section=recording', empty: {}, full: RECORDING },
  'voice-history': { route: '/voice-keyboard', empty: historyOf([]), full: HISTORY },
  ring: {
    route: '/settings?section=voice-keyboard&highlight=ring',
    loading: ringsOf([{ ...RING, connectionState: 'connecting' }]),
    empty: ringsOf([]),
    failed: ringsOf([{ ...RING, connectionState: 'naturally_offline' }], { radioBlocker: 'powered_off' }),
    full: ringsOf([RING], { primaryRingId: RING.id }),
  },
} satisfies Record<string, KitScreen>
