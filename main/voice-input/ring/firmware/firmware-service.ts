import type { RingFirmwareUpgradeSource } from '#shared/ring-domain/ring-command'
import { RingDomainError, readRingErrorCode } from '#shared/ring-domain/ring-errors'
import type { Off } from '#shared/state/disposables'
import type { RingLink } from '../link/ring-link'
import {
  assertReadyToUpdate,
  type FirmwareInstallOptions,
  upgradeFromCloud,
  upgradeFromLocalPath,
} from './firmware-install'
import {
  createRingFirmwareSlot,
  type FirmwareOutcome,
  type FirmwareSlotOptions,
  type RingFirmwareSlot,
} from './firmware-slot'

export type FirmwarePick = { readonly cancelled: true } | { readonly cancelled: false; readonly filePath: string }

export interface RingFirmwareServiceOptions extends FirmwareSlotOptions, FirmwareInstallOptions {
  pickLocalFirmwareZip(): Promise<FirmwarePick>
}

/** Checks the firmware of the fleet's rings whenever they connect, and installs it on request. Nothing rejects. */
export interface RingFirmwareService {
  /** Detaching cancels the link's checks and downloads, but never a flash. */
  attachLink(link: RingLink): Off
  onDeviceInfoRefreshed(ringId: string, forceFirmwareCheck: boolean): Promise<void>
  /** With `refreshDeviceInfo` the ring is read first, and the backend is asked only if there is something new. */
  checkFirmwareUpdate(ringId: string, options: { readonly refreshDeviceInfo?: boolean }): Promise<FirmwareOutcome>
  /** Resolves when the update has ended. */
  startFirmwareUpgrade(ringId: string, source: RingFirmwareUpgradeSource): Promise<FirmwareOutcome>
}

const NOT_FOUND: FirmwareOutcome = { ok: false, code: 'RING_NOT_FOUND' }
const CANCELLED: FirmwareOutcome = { ok: false, cancelled: true }

export function createRingFirmwareService(options: RingFirmwareServiceOptions): RingFirmwareService {
  const slots = new Set<RingFirmwareSlot>()
  let isPickerOpen = false

  const findSlot = (ringId: string) => [...slots].find(({ link }) => link.id === ringId)

  async function pickPackage(): Promise<FirmwarePick> {
    if (isPickerOpen) throw new RingDomainError('RING_BUSY')
    isPickerOpen = true
    try {
      return await options.pickLocalFirmwareZip()
    } finally {
      isPickerOpen = false
    }
  }

  async function install(slot: RingFirmwareSlot, source: RingFirmwareUpgradeSource): Promise<FirmwareOutcome> {
    await slot.whenChecked()
    assertReadyToUpdate(options, slot)
    if (source.kind === 'cloud') {
      await upgradeFromCloud(options, slot)
      return { ok: true }
    }
    const picked = source.kind === 'local_file' ? source : await pickPackage()
    if (!('filePath' in picked)) return CANCELLED
    await upgradeFromLocalPath(options, slot, picked.filePath)
    return { ok: true }
  }

  return {
    attachLink(link) {
      const slot = createRingFirmwareSlot(link, options)
      slots.add(slot)
      // Later, because a check publishes the link's view, and the fleet is still registering it.
      queueMicrotask(() => void slot.check())
      return () => {
        slots.delete(slot)
        slot.detach()
      }
    },
    async onDeviceInfoRefreshed(ringId, force) {
      await findSlot(ringId)?.check({ force })
    },
    async checkFirmwareUpdate(ringId, { refreshDeviceInfo = false }) {
      const slot = findSlot(ringId)
      if (slot === undefined) return NOT_FOUND
      if (refreshDeviceInfo) await slot.link.refreshDeviceInformation()
      return slot.check({ force: !refreshDeviceInfo })
    },
    async startFirmwareUpgrade(ringId, source) {
      const slot = findSlot(ringId)
      if (slot === undefined) return NOT_FOUND
      const outcome = await install(slot, source).catch(
        (error: unknown): FirmwareOutcome => ({
          ok: false,
          code: readRingErrorCode(error, 'RING_FIRMWARE_UPDATE_FAILED'),
        }),
      )
      return slot.signal.aborted ? CANCELLED : outcome
    },
  }
}
