/*
 * Checks the tail reader against real files in a temporary folder that is made anew for each test.
 * One test covers which files are read, how they are joined and how lines are normalized and
 * redacted; the other covers the cut at the byte budget.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { DIAGNOSTIC_LOG_TRUNCATION_HEADER } from '#shared/diagnostic-feedback/log-tail'
import { readDesktopMainLogTail } from './log-tail-reader'

const MAX_BYTES = 1000
/**
 * Half past midnight on 1 March, so yesterday lies in another month: day 0 of March becomes 28
 * February.
 */
const now = new Date(2026, 2, 1, 0, 30)

let directory = ''
beforeEach(() => {
  directory = mkdtempSync(path.join(os.tmpdir(), 'log-tail-'))
})
afterEach(() => rmSync(directory, { recursive: true }))

const write = (day: string, text: string) => writeFileSync(path.join(directory, `com.app-${day}.log`), text)
const read = () =>
  readDesktopMainLogTail({ directory, packageName: 'com.app', now, maxBytes: MAX_BYTES, hints: { username: 'ida.b' } })

test('joins the files of two days, oldest first', async () => {
  expect(await read()).toBeNull()
  write('20260301', 'Now\n')
  write('20260301.old', 'This morning, ida.b\r\n')
  write('20260228', 'Yesterday\n')
  write('20260228.old', 'Yesterday morning\n')
  write('20260227', 'Too old\n')
  expect(await read()).toBe('Yesterday morning\nYesterday\nThis morning, [REDACTED_USER]\nNow')
})

test.each([
  // What is read of the file begins in the middle of a line.
  { name: 'lines', text: 'A whole line\n'.repeat(20_000), kept: /^(A whole line\n)+A whole line$/ },
  { name: 'one line of two-byte characters', text: `${'é'.repeat(500_000)}\n`, kept: /^é+$/ },
])('keeps the newest whole $name that fit', async ({ text, kept }) => {
  write('20260301', text)
  // Today's file alone exceeds the budget, so reading stops before this one and its line must not
  // show up.
  write('20260228', 'Yesterday\n')
  const tail = (await read()) ?? ''
  const [header, ...lines] = tail.split('\n')
  expect([header, lines.join('\n')]).toEqual([DIAGNOSTIC_LOG_TRUNCATION_HEADER, expect.stringMatching(kept)])
  const size = Buffer.byteLength(tail)
  // A line takes 13 bytes with its break, so a gap of 20 or more would mean that a line which fits
  // was dropped.
  expect([size > MAX_BYTES - 20, size <= MAX_BYTES]).toEqual([true, true])
})
