// Keeps starts apart that share files: those of a build, and those that the application keeps.
import { closeSync, existsSync, mkdirSync, readFileSync, realpathSync } from 'node:fs'
import path from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { applicationFolder } from './data-folder.mjs'
import { claimFile, lock } from './lock.mjs'
import { out, root, stop } from './project.mjs'

/** Long enough to write a line after locking its file. */
const WRITE_MS = 100

function lockBuild(folder, mode, options) {
  mkdirSync(folder, { recursive: true })
  return lock(folder, mode, options)
}

/** Applications load many of their parts late, so no start replaces the build until this process has ended. */
export const keepBuild = () => lockBuild(out, 'shared', { waits: true })

/**
 * Runs `change`, which installs packages or builds, and returns true, unless an application uses that build. Starts do so
 * in turn, and use the build from then on.
 */
export async function changeUnusedBuild(change, folder = out) {
  let turn = await lock(root, 'exclusive')
  if (turn === null) {
    console.error('Waiting for another start, which installs and builds…')
    turn = await lock(root, 'exclusive', { waits: true })
  }
  const unused = await lockBuild(folder, 'exclusive')
  if (unused !== null) {
    await change()
    closeSync(unused)
  }
  if (folder === out) await keepBuild()
  closeSync(turn)
  return unused !== null
}

const findPlace = (name) => (existsSync(name) ? realpathSync(name) : name)

/**
 * Keeps the application for these notes, until this process and the children that inherit the returned descriptor have
 * ended. Returns null if it is running with them already, and ends this start if it is running with others.
 */
export async function claimApplication(notes, options) {
  const file = path.join(applicationFolder(), 'tessaloom-notes')
  // By these, another application on the desktop tells which one listens to the keys.
  process.env.TESSALOOM_NOTES = notes
  const claim = await claimFile(file, notes, options)
  if (claim !== null) return claim
  await sleep(WRITE_MS)
  const shown = readFileSync(file, 'utf8')
  if (findPlace(shown) === findPlace(notes)) return null
  return stop(`tessaLoom is running with other notes: ${shown}. To see these, quit it first.`)
}
