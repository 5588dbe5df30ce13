import { expect, test } from 'vitest'
import { createExternalStore } from './external-store'

test('a store notifies only of changes, and only current subscribers', () => {
  const store = createExternalStore(Number.NaN)
  const heard: string[] = []
  const endFirst = store.subscribe(() => {
    heard.push(`first ${store.get()}`)
    endFirst()
  })
  store.subscribe(() => heard.push(`second ${store.get()}`))

  store.set(Number.NaN)
  store.set(1)
  store.set(1)
  store.set(2)
  expect(heard).toEqual(['first 1', 'second 1', 'second 2'])
})
