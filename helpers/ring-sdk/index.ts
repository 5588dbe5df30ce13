// The package `@tessaloom/ring-sdk`. It reaches only the simulated rings of ./simulator, never a real one.
export { parseRingAdvMac, parseRingAdvStatus } from './advertisement'
export type { RingClientOptions, RingLogEntry } from './client-options'
export { type OtaOptions, type OtaProgress, RingClient } from './ring-client'
export type { RingConnection, RingConnectionEvents } from './ring-connection'
export { RingDeviceManager, type RingDeviceReport } from './ring-device-manager'
