// Kills the whole application at random moments and checks that nothing is lost:
//   npm run endure -- ROUNDS SEED
import { searchLogs } from './logs'
import { createRandom } from './random'
import { createReport } from './report'
import { endureKills } from './rounds'
import { checkRubbish } from './rubbish'
import { openSurroundings } from './surroundings'

const DEFAULT_ROUNDS = 100

const [rounds = DEFAULT_ROUNDS, seed = Date.now() % 1_000_000] = process.argv.slice(2).map(Number)

async function endure(): Promise<boolean> {
  console.log(`${rounds} rounds with seed ${seed}`)
  const report = createReport()
  const random = createRandom(seed)
  const surroundings = await openSurroundings()
  try {
    const tokens = await endureKills({ rounds, random, surroundings, report })
    await checkRubbish({ random, surroundings, report })
    await searchLogs({ tokens, surroundings, report })
  } finally {
    await surroundings.close()
  }
  return report.print()
}

endure().then(
  (isWhole) => process.exit(isWhole ? 0 : 1),
  (error) => {
    console.error(error)
    process.exit(1)
  },
)
