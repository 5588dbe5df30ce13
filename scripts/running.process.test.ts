import { type ChildProcessByStdio, spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { createInterface } from 'node:readline'
import type { Readable } from 'node:stream'
import { expect, test } from 'vitest'

/** Says whether it has built, and then runs from that build. */
const START = `
import { setTimeout as sleep } from 'node:timers/promises'
import { changeUnusedBuild } from './scripts/running.mjs'
console.log(await changeUnusedBuild(() => sleep(300)) ? 'built' : 'joined')
setInterval(() => {}, 1000)`

test('starts build in turn, and not while one of them runs', async ({ onTestFinished }) => {
  const folder = await mkdtemp(path.join(tmpdir(), 'tessaloom-build-'))
  onTestFinished(() => rm(folder, { recursive: true }))

  async function start() {
    const child: ChildProcessByStdio<null, Readable, null> = spawn(
      process.execPath,
      ['--input-type=module', '--eval', START],
      { env: { ...process.env, TESSALOOM_BUILD: folder }, stdio: ['ignore', 'pipe', 'ignore'] },
    )
    onTestFinished(() => void child.kill('SIGKILL'))
    const [said] = await once(createInterface({ input: child.stdout }), 'line')
    async function end(): Promise<void> {
      child.kill('SIGKILL')
      await once(child, 'exit')
    }
    return { said, end }
  }

  const atOnce = await Promise.all([start(), start(), start()])
  expect(atOnce.map(({ said }) => said).sort()).toEqual(['built', 'joined', 'joined'])
  const [last, ...others] = atOnce
  for (const { end } of others) await end()
  const next = await start()
  expect(next.said).toBe('joined')
  for (const { end } of [last, next]) await end()
  expect((await start()).said).toBe('built')
})
