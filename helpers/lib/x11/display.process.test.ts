import { type ChildProcess, spawn } from 'node:child_process'
import { once } from 'node:events'
import type { Readable } from 'node:stream'
import { setTimeout as wait } from 'node:timers/promises'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { ask, openDisplay } from './display'
import { readFrontWindow } from './front-window'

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

test('while the user changes to another window, that one is active', async () => {
  const screen = await openDisplay(display)
  const [property, type] = [await screen.atom('_NET_ACTIVE_WINDOW'), await screen.atom('WINDOW')]
  function name(window: number): void {
    const data = Buffer.alloc(4)
    data.writeUInt32LE(window)
    screen.client.ChangeProperty(0, screen.root, property, type, 32, data)
  }
  name(0)
  const front = readFrontWindow(screen)
  await wait(20)
  name(screen.window)
  expect(await front).toBe(screen.window)
  screen.close()
})
