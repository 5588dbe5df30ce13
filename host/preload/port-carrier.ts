import type { SocketAddress } from '../ipc/page-socket'
import type { PortWorkerMessage } from './port-worker'

export interface PortCarrier {
  /** Transfers a port to the core and returns its id. */
  give(this: void, port: MessagePort): string
  /** The port that the core sent under this id. */
  take(this: void, id: string): MessagePort
}

/** Its worker starts with the first port. */
export function createPortCarrier(workerSource: string, address: SocketAddress): PortCarrier {
  let worker: Worker | undefined
  let lastNumber = 0

  function startWorker(): Worker {
    const source = URL.createObjectURL(new Blob([workerSource], { type: 'text/javascript' }))
    const started = new Worker(source)
    URL.revokeObjectURL(source)
    started.postMessage({ type: 'start', address } satisfies PortWorkerMessage)
    return started
  }

  function adopt(id: string, port: MessagePort): void {
    worker ??= startWorker()
    worker.postMessage({ type: 'adopt', port: id } satisfies PortWorkerMessage, [port])
  }

  return {
    give(port) {
      lastNumber += 1
      const id = `page${lastNumber}`
      adopt(id, port)
      return id
    },
    take(id) {
      const { port1, port2 } = new MessageChannel()
      adopt(id, port1)
      return port2
    },
  }
}
