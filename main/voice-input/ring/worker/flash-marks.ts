// A worker finishes its flashes even when the core has crashed. The next core may have started another worker by then,
// which must leave those rings alone.
import { mkdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs'
import path from 'node:path'
import { isProcessRunning } from '#main/lib/is-process-running'
import type { Off } from '#shared/state/disposables'
import { hashRingDeviceId } from '../telemetry/ring-id-hash'

/** No flash takes that long. Another program may have got the process id of an older mark. */
export const MAX_FLASH_MS = 15 * 60_000

export interface FlashMarks {
  /** Marks the ring as being flashed by this process, until the returned function is called. */
  set(deviceId: string): Off
  isSetByOther(deviceId: string): boolean
}

export function createFlashMarks(folder: string): FlashMarks {
  const fileOf = (deviceId: string) => path.join(folder, `${hashRingDeviceId(deviceId)}.pid`)

  return {
    set(deviceId) {
      const file = fileOf(deviceId)
      try {
        mkdirSync(folder, { recursive: true })
        writeFileSync(file, String(process.pid))
      } catch {
        // On a full disk the ring can still be updated. Only a crash of the core would then go unnoticed.
      }
      return () => rmSync(file, { force: true })
    },
    isSetByOther(deviceId) {
      try {
        const processId = Number(readFileSync(fileOf(deviceId), 'utf8'))
        const isRecent = Date.now() - statSync(fileOf(deviceId)).mtimeMs < MAX_FLASH_MS
        return isRecent && processId > 0 && processId !== process.pid && isProcessRunning(processId)
      } catch {
        return false
      }
    },
  }
}
