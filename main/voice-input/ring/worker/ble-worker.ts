// The entry of the Bluetooth worker, a utility process that the core may kill and start again at any time. Only this
// process loads the ring SDK.
import { tmpdir } from 'node:os'
import { RingClient, RingDeviceManager } from '@tessaloom/ring-sdk'
import type { ParentPort } from 'electron'
import { readRunSettings } from '#main/lib/run-settings'
import type { RingWorkerMessage } from './ble-protocol'
import { createRingBleWorkerSession } from './ble-worker-session'
import { createFlashMarks, MAX_FLASH_MS } from './flash-marks'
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
    flashMarks: createFlashMarks(process.env.TESSALOOM_RING_FLASH_FOLDER ?? tmpdir()),
    createOtaClient: () => new RingClient(clientOptions),
    post,
  })

  const exit = () => process.exit(0)

  /** The core has gone, perhaps in a crash. A flash that is cut can leave a ring half written. */
  function outliveCore(): void {
    setTimeout(exit, MAX_FLASH_MS)
    void session.finishFlashes().then(exit, exit)
  }

  port.on('message', session.handleParentPortMessage)
  closeTarget.once('close', outliveCore)
  process.once('exit', () => void session.disconnectAll())
  post({ type: 'ready' })
}

if (process.parentPort) bootRingBleWorker(process.parentPort, process.parentPort)
