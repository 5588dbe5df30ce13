import { z } from 'zod'
import { createExternalStore } from '#renderer/foundation/browser/external-store'
import { getPlatform } from '#renderer/foundation/platform/platform'
import { readAccountScopedStorage, writeAccountScopedStorage } from '#renderer/foundation/session/account-storage'
import { readSessionAccount } from '#renderer/foundation/session/session'
import { parseJsonAs } from '#shared/recording-domain/storage/parse-json'

const STORAGE_PREFIX = 'tessaloom.pictures:'
const MAX_REMEMBERED = 500

const recordSchema = z.object({ fileOrigins: z.array(z.string()), chosen: z.array(z.string()) })
type PictureRecord = z.infer<typeof recordSchema>

/** Pictures that the user asked for, until the page is loaded again. */
const chosenForNow = new Set<string>()
let held: { readonly account: object; readonly record: PictureRecord } | undefined

/** Raised when more pictures may load. */
export const pictureRuleVersion = createExternalStore(0)

function readRecord(): PictureRecord {
  return parseJsonAs(recordSchema, readAccountScopedStorage(STORAGE_PREFIX) ?? '') ?? { fileOrigins: [], chosen: [] }
}

function currentRecord(): PictureRecord {
  const account = readSessionAccount()
  if (held?.account !== account) held = { account, record: readRecord() }
  return held.record
}

function change(update: (record: PictureRecord) => PictureRecord): void {
  // Another window may have added to it.
  const record = update(readRecord())
  held = { account: readSessionAccount(), record }
  writeAccountScopedStorage(STORAGE_PREFIX, JSON.stringify(record))
  pictureRuleVersion.set(pictureRuleVersion.get() + 1)
}

const originOf = (address: string) => URL.parse(address)?.origin

export const hostOfPicture = (address: string) => URL.parse(address, globalThis.location?.href)?.host || address

/** Takes in the signed address of one of the account's own files. */
export function trustFileOrigin(address: string): void {
  const origin = originOf(address)
  if (origin === undefined || currentRecord().fileOrigins.includes(origin)) return
  change((record) => ({ ...record, fileOrigins: [...new Set([...record.fileOrigins, origin])] }))
}

/**
 * Whether a picture in a text loads by itself. Its address can carry the user's words to a stranger: the AI reads mail
 * and web pages, and may write what they tell it to. So only pictures in the text itself and from where the account's
 * files are do; any other shows its address and waits for a click.
 */
export function mayLoadPicture(address: string): boolean {
  const url = URL.parse(address, globalThis.location?.href)
  if (url === null) return false
  if (url.protocol === 'data:' || url.protocol === 'blob:' || chosenForNow.has(address)) return true
  if (url.protocol === globalThis.location?.protocol && url.host === location.host) return true
  const { fileOrigins, chosen } = currentRecord()
  const apiOrigin = originOf(getPlatform().env.apiBaseUrl ?? '')
  return url.origin === apiOrigin || fileOrigins.includes(url.origin) || chosen.includes(address)
}

/** The user wants to see this picture; `remember` keeps that for the next start. */
export function choosePicture(address: string, { remember }: { remember: boolean }): void {
  chosenForNow.add(address)
  if (remember) change((record) => ({ ...record, chosen: [...record.chosen, address].slice(-MAX_REMEMBERED) }))
  else pictureRuleVersion.set(pictureRuleVersion.get() + 1)
}
