import { createHash } from 'node:crypto'
import type { NoteRecord } from '#shared/backend-api/notes'
import type { User } from '#shared/backend-api/user'
import type { Chat } from '../agent/agent-runs'
import type { StoredFile } from '../files/file-store'

/** Everything that the cloud keeps for one account, as plain JSON. */
export interface AccountData {
  user: Omit<User, 'avatar'> & { avatarFileId?: string }
  settings: Record<string, string>
  /** Bytes that its files may take. */
  storageLimit: number
  files: Record<string, StoredFile>
  chats: Record<string, Chat>
  notes: Record<string, NoteRecord>
}

const GIB = 1024 ** 3

export function createAccountData(name: string): AccountData {
  const isEmail = name.includes('@')
  return {
    user: {
      uid: createHash('sha256').update(name).digest('hex').slice(0, 32),
      name: name.replace(/@.*/, ''),
      createTime: Date.now(),
      ...(isEmail && { email: name, bindings: [{ type: 'email', account: name }] }),
    },
    settings: {},
    storageLimit: 10 * GIB,
    files: {},
    chats: {},
    notes: {},
  }
}
