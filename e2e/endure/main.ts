// Kills the whole application at random moments and checks that nothing is lost, sends rubbish to the core, and searches
// the logs for secrets. The seed repeats a run:
//   npm run endure -- ROUNDS SEED
import { createRandom } from './random'
import { createReport } from './report'
import { endureKills } from './rounds'
import { endureRubbish } from './rubbish'
import { openSurroundings } from './surroundings'

const [rounds = 100, seed = Date.now() % 1_000_000] = process.argv.slice(2).map(Number)

async function endure(): Promise<number> {
  console.log(`${rounds} rounds with seed ${seed}`)
  const report = createReport()
  const random = createRandom(seed)
  const surroundings = await openSurroundings()
  for (const signal of ['SIGINT', 'SIGTERM']) {
    process.once(signal, () => void surroundings.close().finally(() => process.exit(1)))
  }
  try {
    await endureKills({ rounds, random, surroundings, report })
    await endureRubbish({ random, surroundings, report })
  } finally {
    await surroundings.close()
  }
  return report.count()
}

endure().then(
  (failureCount) => {
    console.log(failureCount === 0 ? 'Nothing was lost, doubled or revealed.' : `${failureCount} failures`)
    process.exit(failureCount === 0 ? 0 : 1)
  },
  (error) => {
    console.error(error)
    process.exit(1)
  },
)
