/*
 * Follows four overlapping turns of one note through naming, release and cleanup.
 */
import { expect, test } from 'vitest'
import { type AutosaveTurn, acquireAutosaveTurn } from './autosave-turns'

test('runs the saves of one entity in order, after a creator has named its entity', async () => {
  const started: string[] = []
  // A timer fires after the pending promise callbacks, so `started` is up to date.
  const settle = () => new Promise((resolve) => setTimeout(resolve))
  function acquire(name: string, entityKey?: string): AutosaveTurn {
    const turn = acquireAutosaveTurn({ scope: 'token', key: 'note', entityKey })
    void Promise.resolve(turn.wait).then(() => started.push(name))
    return turn
  }
  const [create, edit, title, nextCreate] = [
    acquire('create'),
    acquire('edit', 'm'),
    acquire('title', 't'),
    acquire('next'),
  ]
  await settle()
  expect(started).toEqual(['create'])

  // Naming 'm' frees 'title', while 'edit' still waits for the creator's turn on 'm'.
  void create.bindEntity('m')
  await settle()
  expect(started).toEqual(['create', 'title'])

  create.release()
  await settle()
  // Sorted because the order between these two does not matter here.
  expect(started.slice(2).sort()).toEqual(['edit', 'next'])

  for (const turn of [edit, title, nextCreate]) turn.release()
  const later = acquire('later', 'm')
  later.release()
  expect(later.wait).toBeUndefined()
})
