// Runs every <name>.bench.ts of the project and prints each figure beside its aim. Arguments choose benchmarks:
//   npm run bench -- start log
import { execFileSync } from 'node:child_process'
import { existsSync } from 'node:fs'
import { rm } from 'node:fs/promises'
import path from 'node:path'
import { fileURLToPath, pathToFileURL } from 'node:url'
import { rolldown } from 'rolldown'
import { build } from './build.mjs'

const root = path.dirname(path.dirname(fileURLToPath(import.meta.url)))
const folder = path.join(root, 'out/bench')

function findBenchmarks() {
  const list = ['ls-files', '--cached', '--others', '--exclude-standard', '*.bench.ts']
  const files = execFileSync('git', list, { cwd: root, encoding: 'utf8' }).trim().split('\n')
  const present = files.filter((file) => existsSync(path.join(root, file)))
  return present.map((file) => ({ name: path.basename(file, '.bench.ts'), file }))
}

async function load({ name, file }) {
  const bundle = await rolldown({
    input: path.join(root, file),
    cwd: root,
    platform: 'node',
    resolve: { alias: { '#renderer': path.join(root, 'packages/renderer') } },
    external: [/^electron$/, /^@napi-rs\//, /^rolldown/, /^playwright-core/, /^vite/],
    logLevel: 'silent',
  })
  const target = path.join(folder, name)
  await bundle.write({ dir: target, entryFileNames: 'bench.mjs', chunkFileNames: '[name].mjs', format: 'esm' })
  return import(pathToFileURL(path.join(target, 'bench.mjs')).href)
}

const benchmarks = findBenchmarks()
const names = benchmarks.map(({ name }) => name)
const chosen = process.argv.length > 2 ? process.argv.slice(2) : names
const unknown = chosen.find((name) => !names.includes(name))
if (unknown !== undefined) {
  console.error(`No such benchmark: ${unknown}. There are: ${names.join(', ')}`)
  process.exit(2)
}

await build()
for (const benchmark of benchmarks.filter(({ name }) => chosen.includes(name))) {
  const { measure } = await load(benchmark)
  for (const { what, value, aim } of await measure()) console.log(`${what.padEnd(60)} ${value.padEnd(24)} aim: ${aim}`)
}
await rm(folder, { recursive: true })
process.exit(0)
