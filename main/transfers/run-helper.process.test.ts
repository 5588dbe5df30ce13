/*
 * Runs real shell processes through runHelper and checks how each one ends: by itself, by a stop,
 * by an abort, or by never starting. The short limits, 10 characters and 50 ms, let the tests
 * reach the forced endings quickly.
 */
import { expect, test } from 'vitest'
import { type HelperJobOptions, runHelper } from './run-helper'

/** The shell takes its script as the request. */
const run = (script: string, options: Partial<HelperJobOptions> = {}, signal = new AbortController().signal) =>
  runHelper('/bin/sh', `${script}\n`, signal, { maxOutput: 10, killAfterMs: 50, ...options })

test('complete lines are parsed, and the unfinished one is the rest', async () => {
  const lines: string[] = []
  const outcome = await run('printf "a\\nb\\nc"; exit 3', { parseLine: (line) => void lines.push(line) })
  expect([lines, outcome]).toEqual([['a', 'b'], { kind: 'exited', code: 3, rest: 'c' }])
})

test('too much output, a stop and an abort end a helper that ignores the terminate signal', async () => {
  // The ignored signal stays ignored across exec, so only the kill signal ends the sleep. The echo
  // comes after the trap, so no stop can arrive before the trap is set. It also adds a newline:
  // ten digits make 11 characters, one over the limit.
  const stubborn = (output: string) => `trap "" TERM; echo ${output}; exec sleep 600`
  const controller = new AbortController()
  const outcomes = await Promise.all([
    run(stubborn('0123456789')),
    run(stubborn('bad'), { parseLine: () => 'stop' }),
    run(stubborn('ready'), { parseLine: () => void controller.abort() }, controller.signal),
  ])
  expect(outcomes.map(({ kind }) => kind)).toEqual(['killed', 'killed', 'cancelled'])
})

test('a missing program is an outcome', async () => {
  const outcome = await runHelper('/no/such/helper', '{}', new AbortController().signal, { maxOutput: 1 })
  expect(outcome).toMatchObject({ kind: 'spawn-failed', error: { code: 'ENOENT' } })
})
