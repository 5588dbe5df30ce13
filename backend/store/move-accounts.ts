import {
  copyFileSync,
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  realpathSync,
  renameSync,
  rmSync,
  writeFileSync,
} from 'node:fs'
import path from 'node:path'
import { type AccountData, parseRecords } from '../account/account-data'
import type { AccountStore } from '../account/account-store'
import { syncNow } from '../files/sync'

/**
 * Takes over the accounts of a folder that keeps them in one JSON file, but not their sessions. It can be the store's own,
 * which has their files already. An account that the store has, too, stays there. Returns lines that tell the user about it.
 */
export function moveAccounts(from: string, store: AccountStore): string[] {
  const stateFile = path.join(from, 'state.json')
  if (!existsSync(stateFile)) return []
  const isHere = realpathSync(from) === realpathSync(store.folder)
  const filesOf = (name: string) => path.join(from, 'files', path.basename(store.fileFolderOf(name)))
  const moved: string[] = []
  const lines: string[] = []

  try {
    const { accounts } = parseRecords(readFileSync(stateFile, 'utf8')) as { accounts: Record<string, AccountData> }
    for (const [name, data] of Object.entries(accounts)) {
      const addFiles = () => isHere || copyFiles(filesOf(name), store.fileFolderOf(name))
      if (store.adopt(name, data, addFiles)) moved.push(name)
      else lines.push(`The account ${name} in ${from} stays there, since there is one of that name already.`)
    }
    if (moved.length === 0) return lines

    // The old copy goes only now, when the new one is complete.
    for (const name of moved) delete accounts[name]
    writeFileSync(`${stateFile}.tmp`, JSON.stringify({ accounts, sessions: {}, revoked: [] }))
    renameSync(`${stateFile}.tmp`, stateFile)
    if (!isHere) for (const name of moved) rmSync(filesOf(name), { recursive: true, force: true })
    if (Object.keys(accounts).length === 0) rmSync(isHere ? stateFile : from, { recursive: true })
    lines.push(`The notes of ${moved.join(', ')} have moved here from ${stateFile}`)
  } catch (error) {
    lines.push(`Not all notes in ${from} could be moved. They stay there: ${(error as Error).message}`)
  }
  return lines
}

function copyFiles(from: string, to: string): void {
  if (!existsSync(from)) return
  mkdirSync(to, { recursive: true })
  for (const name of readdirSync(from)) {
    copyFileSync(path.join(from, name), path.join(to, name))
    syncNow(path.join(to, name))
  }
  for (const folder of [to, path.dirname(to)]) syncNow(folder)
}
