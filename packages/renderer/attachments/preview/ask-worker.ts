import { abortable } from '#shared/async/abortable'

const WORKER_TIMEOUT_MS = 30_000

/** Sends one request to a new worker and ends the worker afterwards, also when a file keeps it busy for too long. */
export async function askWorker<Reply>(worker: Worker, request: unknown, signal: AbortSignal): Promise<Reply> {
  const reply = new Promise<Reply>((resolve, reject) => {
    worker.onmessage = ({ data }: MessageEvent<Reply>) => resolve(data)
    worker.onerror = (event) => {
      // An unreadable file is not a fault of the page.
      event.preventDefault()
      reject(new Error(event.message))
    }
    worker.postMessage(request)
  })
  try {
    return await abortable(reply, AbortSignal.any([signal, AbortSignal.timeout(WORKER_TIMEOUT_MS)]))
  } finally {
    worker.terminate()
  }
}
