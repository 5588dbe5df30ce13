import { setTimeout as sleep } from 'node:timers/promises'
import { exitOf, spawnApplication } from '../lib/application'
import { prepareKill } from '../note/kill-application'
import { checkAfterStart, checkRecordingNotes, readNotes } from './checks'
import { closeLedger, createLedger, type Ledger } from './ledger'
import type { Random } from './random'
import type { Report } from './report'
import { ensureSignedIn, type Session, type Surroundings, startSession } from './surroundings'
import { WORKS } from './work'

const LONGEST_START_MS = 4000
const WRITING_CALLS = ['/note/add', '/note/memo/add', '/note/memo/edit', '/file/upload', '/note/record/finish']

export interface Endurance {
  readonly rounds: number
  readonly random: Random
  readonly surroundings: Surroundings
  readonly report: Report
}

/** How the backend behaves while the user works. Returns what makes it well again. */
const BACKENDS: Record<string, (surroundings: Surroundings) => Promise<(() => Promise<void>) | undefined>> = {
  'a good backend': async () => undefined,
  'a slow backend': async ({ backend }) => {
    for (const path of WRITING_CALLS) await backend.control({ do: 'rule', path, delayMs: 1500, times: 2 })
    return undefined
  },
  'lost replies': async ({ backend }) => {
    for (const path of WRITING_CALLS) await backend.control({ do: 'rule', path, drop: 'after', times: 2 })
    return undefined
  },
  'no backend': async ({ backend }) => {
    await backend.stop()
    return backend.start
  },
}

/** Kills the application while it is still starting. */
async function interruptStart({ env }: Surroundings, afterMs: number): Promise<void> {
  const child = spawnApplication(env)
  child.stdout.resume()
  child.stderr.resume()
  await sleep(afterMs)
  prepareKill({ process: child })()
  await exitOf(child)
}

async function workUntilKilled(endurance: Endurance, session: Session, ledger: Ledger): Promise<string> {
  const { random, surroundings, report } = endurance
  const { application } = session
  const work = random.pick(WORKS)
  const backendName = random.pick(Object.keys(BACKENDS))
  const killedAfterMs = random.between(...work.killedAfterMs)
  const heal = await BACKENDS[backendName]?.(surroundings)
  const title = `${work.name} with ${backendName}, killed after ${killedAfterMs} ms`

  let isKilled = false
  const voice = surroundings.room.say('voice')
  const working = work.run({ ...session, surroundings, ledger }).catch((error: Error) => {
    if (!isKilled) report.fail('work failed', `${title}: ${error.message}`)
  })
  await sleep(killedAfterMs)
  isKilled = true
  const killedAt = Date.now()
  prepareKill(application)()
  await application.dispose({ keepFolder: true })
  await working
  voice.kill()
  await heal?.()
  await closeLedger(ledger, surroundings.userData, killedAt)
  return title
}

/** Returns the access tokens that were used. */
export async function endureKills(endurance: Endurance): Promise<Set<string>> {
  const { rounds, random, surroundings, report } = endurance
  const ledger = createLedger()
  const tokens = new Set<string>()

  async function start(round: number): Promise<Session> {
    const session = await startSession(surroundings)
    const isSignedIn = await ensureSignedIn(session)
    if (!isSignedIn && round > 1) report.fail('signed out', `in round ${round}`)
    const reply = await session.page.evaluate(() => window.__TESSALOOM__.auth.get())
    if (reply.success && reply.data) tokens.add(reply.data)
    if (round === 1) for (const { id } of await readNotes(surroundings)) ledger.earlierNotes.add(id)
    await checkAfterStart({ ledger, surroundings, session, report })
    return session
  }

  for (let round = 1; round <= rounds; round += 1) {
    if (round % 5 === 0) await interruptStart(surroundings, random.between(0, LONGEST_START_MS))
    const session = await start(round)
    console.log(`${String(round).padStart(4)}  ${await workUntilKilled(endurance, session, ledger)}`)
  }
  const session = await start(rounds + 1)
  await checkRecordingNotes({ ledger, surroundings, session, report })
  await session.application.quit()
  await session.application.dispose({ keepFolder: true })
  return tokens
}
