import { type AgingClock, startAgingClock } from '#shared/state/aging-clock'
import { createRecord } from '../account/account-data'
import type { BackendArea } from '../area'
import { addFileCalls } from './file-calls'
import type { StoredFile } from './file-store'
import { sweep } from './sweep'

declare module '../account/account-data' {
  interface AccountData {
    /** Bytes that the account's files may take. A user's own server has no limit but the disk. */
    storageLimit: number
    files: Record<string, StoredFile>
    /** By which files that nothing uses grow old. */
    sweepClock: AgingClock
  }
}

const GIB = 1024 ** 3

export const filesArea: BackendArea = {
  emptyData: () => ({ storageLimit: 10 * GIB, files: createRecord(), sweepClock: startAgingClock(Date.now()) }),
  start({ routes, store, files }) {
    addFileCalls(routes, { files })
    let isSwept = false
    return {
      commands: { expireFiles: ({ account }) => store.select(account).forEach(files.expireUrls) },
      /** Once, shortly after the start, when the application has loaded. */
      tick() {
        if (!isSwept) sweep({ store, files })
        isSwept = true
      },
    }
  },
}
