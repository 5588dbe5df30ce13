import { validateVoiceInputRingName } from '#shared/ring-domain/ring-name'
import { assertNever } from '#shared/state/assert-never'
import type { RadioFailure, RadioRequest, RingCommandName } from '../radio-protocol'
import { countEvent, dropConnection, type SimulatedRing, sendFromRing } from './simulated-ring'

type CommandRequest = Extract<RadioRequest, { type: 'command' }>
type Reply = { readonly value?: unknown; readonly failure?: RadioFailure }

const CHARGING_CODES = { notCharging: 0, charging: 1, full: 2 } as const

export function answerCommand(ring: SimulatedRing, { id, command, name = '' }: CommandRequest): void {
  const reply = (answer: Reply) => sendFromRing(ring, { type: 'reply', id, ...answer })
  countEvent(ring, command)
  if (ring.settings.ignore === command) return
  if (command === 'setBtName') rename(ring, name, reply)
  else reply(execute(ring, command))
}

function execute(ring: SimulatedRing, command: Exclude<RingCommandName, 'setBtName'>): Reply {
  const { settings, batteryPercent, chargingState } = ring
  switch (command) {
    case 'initializeGestureRecording':
    case 'systemControl': {
      const versions = { firmwareVersion: settings.firmware, hardwareVersion: settings.hardware }
      return { value: { ...versions, battery: batteryPercent, charging: CHARGING_CODES[chargingState] } }
    }
    case 'getBatteryStatus':
      return { value: { chargingState, percent: batteryPercent } }
    case 'getVersion':
      return { value: settings.firmware }
    case 'getHardwareVersion':
      return { value: settings.hardware }
    case 'getBtName':
      return { value: settings.name }
    case 'readRssi':
      return { value: ring.rssi }
    case 'pauseRecording':
      ring.speech?.abort()
      return {}
    case 'syncTime':
    case 'formatFs':
      return {}
    default:
      return assertNever(command)
  }
}

function rename(ring: SimulatedRing, name: string, reply: (answer: Reply) => void): void {
  const behaviour = ring.settings.rename
  if (behaviour === 'reject' || !validateVoiceInputRingName(name).valid) {
    reply({ failure: { code: 'ERR_RING_INVALID_ARGUMENT', message: 'Device rejected Bluetooth name.' } })
    return
  }
  if (behaviour !== 'keep' && behaviour !== 'drop-keep') ring.settings.name = name
  reply({})
  if (behaviour === 'drop' || behaviour === 'drop-keep') dropConnection(ring)
  if (behaviour === 'silent' && ring.holder !== null) ring.holder.isSilent = true
}
