import { QueryClient } from '@tanstack/react-query'
import { expect, onTestFinished, test, vi } from 'vitest'
import { pendingChangesOf } from '#renderer/foundation/changes/pending-changes'
import { createTodo, listGroupedTodos, updateTodo } from '#shared/backend-api/todos'
import { localInstant } from '#shared/calendar-domain/day'
import { groupedTodosQuery } from '../data/calendar-queries'
import { MONDAY } from '../events.fixture'
import {
  applyTodoUpdate,
  findTodo,
  listTodos,
  mapGroupedTodos,
  type TodoPatch,
  toTodoUpdateRequest,
} from './grouped-todos'
import { createTodoMutations } from './todo-mutations'
import { todoRepo } from './todo-repo'
import { orderTodos } from './use-stable-todo-order'

const grouped = mapGroupedTodos(
  listGroupedTodos.reply.parse({
    inbox: [{ todoId: 'a', type: 0, date: localInstant(MONDAY, 870), time: '14:30' }, { todoId: 'b', date: null }, {}],
    openGroups: [{ groupId: 'g', title: '', noteId: null, todos: [{ todoId: 'c' }] }, { title: 'No id' }],
    completedGroups: [{ groupId: 'g', title: 'Errands', noteId: 'n', todos: [{ todoId: 'd' }] }],
  }),
)

test('the open and the completed record of a group are joined, and broken records are dropped', () => {
  expect(grouped).toMatchObject({
    inbox: [
      { priority: 'priority', day: MONDAY, timeMin: 870 },
      { priority: 'normal', day: null, timeMin: null },
    ],
    groups: [{ title: 'Errands', noteId: 'n', todos: [{ isCompleted: false }, { isCompleted: true }] }],
  })
})

test('a todo keeps its day when the device is in another time zone', () => {
  onTestFinished(() => void vi.unstubAllEnvs())
  const zones = ['Pacific/Auckland', 'Asia/Tokyo', 'Europe/Berlin', 'America/Los_Angeles', 'Pacific/Honolulu']
  const dated = zones.flatMap((zone) => {
    vi.stubEnv('TZ', zone)
    return [{ date: localInstant(MONDAY) }, { date: localInstant(MONDAY, 1425), time: '23:45' }]
  })
  const inbox = dated.map((todo, index) => ({ todoId: String(index), ...todo }))
  for (const zone of zones) {
    vi.stubEnv('TZ', zone)
    const days = mapGroupedTodos(listGroupedTodos.reply.parse({ inbox })).inbox.map(({ day }) => day)
    expect(days, zone).toEqual(inbox.map(() => MONDAY))
  }
})

test.each<[TodoPatch, object]>([
  [{ schedule: { day: MONDAY, timeMin: 0 } }, { date: localInstant(MONDAY), time: '00:00' }],
  [{ schedule: { day: MONDAY, timeMin: null } }, { date: localInstant(MONDAY) }],
  [{ schedule: null }, { clearDate: true }],
  [{ priority: 'priority' }, { type: 0 }],
  [{ isCompleted: false }, { isCompleted: false }],
])('the change %j is a valid request', (patch, body) => {
  expect(updateTodo.body.parse(toTodoUpdateRequest({ kind: 'patch', todoId: 'a', patch }))).toEqual({
    todoId: 'a',
    ...body,
  })
})

test('a request that would change nothing is refused before it is sent', async () => {
  await expect(todoRepo.updateTodo('t', { todoId: 'a', time: '09:00', date: 0, type: null })).rejects.toThrow(
    'at least one editable',
  )
  expect(createTodo.body.safeParse({ content: '  ' }).success).toBe(false)
})

test('of two quick changes the refused one is taken back and told, and the other stays', async () => {
  const client = new QueryClient()
  const { queryKey } = groupedTodosQuery('t')
  client.setQueryData(queryKey, grouped)
  const told: string[] = []
  const answers = [Promise.reject(new Error('refused')), Promise.resolve()]
  const repo = { ...todoRepo, updateTodo: async () => answers.shift() }
  const mutations = createTodoMutations({ client, token: 't', repo, onFailure: (text) => told.push(text) })
  const first = () => findTodo(pendingChangesOf(client).read(queryKey), 'a')?.todo
  const patch = (change: TodoPatch) => mutations.updateTodo({ kind: 'patch', todoId: 'a', patch: change })
  const changes = [patch({ priority: 'normal' }), patch({ isCompleted: true })]
  expect(first()).toMatchObject({ priority: 'normal', isCompleted: true })
  expect(await Promise.all(changes)).toEqual([false, true])
  expect(first()).toMatchObject({ priority: 'priority', isCompleted: true })
  expect(told).toEqual(['The todo was not changed. Try again.'])
})

test('a ticked todo keeps its place while the order is held, even when completed ones are hidden', () => {
  const ticked = applyTodoUpdate(grouped, { kind: 'patch', todoId: 'a', patch: { isCompleted: true } })
  const snapshot = new Map(['g', 'a', 'b', 'c'].map((id, index) => [id, index]))
  const ids = (showCompleted: boolean, held: typeof snapshot | null) =>
    listTodos(orderTodos(ticked, showCompleted, held))
      .map(({ todo }) => todo.todoId)
      .join('')
  expect([ids(false, snapshot), ids(false, null), ids(true, null)]).toEqual(['abc', 'bc', 'bacd'])
})
