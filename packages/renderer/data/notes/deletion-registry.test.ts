/*
 * Runs the registry with a watcher that records phases, to fix their order around writes in
 * flight, repeated calls and a refused request.
 */
import { expect, test, vi } from 'vitest'
import { createDeletionRegistry } from './deletion-registry'

test('deletes once, after the writes in flight have settled', async () => {
  const registry = createDeletionRegistry()
  const events: string[] = []
  registry.watch('memo', (phase) => events.push(phase))
  let failWrite = () => {}
  const write = registry.track('memo', new Promise((_, reject) => (failWrite = () => reject(new Error('offline')))))
  const remove = vi.fn(async () => events.push('request'))

  const deletion = registry.deleteAfterWrites('memo', remove)
  expect(registry.deleteAfterWrites('memo', remove)).toBe(deletion)
  // A timer fires after the pending microtasks, so a request that did not wait for the write would
  // have been sent by now.
  await new Promise((resolve) => setTimeout(resolve))
  expect(remove).not.toHaveBeenCalled()
  failWrite()
  await expect(write).rejects.toThrow('offline')
  await deletion
  // The watcher keeps the entity at `deleted`, so this call resolves without adding a second
  // `request` to the list.
  await registry.deleteAfterWrites('memo', remove)
  expect(events).toEqual(['deleting', 'request', 'deleted'])
})

test('a failed deletion can be tried again', async () => {
  const registry = createDeletionRegistry()
  const phases: string[] = []
  registry.watch('memo', (phase) => phases.push(phase))
  await expect(registry.deleteAfterWrites('memo', () => Promise.reject(new Error('refused')))).rejects.toThrow(
    'refused',
  )
  await registry.deleteAfterWrites('memo', async () => {})
  expect(phases).toEqual(['deleting', 'active', 'deleting', 'deleted'])
})
