// Binds the ring runtime to Electron. This module, with all the ring's code, loads when a ring is first mounted.

import { app, dialog, powerMonitor, powerSaveBlocker, screen, utilityProcess } from 'electron'
import type { AuthStore } from '#main/auth/auth-store'
import type { Core } from '#main/lib/core'
import { systemFetch } from '#main/lib/system-network'
import { desktopIdentity } from '#shared/identity/desktop-identity'
import type { RingHostCredentials } from './account/api-request'
import { createHelperM4aEncoder } from './capture/m4a-recorder'
import { createRingAudioDump } from './dump/audio-dump'
import type { FirmwarePick } from './firmware/firmware-service'
import { systemRingClock } from './ports'
import { createRingWorkerHost } from './radio/worker-host'
import { createRingRuntime, type RingRuntime, type RingRuntimeOptions } from './ring-runtime'
import { createRingReporter } from './telemetry/ring-reporter'

async function pickLocalFirmwareZip(): Promise<FirmwarePick> {
  const { canceled, filePaths } = await dialog.showOpenDialog({
    title: 'Select Nordic DFU package',
    properties: ['openFile'],
    filters: [{ name: 'Nordic DFU package', extensions: ['zip'] }],
  })
  const [filePath] = filePaths
  return canceled || !filePath?.trim() ? { cancelled: true } : { cancelled: false, filePath }
}

async function resolveRingAuth({ apiBaseUrl }: Core, authStore: AuthStore): Promise<RingHostCredentials | null> {
  // A token that cannot be read counts as none.
  const authToken = await authStore.get().catch(() => null)
  const clientId = authStore.getClientId()
  return authToken?.trim() && clientId?.trim() ? { apiBaseUrl: apiBaseUrl.trim(), authToken, clientId } : null
}

export function createDesktopRingRuntime(
  core: Core,
  authStore: AuthStore,
  mount: Pick<RingRuntimeOptions, 'host' | 'initialRevision'>,
): RingRuntime {
  const { log, platform, userData: userDataDir } = core
  const temporaryDirectory = app.getPath('temp')
  const isDumpEnabled = !platform.isPackaged || desktopIdentity.releaseVisibility === 'internal'
  const helper = { temporaryDirectory, resolveHelperBinaryPath: core.helpers.resolveDarwinHelperBinaryPath }
  return createRingRuntime({
    ...mount,
    workerHost: createRingWorkerHost({ utilityProcess, screen, isPackaged: platform.isPackaged, userDataDir }),
    userDataDir,
    reporter: createRingReporter(core.reporter),
    log,
    fetch: systemFetch,
    powerMonitor,
    powerSaveBlocker,
    pickLocalFirmwareZip,
    getActiveUserId: authStore.getActiveUserId,
    onActiveUserChange: authStore.onActiveUserChange,
    resolveAuth: () => resolveRingAuth(core, authStore),
    createM4aEncoder: (glue) => createHelperM4aEncoder(glue, helper),
    audioDump: isDumpEnabled
      ? createRingAudioDump({
          temporaryDirectory,
          clock: systemRingClock,
          onDiagnosticFault: (fault) => log.warn('voice-input', 'ring-audio-dump-fault', { ...fault }),
        })
      : null,
  })
}
