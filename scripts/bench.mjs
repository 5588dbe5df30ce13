// Measures what has a stated aim and prints it beside the aim. Arguments choose groups: npm run bench -- start log
import { mkdir, rm } from 'node:fs/promises'
import path from 'node:path'
import { fileURLToPath, pathToFileURL } from 'node:url'
import { rolldown } from 'rolldown'
import { build } from './build.mjs'

const root = path.dirname(path.dirname(fileURLToPath(import.meta.url)))
const folder = path.join(root, 'out/bench')

/** Group, the module that measures, and how its answer reads: what, value, aim. */
const GROUPS = {
  start: [
    'e2e/bench/application-bench.ts',
    (bench) => bench.measureApplication(root),
    (result) => [
      [
        'start to first frame, against a blank page',
        `${result.startRatio.toFixed(2)} x (${result.startMs.toFixed(0)} ms)`,
        'under 1.5 x',
      ],
      ['request from page to core and back, median', `${result.requestMedianMs.toFixed(2)} ms`, 'under 1 ms'],
      [
        'memory after start, against a blank page',
        `${result.memoryRatio.toFixed(2)} x (${result.memoryMb.toFixed(0)} MB)`,
        'under 1.4 x',
      ],
    ],
  ],
  host: [
    'host/bench.ts',
    (bench) => bench.measureHost(),
    (result) => [['frames of 6,400 bytes into a page worker', `${result.framesPerSecond}/s`, 'over 5,000/s']],
  ],
  session: [
    'packages/shared/voice-input-domain/bench.ts',
    (bench) => bench.measureVoiceSessionEvents(),
    (perSecond) => [['voice session events, with snapshot', `${Math.round(perSecond)}/s`, 'over 200,000/s']],
  ],
  speech: [
    'main/tools/speech.bench.ts',
    (bench) => bench.measureSpeech(root),
    (result) => [
      [
        'last sample to text, beyond a bare client',
        `${(result.textMs - result.bareTextMs).toFixed(1)} ms`,
        'at most 20 ms',
      ],
      ['processor share of a running take', `${(result.processorShare * 100).toFixed(1)} %`, 'under 5 % of a core'],
      ['growth of a two-minute take after 10 s', `${result.takeGrowthMb.toFixed(1)} MB`, 'its audio alone: 3.4 MB'],
    ],
  ],
  voice: [
    'e2e/voice-input/bench.ts',
    (bench) => bench.measureVoiceInput(),
    (result) => [
      ['key down to the first recorded sample', `${result.firstSampleMs.toFixed(0)} ms`, 'under 50 ms'],
      ['key down to the visible capsule', `${result.visibleCapsuleMs.toFixed(0)} ms`, 'under 100 ms'],
      ['key up to text in the other program', `${result.textMs.toFixed(0)} ms`, 'under 150 ms'],
      ['processor share while idle', `${(result.idleShare * 100).toFixed(1)} %`, 'under 1 % of a core'],
      ['processor share while listening', `${(result.listeningShare * 100).toFixed(1)} %`, 'as little as may be'],
    ],
  ],
  text: [
    'e2e/keys/bench.ts',
    (bench) => bench.measureTextDelivery(),
    (result) => [
      [
        'text into another program, against a script',
        `${result.ratio.toFixed(2)} x (${result.medianMs.toFixed(1)} ms)`,
        'under 1.5 x',
      ],
    ],
  ],
  log: [
    'main/diagnostics/bench.ts',
    (bench) => bench.benchLogRedaction(),
    (result) => [['log lines redacted', `${Math.round(result.linesPerSecond)}/s`, 'over 50,000/s']],
  ],
}

async function load(name, file) {
  const bundle = await rolldown({
    input: path.join(root, file),
    cwd: root,
    platform: 'node',
    external: [/^electron$/, /^@napi-rs\//, /^rolldown/, /^playwright-core/, /^vite/],
    logLevel: 'silent',
  })
  const target = path.join(folder, name)
  await bundle.write({ dir: target, entryFileNames: 'bench.mjs', chunkFileNames: '[name].mjs', format: 'esm' })
  return import(pathToFileURL(path.join(target, 'bench.mjs')).href)
}

const chosen = process.argv.slice(2)
const names = Object.keys(GROUPS).filter((name) => chosen.length === 0 || chosen.includes(name))
await build()
await mkdir(folder, { recursive: true })
for (const name of names) {
  const [file, measure, describe] = GROUPS[name]
  const result = await measure(await load(name, file))
  for (const [what, value, aim] of describe(result)) console.log(`${what.padEnd(46)} ${value.padEnd(20)} aim: ${aim}`)
}
await rm(folder, { recursive: true })
process.exit(0)
