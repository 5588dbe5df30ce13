import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto'
import { linkSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { homedir } from 'node:os'
import path from 'node:path'
import { HostObject } from '../host-object'

const VERSION = Buffer.from('h10')
const IV_BYTES = 12
const TAG_BYTES = 16

/**
 * Encrypts with a random key in a private file outside the application's own folders. That keeps a copy of those
 * folders unreadable elsewhere, but any program of the same user can read the key.
 */
class SafeStorage extends HostObject {
  private key: Buffer | undefined

  isEncryptionAvailable(): boolean {
    return true
  }

  encryptString(text: string): Buffer {
    const iv = randomBytes(IV_BYTES)
    const cipher = createCipheriv('aes-256-gcm', this.loadKey(), iv)
    const encrypted = Buffer.concat([cipher.update(text, 'utf8'), cipher.final()])
    return Buffer.concat([VERSION, iv, cipher.getAuthTag(), encrypted])
  }

  decryptString(encrypted: Buffer): string {
    const [iv, tag, text] = splitAt(encrypted.subarray(VERSION.length), IV_BYTES, IV_BYTES + TAG_BYTES)
    const decipher = createDecipheriv('aes-256-gcm', this.loadKey(), iv)
    decipher.setAuthTag(tag)
    return Buffer.concat([decipher.update(text), decipher.final()]).toString('utf8')
  }

  private loadKey(): Buffer {
    this.key ??= readOrCreateKey()
    return this.key
  }
}

function splitAt(buffer: Buffer, first: number, second: number): [Buffer, Buffer, Buffer] {
  return [buffer.subarray(0, first), buffer.subarray(first, second), buffer.subarray(second)]
}

function readOrCreateKey(): Buffer {
  const folder = path.join(process.env.XDG_DATA_HOME || path.join(homedir(), '.local/share'), 'safe-storage')
  const file = path.join(folder, 'key')
  mkdirSync(folder, { recursive: true, mode: 0o700 })
  const draft = `${file}.${process.pid}`
  writeFileSync(draft, randomBytes(32), { mode: 0o600 })
  try {
    // If several applications start together, the first to link its key wins.
    linkSync(draft, file)
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'EEXIST') throw error
  } finally {
    rmSync(draft)
  }
  return readFileSync(file)
}

export const safeStorage = new SafeStorage()
