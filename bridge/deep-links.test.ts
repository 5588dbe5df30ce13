import { expect, test } from 'vitest'
import { createDeepLinks } from './deep-links'

function setUp() {
  const receipts: string[] = []
  let push: (route: string, requestId?: string) => void = () => {}
  const onNavigate = createDeepLinks({
    onPush: (listener) => {
      push = listener
    },
    sendReceipt: (_, receipt) =>
      receipts.push([receipt.requestId, 'status' in receipt ? receipt.status : receipt.kind].join(' ')),
  })
  return { receipts, onNavigate, push: (route: string, requestId?: string) => push(route, requestId) }
}

const afterAnswers = () => new Promise((resolve) => setImmediate(resolve))

test('a route waits for the first listener; a newer one replaces it and cancels the old request', async () => {
  const { receipts, onNavigate, push } = setUp()
  push('/silent')
  push('/old', 'a')
  push('/new', 'b')
  const routes: string[] = []
  onNavigate((route) => {
    routes.push(route)
    return undefined
  })
  await afterAnswers()
  expect(routes).toEqual(['/new'])
  expect(receipts).toEqual(['a cancelled', 'b received', 'b navigated'])
})

test("returns the page's result or failure to the core", async () => {
  const { receipts, onNavigate, push } = setUp()
  onNavigate((route) => (route === '/guarded' ? 'cancelled' : Promise.reject(new Error('no such page'))))
  push('/guarded', 'a')
  await afterAnswers()
  push('/broken', 'b')
  push('/broken without request')
  await afterAnswers()
  expect(receipts).toEqual(['a received', 'a cancelled', 'b received', 'b failed'])
})

test('removing an older listener leaves the newer one in place', async () => {
  const { onNavigate, push } = setUp()
  const heard: string[] = []
  const record = (name: string) => () => {
    heard.push(name)
    return undefined
  }
  const removeFirst = onNavigate(record('first'))
  onNavigate(record('second'))
  removeFirst()
  push('/note')
  await afterAnswers()
  expect(heard).toEqual(['second'])
})
