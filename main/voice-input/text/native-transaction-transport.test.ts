import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createTransportWithHelper } from './text-helper.fixture'

beforeEach(() => {
  vi.useFakeTimers()
})
afterEach(() => {
  vi.useRealTimers()
})

const configuration = {
  compatibleSelectionRead: true,
  enabled: true,
  dictationShortcut: ['fn'],
  assistantShortcut: null,
  activationKeys: ['fn'],
  modeToggleKey: null,
  assistantEnabled: true,
} as const
const observation = { watch: false, ownOverlayWindowIds: [] }

test('while selections are observed, a helper that ends comes back three times in a row', () => {
  const { transport, runs, run } = createTransportWithHelper()
  transport.configure(configuration)
  expect(run().sent).toMatchObject([{ type: 'configure', enabled: true }])
  for (const delayMs of [250, 1000, 3000]) {
    run().exit()
    vi.advanceTimersByTime(delayMs - 1)
    const before = runs.length
    vi.advanceTimersByTime(1)
    expect(runs).toHaveLength(before + 1)
  }
  run().exit()
  vi.advanceTimersByTime(60_000)
  expect(runs).toHaveLength(4)

  // The next setting restarts it, and ten stable seconds reset its restart budget.
  transport.configure(configuration)
  run().tell({ type: 'ready' })
  vi.advanceTimersByTime(10_000)
  run().exit()
  vi.advanceTimersByTime(250)
  expect(runs).toHaveLength(6)
})

test('an idle helper is stopped, unless a card still follows its selection', async () => {
  const { transport, runs, run, typesOf, idOf } = createTransportWithHelper()
  const ask = async () => {
    const answer = transport.observeSelection(observation)
    run().tell({
      type: 'observation',
      id: idOf('observe_selection'),
      reason: 'visible',
      anchor: null,
      sourceRect: null,
    })
    await answer
  }
  transport.retainPlacementWatch('card')
  await ask()
  run().tell({ type: 'idle' })
  expect(typesOf()).toEqual(['observe_selection'])

  transport.releasePlacementWatch('card')
  run().tell({ type: 'idle' })
  expect(typesOf()).toEqual(['observe_selection', 'shutdown'])
  run().exit()
  vi.advanceTimersByTime(60_000)
  expect(runs).toHaveLength(1)
  await ask()
  expect(runs).toHaveLength(2)
})

test('drops invalid geometry and does not wait for late geometry', async () => {
  const { transport, run, idOf, typesOf } = createTransportWithHelper()
  const strange = transport.observeSelection(observation)
  const rect = { x: 0, y: 0, width: -1, height: 5 }
  const fields = { reason: 'upside-down', anchor: { quality: 'range', rect }, sourceRect: rect }
  run().tell({ type: 'observation', id: idOf('observe_selection'), ...fields })
  expect(await strange).toMatchObject({ reason: 'unknown', anchor: null, sourceRect: null })

  const late = transport.observeSelection(observation)
  vi.advanceTimersByTime(260)
  expect(await late).toMatchObject({ reason: 'geometry-timeout' })
  expect(typesOf().at(-1)).toBe('cancel_observation')
})

test.each([
  ['a line that is no event', (process: { onLine(line: string): void }) => process.onLine('{"type":"hello"}')],
  ['a line without end', (process: { onOverflow(): void }) => process.onOverflow()],
])('%s ends the helper and its pending requests', async (_, act) => {
  const { transport, run, typesOf } = createTransportWithHelper()
  const asked = transport.observeSelection(observation)
  act(run().process)
  expect(await asked).toMatchObject({ reason: 'helper-protocol' })
  expect(typesOf().at(-1)).toBe('SIGTERM')
  vi.advanceTimersByTime(2500)
  expect(typesOf().at(-1)).toBe('SIGKILL')
})

test('reports a clipboard that was not restored, even while the helper is exiting', () => {
  const { run, transport, reports } = createTransportWithHelper()
  transport.configure(configuration)
  for (const id of ['a', 'b', 'c']) run().tell({ type: 'clipboard-written', id })
  run().process.onLine('nonsense')
  run().tell({ type: 'cleanup', id: 'a', outcome: 'restored' })
  run().tell({ type: 'cleanup', id: 'b', outcome: 'failed' })
  expect(reports).toHaveLength(1)
  run().exit()
  expect(reports).toEqual(['Clipboard cleanup failed', 'Clipboard cleanup failed'])
})

test('closing waits for the helper and refuses what comes meanwhile', async () => {
  const { transport, run, runs, typesOf } = createTransportWithHelper()
  await transport.close()
  transport.configure(configuration)
  const pending = transport.observeSelection(observation)
  const closed = transport.close()
  expect(transport.close()).toBe(closed)
  expect(typesOf().at(-1)).toBe('shutdown')
  expect(await transport.observeSelection(observation)).toMatchObject({ reason: 'helper-unavailable' })
  run().exit()
  expect(await pending).toMatchObject({ reason: 'helper-unavailable' })
  await closed
  expect(runs).toHaveLength(1)
  transport.configure(configuration)
  expect(runs).toHaveLength(2)
})
