// The entry of the Bluetooth worker, a utility process that the core may kill and start again at any time. Only this
// process loads the ring SDK.
import { RingClient, RingDeviceManager } from '@tessaloom/ring-sdk'
import type { ParentPort } from 'electron'
import { readRunSettings } from '#main/lib/run-settings'
import type { RingWorkerMessage } from './ble-protocol'
import { createRingBleWorkerSession } from './ble-worker-session'
import { createDefaultBleWorkerClientOptions, ringCustomerIdFilter } from './sdk-options'

function bootRingBleWorker(port: ParentPort, closeTarget: NodeJS.EventEmitter): void {
  const post = (message: RingWorkerMessage) => port.postMessage(message)
  const filter = ringCustomerIdFilter(process.env.TESSALOOM_RING_CUSTOMER_ID_FILTER)
  // The core of a packaged run has already removed the development settings from this environment.
  const { os } = readRunSettings(false).platform
  const clientOptions = createDefaultBleWorkerClientOptions(os, ({ level, event, message }) => {
    if (level !== 'debug') post({ type: 'log', level, event, message })
  })
  const session = createRingBleWorkerSession({
    manager: new RingDeviceManager({ experimentalCustomerIdFilter: filter }),
    clientOptions,
    createOtaClient: () => new RingClient(clientOptions),
    post,
  })

  const exit = () => process.exit(0)
  port.on('message', session.handleParentPortMessage)
  closeTarget.once('close', () => void session.disconnectAll().then(exit, exit))
  process.once('exit', () => void session.disconnectAll())
  post({ type: 'ready' })
}

if (process.parentPort) bootRingBleWorker(process.parentPort, process.parentPort)
