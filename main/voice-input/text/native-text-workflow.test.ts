import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createNativeTextWorkflow } from './native-text-workflow'
import { createTransportWithHelper } from './text-helper.fixture'

beforeEach(() => {
  vi.useFakeTimers()
})
afterEach(() => {
  vi.useRealTimers()
})

function setUp() {
  const helper = createTransportWithHelper()
  const workflow = createNativeTextWorkflow(helper.transport, (message) => helper.reports.push(message))
  const abort = new AbortController()
  const marks: string[] = []
  const hooks = {
    onClipboardWritten: () => marks.push('written'),
    onPasteComplete: () => marks.push('pasted'),
  }
  const deliver = (text = 'hello') => workflow.deliverDictation(text, true, hooks, abort.signal)
  const answer = (type: string, fields = {}, request = 'deliver') =>
    helper.run().tell({ type, id: helper.idOf(request), ...fields })
  return { ...helper, workflow, abort, marks, deliver, answer }
}

test('a delivery waits for the clipboard to be saved, and its clean-up may come later', async () => {
  const { deliver, answer, typesOf, run, marks, reports } = setUp()
  const outcome = deliver()
  answer('snapshot-started')
  expect(typesOf()).toEqual(['deliver'])
  answer('snapshot-ready')
  answer('clipboard-written')
  answer('delivery', { outcome: 'confirmed' })
  answer('cleanup', { outcome: 'restored' })
  expect(await outcome).toEqual({ kind: 'confirmed' })
  expect(run().sent).toMatchObject([{ type: 'deliver', text: 'hello', focus: 'text' }, { type: 'commit' }])
  expect({ marks, reports }).toEqual({ marks: ['written', 'pasted'], reports: [] })
})

type Setup = ReturnType<typeof setUp>

test.each<[string, boolean, (setup: Setup) => void, object]>([
  ['the helper dies', false, ({ run }) => run().exit(), { kind: 'not-delivered', reason: 'helper-unavailable' }],
  ['the helper dies', true, ({ run }) => run().exit(), { kind: 'unknown', reason: 'helper-unavailable' }],
  ['no answer comes', false, () => vi.advanceTimersByTime(10_000), { kind: 'not-delivered', reason: 'helper-timeout' }],
  ['no answer comes', true, () => vi.advanceTimersByTime(10_000), { kind: 'unknown', reason: 'helper-timeout' }],
  [
    'an answer lacks its reason',
    true,
    ({ answer }) => answer('delivery', { outcome: 'not-delivered' }),
    { kind: 'unknown', reason: 'helper-protocol' },
  ],
  [
    'the clipboard is not saved in time',
    false,
    ({ answer }) => {
      answer('snapshot-started')
      vi.advanceTimersByTime(750)
    },
    { kind: 'not-delivered', reason: 'clipboard-unavailable' },
  ],
  [
    'it is called off',
    false,
    ({ abort, answer }) => {
      abort.abort()
      answer('snapshot-ready')
    },
    { kind: 'cancelled' },
  ],
])('when %s (committed: %s), the outcome says whether the text may have been inserted', async (...row) => {
  const [, isCommitted, act, expected] = row
  const setup = setUp()
  const outcome = setup.deliver()
  if (isCommitted) setup.answer('snapshot-ready')
  act(setup)
  expect(await outcome).toEqual(expected)
  if (!isCommitted) expect(setup.typesOf()).not.toContain('commit')
})

test('a delivery cancelled after its commit waits for the helper’s reply', async () => {
  const { deliver, answer, abort, typesOf } = setUp()
  const outcome = deliver()
  answer('snapshot-ready')
  abort.abort()
  expect(typesOf()).toEqual(['deliver', 'commit', 'cancel'])
  answer('delivery', { outcome: 'attempted' })
  expect(await outcome).toEqual({ kind: 'attempted' })
})

test('nothing to deliver starts no helper', async () => {
  const { deliver, runs, abort } = setUp()
  expect(await deliver('')).toEqual({ kind: 'cancelled' })
  abort.abort()
  expect(await deliver()).toEqual({ kind: 'cancelled' })
  expect(runs).toEqual([])
})

test('a selection is waited for while the helper writes earlier words', async () => {
  const { workflow, answer } = setUp()
  const selection = workflow.capture('auto', '17', new AbortController().signal)
  vi.advanceTimersByTime(3000)
  const result = { kind: 'none', diagnostic: 'no-selected-text' }
  answer('capture', { result }, 'capture')
  expect(await selection).toEqual(result)
})

test('a selection that comes too late is released', async () => {
  const { workflow, answer, run, abort } = setUp()
  const selection = workflow.capture('auto', '17', abort.signal)
  abort.abort()
  expect(await selection).toEqual({ kind: 'cancelled', reason: 'capture-cancelled' })
  const result = { kind: 'rewriteable', method: 'copy', text: 'late', target: 'token', observation: { id: 'seen' } }
  answer('capture', { result }, 'capture')
  expect(run().sent.slice(1)).toMatchObject([
    { type: 'cancel' },
    { type: 'cancel', id: 'token' },
    { type: 'release_observation', id: 'seen' },
  ])
})

test('an aborted capture is always cancelled', async () => {
  const { workflow, abort, run } = setUp()
  const selection = workflow.capture('auto', undefined, abort.signal)
  abort.abort()
  run().exit()
  expect(await selection).toEqual({ kind: 'cancelled', reason: 'capture-cancelled' })
})

test('a failed copy is reported and thrown', async () => {
  const { workflow, answer, reports } = setUp()
  const copy = workflow.copyText('hello')
  answer('copy', { outcome: 'failed' }, 'copy')
  await expect(copy).rejects.toThrow('Clipboard copy failed')
  expect(reports).toEqual(['Clipboard copy failed'])
})
