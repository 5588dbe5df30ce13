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

/** Entries whose names come from clients: here "constructor" is a name like any other. */
function createRecord<Value>(): Record<string, Value> {
  return Object.create(null)
}

/** Reads JSON whose objects are records as well. */
export function parseRecords(text: string) {
  const isObject = (value: unknown) => typeof value === 'object' && value !== null && !Array.isArray(value)
  return JSON.parse(text, (_, value) => (isObject(value) ? Object.assign(createRecord(), value) : value))
}

export function createAccountData(name: string): AccountData {
  const isEmail = name.includes('@')
  return {
    user: {
      uid: createHash('sha256').update(name).digest('hex').slice(0, 32),
      name: name.replace(/@.*/, ''),
      createTime: Date.now(),
      ...(isEmail && { email: name, bindings: [{ type: 'email', account: name }] }),
    },
    settings: createRecord(),
    storageLimit: 10 * GIB,
    files: createRecord(),
    chats: createRecord(),
    notes: createRecord(),
  }
}
