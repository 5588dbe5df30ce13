import { type ChildProcess, spawn } from 'node:child_process'
import { once } from 'node:events'
import type { Readable } from 'node:stream'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { ask, openDisplay } from './display'

const programs: ChildProcess[] = []
let display: string

beforeAll(async () => {
  const server = spawn('Xvfb', ['-displayfd', '3', '-nolisten', 'tcp'], {
    stdio: ['ignore', 'ignore', 'ignore', 'pipe'],
  })
  programs.push(server)
  display = `:${String(await once(server.stdio[3] as Readable, 'data')).trim()}`
})
afterAll(() => {
  for (const program of programs.reverse()) program.kill()
})

test('a program that uses a connection of its own for the clipboard is still one program', async () => {
  const [one, other] = await Promise.all([openDisplay(display), openDisplay(display)])
  const clipboard = await one.atom('CLIPBOARD')
  const stranger = spawn('xclip', ['-quiet', '-selection', 'clipboard'], { env: { ...process.env, DISPLAY: display } })
  programs.push(stranger)
  stranger.stdin.end('text')
  const readOwner = () => ask<number>((done) => one.client.GetSelectionOwner(clipboard, done))
  await vi.waitUntil(async () => (await readOwner()) !== 0)

  const owns = await one.readProgram(one.window)
  expect([one.window, other.window, await readOwner(), 0].map(owns)).toEqual([true, true, false, false])
  one.close()
  other.close()
})
