/*
 * Holds what all scenes have in common: the starting moment, the base URLs, and the backend
 * answers and core replies for the surroundings of a screen. NOW carries no zone, so it is read as
 * local time, like the calendar's events. Most core replies are fixed values, but two are
 * functions. The lock reply builds its lease id from the kind and recording id it is called with,
 * so different recordings get different leases. The obligation reply applies each update to null,
 * so no call sees the result of an earlier one.
 */
import { getSuggestedQueries, listSessions } from '#shared/backend-api/agent-sessions'
import { getAppConfig } from '#shared/backend-api/app-config'
import { listChannelBindings } from '#shared/backend-api/channels'
import { sendFavoritesBatch } from '#shared/backend-api/favorites'
import { getFileUrls } from '#shared/backend-api/files'
import { listNoteTags } from '#shared/backend-api/notes'
import { listTopics } from '#shared/backend-api/topics'
import { getUserProfile, listUserSettings } from '#shared/backend-api/user'
import { claimedSnapshot } from '#shared/permission-domain/snapshot'
import { applyLocalCustodyObligationUpdate } from '#shared/recording-domain/storage/obligation-update'
import { MIN_FREE_SPACE_BYTES, vaultOk } from '#shared/recording-domain/storage/vault-result'
import { DEFAULT_VOICE_INPUT_RING_SNAPSHOT } from '#shared/ring-domain/ring-snapshot'
import { DEFAULT_VOICE_INPUT_SETTINGS_SNAPSHOT } from '#shared/voice-input-domain/voice-input-settings'
import { answer, type Scene } from './scene'

/** The moment at which every scene begins: a Wednesday morning. */
export const NOW = '2026-05-20T09:30:00'

/**
 * The `.example` ending is reserved and belongs to no real host, so a request that slips past the
 * prepared answers finds no server there. There is no slash at the end, so a path joined to it
 * must bring its own.
 */
export const API_URL = 'https://api.example/tessaloom/api'
/**
 * The root for attached files. The note scenes append names such as `/order.md` to it, so it too
 * must stay without a final slash. Being a shared constant, it keeps those samples in step if the
 * host changes.
 */
export const FILES_URL = 'https://files.example'

/** What stands around every screen, whatever its state. */
export const FRAME: Scene = {
  backend: [
    answer(getUserProfile, {
      uid: 'ida',
      name: 'Ida Solberg',
      email: 'ida@example.com',
      createTime: 1_750_000_000_000,
    }),
    answer(listUserSettings, { settings: [] }),
    answer(getAppConfig, { appConfigs: [] }),
    answer(listTopics, [
      { id: 'exhibition', name: 'Tide mill exhibition', type: 'normal', emoji: null, isPinned: false, tags: [] },
      { id: 'loose-ends', name: 'Loose ends', type: 'smart', emoji: '🧵', isPinned: false, tags: ['to-check'] },
    ]),
    answer(listNoteTags, ['interviews', 'to-check']),
    answer(sendFavoritesBatch, { results: [], items: [] }),
    answer(listSessions, { items: [] }),
    answer(getSuggestedQueries, {}),
    answer(listChannelBindings, {}),
    answer(getFileUrls, { list: [], expireTime: 0 }),
  ],
  core: {
    'updater.getState': { success: true, data: { updatesEnabled: true, phase: 'idle', currentVersion: '1.0.0' } },
    'permission.getSnapshot': {
      success: true,
      data: claimedSnapshot({ microphone: 'granted', accessibility: 'granted', bluetooth: 'granted' }),
    },
    'voiceInput.getSettings': {
      success: true,
      data: { ...DEFAULT_VOICE_INPUT_SETTINGS_SNAPSHOT, guideCompleted: true },
    },
    'voiceInput.getDiagnostics': {
      success: true,
      data: {
        runtimeFailure: null,
        supportStatus: 'supported',
        nativeListenerStatus: { kind: 'ready' },
        secureInput: false,
        fnSystemSuppression: 'active',
        helperBinaryPath: null,
        nativeListenerRunning: true,
        providerReadiness: { stt: 'configured' },
      },
    },
    'voiceInput.getRingSnapshot': { success: true, data: DEFAULT_VOICE_INPUT_RING_SNAPSHOT },
    'voiceInput.getHistory': { success: true, data: { entries: [], revision: 0, persistence: { state: 'saved' } } },
    'recordingCapture.probeAvailability': { success: true, data: { kind: 'available' } },
    'recordingVault.acquireLock': (kind, recordingId) =>
      vaultOk({ kind, leaseId: `${kind} ${recordingId}`, holderId: 'page', recordingId }),
    'recordingVault.listRecordings': vaultOk([]),
    'recordingVault.getActiveCapturingIds': vaultOk([]),
    'recordingVault.updateObligation': (update) => vaultOk(applyLocalCustodyObligationUpdate(null, update)),
    'recordingVault.probeStorage': vaultOk({ available: true, backend: 'posix' }),
    'recordingVault.checkFreeSpace': vaultOk({
      availableBytes: null,
      sufficient: true,
      minRequiredBytes: MIN_FREE_SPACE_BYTES,
    }),
  },
}
