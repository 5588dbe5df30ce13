// Without arguments, checks everything: lint, types, unit tests, then the built programs.
// With arguments, runs only the test files they match; they go to the test runner:
//   npm test -- e2e/sign-in -t 'expired'
import { spawnSync } from 'node:child_process'
import path from 'node:path'
import { fileURLToPath } from 'node:url'
import { setUp } from './setup.mjs'

const root = path.dirname(path.dirname(fileURLToPath(import.meta.url)))

function check(name, command, args) {
  const startedAt = performance.now()
  const { status } = spawnSync(path.join(root, 'node_modules/.bin', command), args, { cwd: root, stdio: 'inherit' })
  console.log(
    `${name}: ${status === 0 ? 'passed' : 'failed'} in ${((performance.now() - startedAt) / 1000).toFixed(1)} s`,
  )
  if (status !== 0) process.exit(1)
}

setUp({ forTests: true })
// Imported only now: it needs the packages that were just installed.
const { build } = await import('./build.mjs')
const selection = process.argv.slice(2)

if (selection.length > 0) {
  await build()
  check('tests', 'vitest', ['run', ...selection])
} else {
  // Lint comes first: it says why an import is refused, where the types only miss something.
  check('lint', 'biome', ['check', '--error-on-warnings'])
  check('types', 'tsc', ['-b'])
  check('unit tests', 'vitest', ['run', '--project', 'unit'])
  await build()
  check('process tests', 'vitest', ['run', '--project', 'process'])
  check('end-to-end tests', 'vitest', ['run', '--project', 'e2e'])
}
