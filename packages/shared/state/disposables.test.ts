import { expect, test } from 'vitest'
import { createDisposables } from './disposables'

test('releases once, newest first, and past a release that fails', () => {
  const released: string[] = []
  const owned = createDisposables(() => released.push('first'))
  owned.add(() => {
    throw new Error('stuck')
  })
  owned.add(() => released.push('last'))

  expect(owned.dispose).toThrow('stuck')
  owned.dispose()
  owned.add(() => released.push('too late'))

  expect(released).toEqual(['last', 'first', 'too late'])
})
