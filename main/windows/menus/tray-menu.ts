import { isDeepStrictEqual } from 'node:util'
import type { MenuItemConstructorOptions } from 'electron'
import type { HostPlatform } from '#main/lib/host-platform'
import type { TrayAction, TrayMenuLabels } from '#shared/ipc/tray'
import { buildRingRows, DEFAULT_TRAY_RING_LABELS, type RingRow, type TrayRingSnapshot } from './ring-rows'

export const DEFAULT_TRAY_LABELS: TrayMenuLabels = {
  open: 'Open',
  newChat: 'New Chat',
  newNote: 'New Note',
  quit: 'Quit',
}

type Item = MenuItemConstructorOptions

export interface TrayMenuOptions {
  readonly platform: Pick<HostPlatform, 'os' | 'osVersion'>
  readonly initialLabels: TrayMenuLabels
  /** Replaces the tray's menu. */
  showMenu(template: Item[]): void
  onActivateMain(): void
  onNavigate(action: TrayAction): void
  onOpenVoiceInputSettings(): void
  onConnectRing(ringId: string): void
  onQuit(): void
}

export interface TrayMenu {
  setLabels(labels: TrayMenuLabels): void
  setRingStatus(snapshot: TrayRingSnapshot): void
}

export function supportsMenuSublabel({ os, osVersion }: TrayMenuOptions['platform']): boolean {
  const [major = 0, minor = 0] = osVersion.split('.').map(Number)
  return os === 'mac' && (major > 14 || (major === 14 && minor >= 4))
}

function buildRingItems({ ringId, header, details, connectLabel }: RingRow, options: TrayMenuOptions): Item[] {
  const click = () => options.onOpenVoiceInputSettings()
  const status: Item[] = supportsMenuSublabel(options.platform)
    ? [{ label: header, ...(details.length > 0 && { sublabel: details.join('\n') }), click }]
    : [header, ...details].map((label) => ({ label, click }))
  const connect = connectLabel === null ? [] : [{ label: connectLabel, click: () => options.onConnectRing(ringId) }]
  return [{ type: 'separator' }, ...status, ...connect]
}

function buildTrayMenuTemplate(labels: TrayMenuLabels, rows: readonly RingRow[], options: TrayMenuOptions): Item[] {
  return [
    { label: labels.open, click: () => options.onActivateMain() },
    { label: labels.newChat, click: () => options.onNavigate('new-chat') },
    { label: labels.newNote, click: () => options.onNavigate('new-note') },
    ...rows.flatMap((row) => buildRingItems(row, options)),
    { type: 'separator' },
    { label: labels.quit, click: () => options.onQuit() },
  ]
}

/** Keeps the tray's menu in the user's language and its ring rows current. */
export function createTrayMenu(options: TrayMenuOptions): TrayMenu {
  let labels = options.initialLabels
  let snapshot: TrayRingSnapshot | null = null

  const currentRows = () => buildRingRows(snapshot, labels.ring ?? DEFAULT_TRAY_RING_LABELS)
  const rebuild = () => options.showMenu(buildTrayMenuTemplate(labels, currentRows(), options))
  rebuild()

  return {
    setLabels(next) {
      labels = next
      rebuild()
    },
    setRingStatus(next) {
      const shown = currentRows()
      snapshot = next
      // Snapshots come often, and a rebuild replaces an open menu under the user's pointer.
      if (!isDeepStrictEqual(currentRows(), shown)) rebuild()
    },
  }
}
