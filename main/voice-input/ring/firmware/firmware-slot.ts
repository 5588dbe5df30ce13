// What is known about one ring's firmware, and the checks that find it out.
import type { RingFirmwarePackage } from '#shared/backend-api/devices'
import { RingDomainError, type RingErrorCode, readRingErrorCode } from '#shared/ring-domain/ring-errors'
import type { RingHostCredentials, RingHttp } from '../account/api-request'
import { isInPhase } from '../link/link-state'
import type { RingLink } from '../link/ring-link'
import type { RingReporter } from '../telemetry/ring-reporter'
import { checkFirmwareRaw } from './firmware-check-request'

export type FirmwareOutcome =
  | { readonly ok: true }
  | { readonly ok: false; readonly code: RingErrorCode }
  | { readonly ok: false; readonly cancelled: true }

export interface FirmwareSlotOptions extends RingHttp {
  readonly reporter: RingReporter
  resolveAuth(): Promise<RingHostCredentials | null>
}

export interface RingFirmwareSlot {
  readonly link: RingLink
  /** Aborts when the link leaves the fleet, which it does at the latest when the user changes. */
  readonly signal: AbortSignal
  /** Unless forced, it asks the backend once for each connection and pair of versions. It never rejects. */
  check(options?: { readonly force?: boolean }): Promise<FirmwareOutcome>
  whenChecked(): Promise<unknown>
  /** What the last check of this connection found. */
  getPackage(): RingFirmwarePackage | null
  detach(): void
}

interface ReadyGenerationKey {
  readonly connectionGeneration: number
  readonly currentVersionName: string
  readonly hardwareVersion: string
}

function extractReadyGenerationKey(link: RingLink): ReadyGenerationKey | null {
  const { connectionGeneration, firmwareVersion, hardwareVersion } = link.getState()
  if (!link.isReady() || !firmwareVersion || !hardwareVersion) return null
  return { connectionGeneration, currentVersionName: firmwareVersion, hardwareVersion }
}

export function createRingFirmwareSlot(link: RingLink, options: FirmwareSlotOptions): RingFirmwareSlot {
  const lifetime = new AbortController()
  const { signal } = lifetime
  let checkedStamp: string | null = null
  let inFlightCheck: Promise<FirmwareOutcome> | null = null
  let found: { readonly key: ReadyGenerationKey; readonly firmware: RingFirmwarePackage } | null = null

  function isSameConnection({ connectionGeneration }: ReadyGenerationKey): boolean {
    const state = link.getState()
    const isConnected = isInPhase(state, 'online', 'renaming', 'updating_firmware')
    return isConnected && state.connectionGeneration === connectionGeneration
  }

  async function requestPackage(key: ReadyGenerationKey): Promise<RingFirmwarePackage> {
    const credentials = await options.resolveAuth()
    if (credentials !== null) return checkFirmwareRaw(options, { ...key, credentials, ringId: link.id, signal })
    // The next automatic check may find somebody signed in.
    checkedStamp = null
    throw new RingDomainError('RING_AUTH_REQUIRED')
  }

  function showPackage(key: ReadyGenerationKey, firmware: RingFirmwarePackage): void {
    found = { key, firmware }
    link.updateFirmwareMeta({
      latestFirmwareVersion: firmware.versionName || null,
      firmwareUpdateAvailable: firmware.updateAvailable,
      firmwareCheckStatus: firmware.updateAvailable ? 'available' : 'up_to_date',
      firmwareCheckErrorCode: null,
    })
  }

  function showFailure(code: RingErrorCode): void {
    found = null
    link.updateFirmwareMeta({
      firmwareUpdateAvailable: false,
      firmwareCheckStatus: 'failed',
      firmwareCheckErrorCode: code === 'RING_AUTH_REQUIRED' ? code : 'RING_FIRMWARE_CHECK_FAILED',
    })
  }

  async function executeCheck(key: ReadyGenerationKey): Promise<FirmwareOutcome> {
    link.updateFirmwareMeta({ firmwareCheckStatus: 'checking', firmwareCheckErrorCode: null })
    try {
      const firmware = await requestPackage(key)
      signal.throwIfAborted()
      if (isSameConnection(key)) showPackage(key, firmware)
      return { ok: true }
    } catch (error) {
      if (signal.aborted) return { ok: false, cancelled: true }
      const code = readRingErrorCode(error, 'RING_FIRMWARE_CHECK_FAILED')
      if (isSameConnection(key)) showFailure(code)
      return { ok: false, code }
    }
  }

  async function check({ force = false } = {}): Promise<FirmwareOutcome> {
    if (signal.aborted) return { ok: false, cancelled: true }
    const key = extractReadyGenerationKey(link)
    if (key === null) return force ? { ok: false, code: 'RING_FIRMWARE_CHECK_FAILED' } : { ok: true }
    const stamp = `gen=${key.connectionGeneration}::fw=${key.currentVersionName}::hw=${key.hardwareVersion}`
    if (!force && stamp === checkedStamp) return inFlightCheck ?? { ok: true }
    checkedStamp = stamp
    const task = executeCheck(key).finally(() => {
      if (inFlightCheck === task) inFlightCheck = null
    })
    inFlightCheck = task
    return task
  }

  const stopWatching = link.onReadyObserver(() => void check())
  return {
    link,
    signal,
    check,
    whenChecked: async () => inFlightCheck,
    getPackage: () => (found !== null && isSameConnection(found.key) ? found.firmware : null),
    detach() {
      stopWatching()
      lifetime.abort(new DOMException('Account switched.', 'AbortError'))
    },
  }
}
