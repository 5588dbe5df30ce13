// Installs a package on one ring: the gates before it, and the log and the reports of how it went.
import type { MainLogger } from '#main/lib/logger'
import type { RingFirmwarePackage } from '#shared/backend-api/devices'
import { RingDomainError, type RingErrorCode, readRingErrorCode } from '#shared/ring-domain/ring-errors'
import { MIN_VOICE_INPUT_RING_FIRMWARE_UPDATE_BATTERY_PERCENT } from '#shared/ring-domain/ring-limits'
import type { RingDfuSource } from '#shared/ring-domain/ring-snapshot'
import { extractRingSdkErrorCode } from '../cause-chain'
import { isInPhase } from '../link/link-state'
import type { RingLink } from '../link/ring-link'
import type { RingDfuInput } from '../link/ring-link-dfu'
import type { RingClock } from '../ports'
import { isRingWorkerUnexpectedExitError } from '../radio/worker-errors'
import { classifyRingDfuFailureReason, normalizeRingDfuPhase } from '../telemetry/dfu-failures'
import { hashRingDeviceId } from '../telemetry/ring-id-hash'
import type { RingReporter } from '../telemetry/ring-reporter'
import type { RingTelemetryContext } from '../telemetry/telemetry-extra'
import type { RingFirmwareCache } from './firmware-cache'
import type { RingFirmwareSlot } from './firmware-slot'
import { isNordicFirmwareScheme, readLocalPackageFile } from './package-rules'

export interface FirmwareInstallOptions {
  readonly cache: RingFirmwareCache
  readonly clock: RingClock
  readonly reporter: RingReporter
  readonly log: MainLogger
  isRecordingActive(ringId: string): boolean
}

function assertNotRecording({ isRecordingActive }: FirmwareInstallOptions, link: RingLink): void {
  if (link.getState().sessionActive || isRecordingActive(link.id)) throw new RingDomainError('RING_BUSY')
}

function assertCharged(link: RingLink): void {
  const isLow = (link.getState().batteryPercent ?? 100) < MIN_VOICE_INPUT_RING_FIRMWARE_UPDATE_BATTERY_PERCENT
  if (isLow) throw new RingDomainError('RING_BATTERY_TOO_LOW')
}

export function assertReadyToUpdate(options: FirmwareInstallOptions, { link, signal }: RingFirmwareSlot): void {
  signal.throwIfAborted()
  assertNotRecording(options, link)
  if (isInPhase(link.getState(), 'updating_firmware', 'renaming')) throw new RingDomainError('RING_BUSY')
  if (!link.isReady()) throw new RingDomainError('RING_FIRMWARE_UPDATE_FAILED')
  assertCharged(link)
}

function assertReadyAfterDownload(options: FirmwareInstallOptions, { link, signal }: RingFirmwareSlot): void {
  const { phase } = link.getState()
  signal.throwIfAborted()
  assertNotRecording(options, link)
  if (phase.kind !== 'updating_firmware' || phase.liveBeforeFlash === null) {
    throw new RingDomainError('RING_FIRMWARE_UPDATE_FAILED')
  }
  assertCharged(link)
}

function reportDfuFailureIfFault(reporter: RingReporter, cause: unknown, context: RingTelemetryContext): void {
  const { errorCode, ringIdHash, source, stage } = context
  const flashContext = { ...context, dfuFailureReason: context.dfuFailureReason ?? 'unknown' }
  if (isRingWorkerUnexpectedExitError(cause)) return
  if (errorCode === 'RING_FIRMWARE_WATCHDOG_TIMEOUT') {
    reporter.reportFault({ kind: 'dfu_watchdog_timeout', key: 'stall_120s', cause, context: flashContext })
  } else if (errorCode === 'RING_FIRMWARE_INTEGRITY_FAILED') {
    const downloadContext = { ringIdHash, errorCode, source, stage: 'dfu_download' }
    reporter.reportFault({ kind: 'dfu_failure', key: errorCode, cause, context: downloadContext })
  } else if (errorCode === 'RING_FIRMWARE_UPDATE_FAILED' && stage === 'dfu_flash') {
    reporter.reportFault({ kind: 'dfu_failure', key: errorCode, cause, context: flashContext })
  }
}

