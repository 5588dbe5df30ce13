import type { SocketAddress } from '../ipc/page-socket'
import type { PortWorkerMessage } from './port-worker'

/** Returns what gives the port that the core sent under an id. Its worker starts with the first port. */
export function createPortCarrier(workerSource: string, address: SocketAddress): (id: string) => MessagePort {
  let worker: Worker | undefined

  function startWorker(): Worker {
    const source = URL.createObjectURL(new Blob([workerSource], { type: 'text/javascript' }))
    const started = new Worker(source)
    URL.revokeObjectURL(source)
    started.postMessage({ type: 'start', address } satisfies PortWorkerMessage)
    return started
  }

  return (id) => {
    const { port1, port2 } = new MessageChannel()
    worker ??= startWorker()
    worker.postMessage({ type: 'adopt', port: id } satisfies PortWorkerMessage, [port1])
    return port2
  }
}
