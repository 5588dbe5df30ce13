/*
 * Runs `runNativeRead` against real shell scripts in a temporary folder, to check which output
 * counts as a reading and which failure is given otherwise.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { afterAll, expect, test } from 'vitest'
import { runNativeRead } from './native-reading'

const folder = mkdtempSync(path.join(tmpdir(), 'permission-helper-'))
afterAll(() => rmSync(folder, { recursive: true }))

test.each([
  [
    '\r\n{"accessibility":"denied","bluetooth":"granted","more":1}\r\nnoise',
    { cells: { accessibility: 'denied', bluetooth: 'granted' } },
  ],
  ['{"accessibility":"denied"}', { failure: 'helper-protocol' }],
  ['null', { failure: 'helper-protocol' }],
  ['not JSON', { failure: 'helper-protocol' }],
  ['', { failure: 'helper-protocol' }],
])('a helper that prints %j', async (output, reading) => {
  const helper = path.join(folder, 'helper')
  // Exit code 1 makes `execFile` report an error with a numeric code, so the first line that is
  // not blank is still parsed. In the first case that skips the leading line break and drops the
  // extra `more`.
  writeFileSync(helper, `#!/bin/sh\ncat <<'END'\n${output}\nEND\nexit 1\n`, { mode: 0o755 })
  expect(await runNativeRead(helper)).toEqual(reading)
})

test('a helper that is not there', async () => {
  // This path fails to start with ENOENT, while null returns before a process is started.
  expect(await runNativeRead(path.join(folder, 'missing'))).toEqual({ failure: 'helper-missing' })
  expect(await runNativeRead(null)).toEqual({ failure: 'helper-missing' })
})