/** Follows one update for the log and the reports. */
function createDfuJournal({ clock, reporter, log }: FirmwareInstallOptions, link: RingLink, source: RingDfuSource) {
  const facts = { ringIdHash: hashRingDeviceId(link.id), source }
  let flashingSinceMs: number | null = null
  const readElapsedMs = () => (flashingSinceMs === null ? null : Math.round(clock.nowMs() - flashingSinceMs))

  return {
    hasEnteredFlashing: () => flashingSinceMs !== null,
    started() {
      flashingSinceMs = clock.nowMs()
      reporter.recordBreadcrumb({ event: 'dfu_started', context: { ...facts, stage: 'dfu_flash' } })
      log.info('ring-dfu', 'dfu_started', facts)
    },
    completed() {
      const done = { ...facts, elapsedMs: readElapsedMs() }
      reporter.recordBreadcrumb({ event: 'dfu_completed', context: { ...done, stage: 'dfu_reconnect', percent: 100 } })
      log.info('ring-dfu', 'dfu_completed', done)
    },
    failed(error: unknown, errorCode: RingErrorCode) {
      const { dfuState } = link.getView()
      const context = {
        ...facts,
        stage: flashingSinceMs === null ? 'dfu_download' : 'dfu_flash',
        errorCode,
        sdkErrorCode: extractRingSdkErrorCode(error),
        dfuPhase: normalizeRingDfuPhase('phase' in dfuState ? dfuState.phase : null),
        dfuFailureReason: classifyRingDfuFailureReason(error),
        percent: 'percent' in dfuState ? dfuState.percent : null,
        elapsedMs: readElapsedMs(),
      }
      log.warn('ring-dfu', 'dfu_failed', context)
      reportDfuFailureIfFault(reporter, error, context)
    },
  }
}

async function executeVerifiedDfuOnSlot(
  slot: RingFirmwareSlot,
  journal: ReturnType<typeof createDfuJournal>,
  input: RingDfuInput,
): Promise<void> {
  try {
    await slot.link.runNordicDfu(input)
    if (!slot.signal.aborted) journal.completed()
    await slot.check()
  } catch (error) {
    const isAbandoned = slot.signal.aborted && !journal.hasEnteredFlashing()
    if (!isAbandoned) journal.failed(error, readRingErrorCode(error, 'RING_FIRMWARE_UPDATE_FAILED'))
    throw error
  } finally {
    // The command's snapshot then shows the check of the new connection.
    await slot.whenChecked()
  }
}

export async function upgradeFromCloud(options: FirmwareInstallOptions, slot: RingFirmwareSlot): Promise<void> {
  const firmware: RingFirmwarePackage | null = slot.getPackage()
  if (!firmware?.updateAvailable) throw new RingDomainError('RING_FIRMWARE_UPDATE_FAILED')
  if (!isNordicFirmwareScheme(firmware.otaScheme)) throw new RingDomainError('RING_FIRMWARE_SCHEME_UNSUPPORTED')
  const journal = createDfuJournal(options, slot.link, 'cloud')
  await executeVerifiedDfuOnSlot(slot, journal, {
    source: 'cloud',
    targetVersion: firmware.versionName || null,
    async download(onProgress, dfuSignal) {
      const signal = AbortSignal.any([slot.signal, dfuSignal])
      const bytes = await options.cache.acquireCloudPackage(firmware, { onProgress, signal, ringId: slot.link.id })
      assertReadyAfterDownload(options, slot)
      journal.started()
      return bytes
    },
  })
}

export async function upgradeFromLocalPath(options: FirmwareInstallOptions, slot: RingFirmwareSlot, filePath: string) {
  const data = await readLocalPackageFile(filePath).catch((error: unknown) => {
    const errorCode = readRingErrorCode(error, 'RING_FIRMWARE_DOWNLOAD_FAILED')
    const context = { ringIdHash: hashRingDeviceId(slot.link.id), errorCode, source: 'local' }
    if (!slot.signal.aborted) reportDfuFailureIfFault(options.reporter, error, context)
    throw error
  })
  // The picker may have been open for a long time.
  assertReadyToUpdate(options, slot)
  const journal = createDfuJournal(options, slot.link, 'local')
  journal.started()
  await executeVerifiedDfuOnSlot(slot, journal, { source: 'local', data })
}
