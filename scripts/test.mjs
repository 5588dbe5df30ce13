// Checks everything: types, lint, unit tests, then the built programs. Arguments go to the test runner.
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

setUp()
check('types', 'tsc', ['-b'])
check('lint', 'biome', ['check', '--error-on-warnings'])
check('unit tests', 'vitest', ['run', '--project', 'unit', ...process.argv.slice(2)])
const { build } = await import('./build.mjs')
await build()
check('end-to-end tests', 'vitest', ['run', '--project', 'e2e', ...process.argv.slice(2)])
