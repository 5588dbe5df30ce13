import type { DraftStorage } from './draft-storage'

/** Where one sign-in keeps its drafts. */
export interface DraftContext {
  readonly storage: DraftStorage
  /** The account's part of a key. It changes at most once, from `fallback` to the account id. */
  account(): string
  /** Stands for the account until its id is known. */
  readonly fallback: string
  subscribeAccount(listener: () => void): () => void
}

/** The keys under a prefix that belong to this sign-in, each with what follows `<prefix><account>:<start>`. */
export function listAccountKeys(context: DraftContext, prefix: string, start = ''): { key: string; rest: string }[] {
  return [...new Set([context.account(), context.fallback])].flatMap((account) => {
    const beginning = `${prefix}${account}:${start}`
    return context.storage.keys(beginning).map((key) => ({ key, rest: key.slice(beginning.length) }))
  })
}
