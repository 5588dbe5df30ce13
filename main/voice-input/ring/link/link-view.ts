import type { RingView } from '#shared/ring-domain/ring-snapshot'
import type { RingLinkState } from './link-state'

export function projectRememberedRingView(state: RingLinkState): RingView {
  const { phase } = state
  const offlineState = state.manuallyDisconnected ? 'manually_disconnected' : 'naturally_offline'
  return {
    id: state.id,
    bluetoothId: state.bluetoothId,
    macAddress: state.macAddress,
    name: phase.kind === 'renaming' ? phase.requestedName : state.name,
    connectionState: phase.kind === 'destroyed' ? offlineState : phase.kind,
    rssi: phase.kind === 'online' || phase.kind === 'connecting' ? state.rssi : null,
    linkQuality: phase.kind === 'online' ? phase.linkQuality : null,
    batteryPercent: state.batteryPercent,
    isCharging: state.isCharging,
    chargingState: state.chargingState,
    hardwareVersion: state.hardwareVersion,
    protocolVersion: state.protocolVersion,
    firmwareVersion: state.firmwareVersion,
    ...state.firmwareMeta,
    pendingErase: state.pendingErase,
    dfuState: state.dfuState,
    errorCode: 'errorCode' in phase ? phase.errorCode : null,
  }
}
