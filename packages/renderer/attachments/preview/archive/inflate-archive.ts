import { askWorker } from '../ask-worker'
import type { XmlLimits } from './office-archive'

/** Returns a checked, uncompressed copy of an Office file. The unpacking happens off the page's thread. */
export function inflateArchive(bytes: ArrayBuffer, limits: XmlLimits, signal: AbortSignal): Promise<Uint8Array> {
  const worker = new Worker(new URL('./archive.worker.ts', import.meta.url), { type: 'module' })
  return askWorker(worker, { bytes, limits }, signal)
}
