import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createHistoryPlayer } from './history-player'

const started: FakeAudio[] = []

class FakeAudio extends EventTarget {
  src = ''
  play = async () => void started.push(this)
  pause() {}
}

beforeEach(() => {
  started.length = 0
  vi.stubGlobal('Audio', FakeAudio)
})
afterEach(() => void vi.unstubAllGlobals())

/** A player whose recordings arrive when the test says so. */
function openPlayer() {
  const arrivals: (() => void)[] = []
  const player = createHistoryPlayer(
    () => new Promise((resolve) => arrivals.push(() => resolve({ bytes: new Uint8Array(2), mimeType: 'audio/wav' }))),
  )
  function arrive(): void {
    for (const answer of arrivals) answer()
  }
  return { player, arrive }
}

test('plays only the latest of several quick presses', async () => {
  const { player, arrive } = openPlayer()
  const presses = ['a', 'b', 'a'].map(player.play)
  arrive()
  await Promise.all(presses)
  expect(started).toHaveLength(1)
})

test.each([
  { end: 'the page was left', finish: ({ dispose }: ReturnType<typeof createHistoryPlayer>) => dispose() },
  { end: 'the entry was deleted', finish: ({ stop }: ReturnType<typeof createHistoryPlayer>) => stop('a') },
])('a recording that arrives after $end stays silent', async ({ finish }) => {
  const { player, arrive } = openPlayer()
  const press = player.play('a')
  finish(player)
  arrive()
  await press
  expect(started).toEqual([])
})
