/*
 * Kills the application at random moments of random work, round after round, with the same user
 * data and one ledger. Each start first checks what the kill before it should have left behind,
 * then hands its session to the next piece of work. That is why one more start follows the last
 * round. The ledger is closed after each kill, as the next start's checks rely on it.
 */
import { setTimeout as sleep } from 'node:timers/promises'
import { exitOf, spawnApplication } from '../lib/application'
import { prepareKill } from '../note/kill-application'
import { press, waitForNote } from '../recording/recording-screen'
import { type CheckContext, checkLosses } from './checks'
import { closeLedger, createLedger } from './ledger'
import { searchLogs } from './logs'
import type { Random } from './random'
import type { Report } from './report'
import { ensureSignedIn, type Surroundings } from './surroundings'
import { record, WORKS } from './work'

const LONGEST_START_MS = 4000
const WRITING_CALLS = ['/note/add', '/note/memo/add', '/note/memo/edit', '/file/upload', '/note/record/finish']

export interface Endurance {
  readonly random: Random
  readonly surroundings: Surroundings
  readonly report: Report
}

/** How the backend behaves while the user works. */
const BACKENDS: Readonly<Record<string, (backend: Surroundings['backend']) => Promise<void>>> = {
  'a good backend': async () => {},
  'a slow backend': async ({ control }) => {
    for (const path of WRITING_CALLS) await control({ do: 'rule', path, delayMs: 1500, times: 2 })
  },
  'lost replies': async ({ control }) => {
    for (const path of WRITING_CALLS) await control({ do: 'rule', path, drop: 'after', times: 2 })
  },
  'no backend': ({ stop }) => stop(),
}

/** Kills the application while it is still starting. */
async function interruptStart({ env }: Surroundings, afterMs: number): Promise<void> {
  const child = spawnApplication(env)
  // Both streams are drained, because a child whose output nobody reads can block once the pipe is
  // full.
  child.stdout.resume()
  child.stderr.resume()
  await sleep(afterMs)
  prepareKill({ process: child })()
  await exitOf(child)
}

async function workUntilKilled({ random, report }: Endurance, context: CheckContext): Promise<void> {
  const { surroundings, session, ledger } = context
  const { backend, userData } = surroundings
  const work = random.pick(WORKS)
  const backendName = random.pick(Object.keys(BACKENDS))
  const killedAfterMs = random.between(0, work.longestMs)
  const title = `${work.name} with ${backendName}, killed after ${killedAfterMs} ms`
  console.log(`      ${title}`)

  await BACKENDS[backendName]?.(backend)
  const workplace = { ...session, surroundings, ledger }
  // Errors before the kill are failures of the work itself. After it they are expected, since the
  // application is gone, and are ignored.
  let isKilled = false
  const fail = (error: Error) => {
    if (!isKilled) report.fail(`${title}: ${error.message}`)
  }
  await work.begin?.(workplace).catch(fail)
  // The work is started without waiting for it, so that the kill can fall in the middle. Its
  // preparation above is awaited and does not use up the time until the kill.
  const working = work.run(workplace).catch(fail)
  await sleep(killedAfterMs)
  isKilled = true
  // The time is taken before the kill, because the ledger compares it with the time of each key.
  const killedAt = Date.now()
  prepareKill(session.application)()
  await session.application.dispose({ keepFolder: true })
  // The work must have ended before the ledger is closed, or it could still add entries meanwhile.
  await working
  await closeLedger(ledger, userData, killedAt)
  // The next start needs a running backend for its checks.
  if (backendName === 'no backend') await backend.start()
}

export async function endureKills(endurance: Endurance & { readonly rounds: number }): Promise<void> {
  const { rounds, random, surroundings, report } = endurance
  const ledger = createLedger()

  async function start(round: number): Promise<CheckContext> {
    console.log(`${String(round).padStart(4)}  starts`)
    const session = await surroundings.start()
    // In the first round nobody needs to be signed in yet. Later, a missing sign-in means that a
    // kill lost it.
    if (!(await ensureSignedIn(session)) && round > 1) report.fail(`signed out in round ${round}`)
    const context = { ledger, surroundings, session, report }
    await checkLosses(context)
    await searchLogs(context)
    return context
  }

  for (let round = 1; round <= rounds; round += 1) {
    // Rounds 5, 10, 15 and so on are preceded by a start that is cut short, so the regular start
    // must also cope with its remains.
    if (round % 5 === 0) await interruptStart(surroundings, random.between(0, LONGEST_START_MS))
    await workUntilKilled(endurance, await start(round))
  }

  // The last recording may still be interrupted. Once it is finished, all of them must become notes.
  const context = await start(rounds + 1)
  const { page, application } = context.session
  await record(page)
  await press(page, 'Finish')
  await waitForNote(page)
  await checkLosses(context)
  const { texts, recordings, published, dictations } = ledger
  // The loss check accepts audio that is still on disk. Here that is not enough: each noted
  // recording must have been found uploaded in full.
  for (const id of recordings.keys()) if (!published.has(id)) report.fail(`${id} did not become a note`)
  console.log(`Checked ${texts.size} texts, ${recordings.size} recordings and ${dictations.size} dictations`)
  await application.quit()
  await application.dispose({ keepFolder: true })
}
