import { createRecord } from '../account/account-data'
import type { BackendArea } from '../area'
import { addFileCalls } from './file-calls'
import type { StoredFile } from './file-store'

declare module '../account/account-data' {
  interface AccountData {
    /** Bytes that the account's files may take. */
    storageLimit: number
    files: Record<string, StoredFile>
  }
}

const GIB = 1024 ** 3

export const filesArea: BackendArea = {
  emptyData: () => ({ storageLimit: 10 * GIB, files: createRecord() }),
  start({ routes, store, files }) {
    addFileCalls(routes, { files })
    return { commands: { expireFiles: ({ account }) => store.select(account).forEach(files.expireUrls) } }
  },
}
