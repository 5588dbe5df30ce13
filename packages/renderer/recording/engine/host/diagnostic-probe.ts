import type { RecordingVaultClient } from '../../vault/vault-client'
import type { LocalCustodyCoordinator } from '../custody/coordinator'
import { summarizeSessionSnapshot } from '../faults/state-summary'
import { describeDevice, hashDeviceId, isMicrophoneLidClosed } from '../microphone/devices'
import { microphoneCaptureStatus, microphoneSwitchStatus } from '../microphone-status'
import type { LocalRecordingPageController } from '../page/page-controller'
import { summarizeLocalPageState } from '../page/page-state'
import type { RecordingEventLog } from '../session/event-log'
import type { RecordingSources } from '../session/session-state'

export interface DiagnosticProbeOptions {
  readonly host: LocalCustodyCoordinator
  readonly page: LocalRecordingPageController
  readonly eventLog: RecordingEventLog
  readonly vault: Pick<RecordingVaultClient, 'probeStorage' | 'checkFreeSpace'>
}

function describeAudioSource({ devices, deviceId }: RecordingSources['microphone']) {
  const { signal, device } = microphoneCaptureStatus.get()
  const switching = microphoneSwitchStatus.get()
  const label = devices.find((listed) => listed.deviceId === deviceId)?.label ?? ''
  return {
    signal,
    activeDevice: device && describeDevice(device),
    selectedDevice:
      deviceId === null
        ? { selection: 'automatic', kind: null, idHash: null }
        : { selection: 'explicit', ...describeDevice({ deviceId, label }) },
    lidClosed: isMicrophoneLidClosed(devices, device?.deviceId ?? deviceId),
    micSwitchState: switching.kind,
    ...(switching.kind === 'failed' && {
      micSwitchFailure: {
        requestedIdHash: hashDeviceId(switching.failure.requestedDeviceId),
        fallbackIdHash: hashDeviceId(switching.failure.fallbackDeviceId),
      },
    }),
  }
}

/** What a feedback report says about recording. Devices appear by kind and hash only. */
export function createRecordingDiagnosticProbe({ host, page, eventLog, vault }: DiagnosticProbeOptions) {
  return {
    captureSyncSnapshot: () => ({
      capture: { snapshot: summarizeSessionSnapshot(host.getSnapshot()), recentEvents: eventLog.snapshot() },
      audioSource: describeAudioSource(host.getSnapshot().sources.microphone),
      coordinator: {
        ...host.getCoordinatorDiagnosticSnapshot(),
        pageState: summarizeLocalPageState(page.getSnapshot()),
      },
    }),

    async probeStorage() {
      const [probe, space] = await Promise.all([vault.probeStorage(), vault.checkFreeSpace()])
      return {
        ...(probe.ok ? probe.value : { backend: null, available: false, probeErrorCode: probe.code }),
        ...(space.ok
          ? { sufficient: space.value.sufficient, availableBytes: space.value.availableBytes }
          : { sufficient: null, availableBytes: null, spaceErrorCode: space.code }),
      }
    },
  }
}
