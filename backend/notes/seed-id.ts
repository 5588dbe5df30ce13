import { createHash } from 'node:crypto'

/** The same id in every new account, so that the seeds of other areas can refer to a note, folder or file. */
export function seedId(name: string): string {
  return createHash('sha256').update(name).digest('hex').slice(0, 32)
}
