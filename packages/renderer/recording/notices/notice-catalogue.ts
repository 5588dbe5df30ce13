/*
 * Builds the data of a recording notice: one table gives each id its fixed look, and
 * `createNotice` joins that look with the actions and details of the moment. The keys of the table
 * are the source of `NoticeId`, so the copy and feedback tables, which are records over that type,
 * stop compiling until a new entry has its row there too. The resolver creates notices here, and
 * the sheet then reads only the finished object.
 */
import type { FaultReference } from '../engine/recording-failure'

export type NoticeActionKind =
  | 'get-app'
  | 'grant-mic-permission'
  | 'recheck-mic-and-start'
  | 'recheck-mic-and-resume'
  | 'cancel-unstarted'
  | 'retry-start'
  | 'retry-resume'
  | 'export-backup'
  | 'retry-custody-seal'
  | 'retry-custody-flush'
  | 'retry-prepare-storage'
  | 'recheck-in-use'
  | 'select-mic'
  | 'dismiss'
  | 'stop-recording'
  | 'start-new'
  | 'retry-sync'
  | 'abandon-confirm'

interface NoticeLook {
  readonly family: 'blocking' | 'capture' | 'custody' | 'sync'
  readonly severity: 'attention' | 'danger' | 'muted'
  readonly glyph: 'mic' | 'download' | 'clock' | 'refresh' | 'graphic-eq'
  readonly placement: 'replace-capsule' | 'above-capsule' | 'bar-only'
  readonly supportsMicSelect?: boolean
  /** Opens by itself above the capsule. Other notices there wait behind a dot until the user asks. */
  readonly autoOpen?: boolean
}

const BLOCKING = { family: 'blocking', severity: 'attention', glyph: 'mic', placement: 'replace-capsule' } as const
const CUSTODY = { family: 'custody', severity: 'danger', glyph: 'download', placement: 'replace-capsule' } as const
const CAPTURE = { family: 'capture', severity: 'attention', placement: 'above-capsule', autoOpen: true } as const
/**
 * Built on `CAPTURE`, so it opens by itself unless an entry turns that off after the spread, as
 * 'mic-no-input' does.
 */
const MICROPHONE = { ...CAPTURE, glyph: 'mic', supportsMicSelect: true } as const
const SYNC = { family: 'sync', severity: 'muted', glyph: 'refresh', placement: 'above-capsule' } as const

/**
 * `satisfies` checks each look but keeps the literal keys, which `NoticeId` needs. A plain type
 * annotation would widen the keys to string.
 */
const CATALOGUE = {
  'browser-guidance': { ...BLOCKING, glyph: 'download' },
  'perm-awaiting': BLOCKING,
  'perm-blocked': BLOCKING,
  'no-device': { ...BLOCKING, severity: 'danger', supportsMicSelect: true },
  'in-use': { ...CUSTODY, severity: 'attention' },
  'storage-full': CUSTODY,
  'persist-failed': CUSTODY,
  'storage-unavailable': CUSTODY,
  'duration-limit': { ...CAPTURE, glyph: 'clock' },
  'duration-limit-approaching': { ...CAPTURE, glyph: 'clock', autoOpen: false },
  interrupted: { ...CAPTURE, glyph: 'graphic-eq' },
  'paused-by-sleep': { ...CAPTURE, glyph: 'refresh' },
  'lid-closed': MICROPHONE,
  'mic-dead': MICROPHONE,
  'mic-no-input': { ...MICROPHONE, severity: 'muted', autoOpen: false },
  'sys-stopped': { ...CAPTURE, glyph: 'graphic-eq' },
  'sync-blocked': { ...SYNC, severity: 'attention', autoOpen: true },
  'waiting-network': SYNC,
  'captions-unavailable': { ...SYNC, placement: 'bar-only' },
} satisfies Record<string, NoticeLook>

export type NoticeId = keyof typeof CATALOGUE

export interface RecordingNotice extends NoticeLook {
  readonly id: NoticeId
  /** Chooses among the texts of the notice. */
  readonly variant?: string | undefined
  readonly fault?: FaultReference | null | undefined
  /** The primary action comes first. */
  readonly actions: readonly NoticeActionKind[]
}

export function createNotice(
  id: NoticeId,
  actions: readonly (NoticeActionKind | false)[],
  details: Partial<RecordingNotice> = {},
): RecordingNotice {
  // Later parts win, so `details` can replace the look: 'mic-dead' is normally above the capsule,
  // but a paused recording passes 'replace-capsule'. Dropping `false` keeps the order, so [false,
  // 'retry-custody-seal'] makes the second action the primary one.
  return { id, ...CATALOGUE[id], actions: actions.filter((action) => action !== false), ...details }
}
