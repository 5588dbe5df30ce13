import { chmodSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { rolldown } from 'rolldown'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { createProgramRecogniser } from './program-recogniser'

const SPEECH = '/usr/share/pocketsphinx/test/data/goforward.raw'
const folder = mkdtempSync(path.join(tmpdir(), 'tessaloom-test-'))
const helper = path.join(folder, 'macos-speech-transcriber')

beforeAll(async () => {
  const build = await rolldown({ input: 'helpers/macos-speech-transcriber/main.ts', platform: 'node' })
  await build.write({ file: helper, format: 'cjs', banner: '#!/usr/bin/env node' })
  await build.close()
  chmodSync(helper, 0o755)
})
afterAll(() => rmSync(folder, { recursive: true }))

test('speech is recognised while it arrives', async () => {
  const recognition = createProgramRecogniser(helper)()
  const pcm = readFileSync(SPEECH)
  for (let start = 0; start < pcm.length; start += 6400) recognition.write(pcm.subarray(start, start + 6400))
  expect(await recognition.finish()).toBe('go forward ten meters')
})

test.each([
  { program: 'ends before it is ready', script: 'exit 1', text: null },
  { program: 'fails on the take', script: `echo '{"type":"status","state":"ready"}'; exit 1`, text: 'failure' },
])('a recogniser that $program', async ({ script, text }) => {
  const program = path.join(folder, 'program')
  writeFileSync(program, `#!/bin/sh\n${script}\n`, { mode: 0o755 })
  const recognition = createProgramRecogniser(program)()
  recognition.write(new Uint8Array(1_000_000))
  expect(await recognition.finish().catch(() => 'failure')).toBe(text)
})
