import { QueryClient } from '@tanstack/react-query'
import { expect, test, vi } from 'vitest'
import { createDeferred } from '#shared/async/deferred'
import { persistAuthToken, signOutSession } from '../session/session'
import { pendingChangesOf } from './pending-changes'

const queryKey = ['lamps', 'all']
type Lamps = Readonly<Record<string, boolean>>

/** Lamps that are off, and the function that turns one on. */
function setUp() {
  const client = new QueryClient()
  const stored: Record<string, boolean> = { hall: false, stairs: false }
  client.setQueryDefaults(queryKey, { queryFn: async () => ({ ...stored }) })
  client.setQueryData<Lamps>(queryKey, { ...stored })
  const pending = pendingChangesOf(client)
  const sent: string[] = []
  function turnOn(lamp: string) {
    const answer = createDeferred<void>()
    const saved = pending.run<Lamps, void>({
      queryKey: ['lamps'],
      apply: (lamps) => ({ ...lamps, [lamp]: true }),
      send() {
        sent.push(lamp)
        return answer.promise
      },
    })
    return { answer, saved }
  }
  return { client, sent, turnOn, shown: () => pending.read<Lamps>(queryKey) }
}

test('a refusal takes back its own change only, and the next one is sent after it', async () => {
  const { client, sent, turnOn, shown } = setUp()
  const hall = turnOn('hall')
  const stairs = turnOn('stairs')
  expect(shown()).toEqual({ hall: true, stairs: true })
  await client.refetchQueries({ queryKey })
  expect(shown()).toEqual({ hall: true, stairs: true })
  expect(sent).toEqual(['hall'])
  hall.answer.reject(new Error('refused'))
  await expect(hall.saved).rejects.toThrow('refused')
  expect(shown()).toEqual({ hall: false, stairs: true })
  stairs.answer.resolve()
  await stairs.saved
  expect([shown(), client.getQueryData(queryKey)]).toEqual(Array(2).fill({ hall: false, stairs: true }))
})

test('the next user’s lists show nothing of a change, neither before nor after its answer', async () => {
  vi.stubGlobal('navigator', {})
  await persistAuthToken('token')
  const { client, turnOn, shown } = setUp()
  const hall = turnOn('hall')
  await signOutSession('manual_logout')
  expect(shown()).toEqual({ hall: false, stairs: false })
  hall.answer.resolve()
  await hall.saved
  expect(client.getQueryData(queryKey)).toEqual({ hall: false, stairs: false })
})
