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
  isOverdue,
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
  const zones = ['Pacific/Tongatapu', 'Asia/Tokyo', 'Europe/Berlin', 'America/New_York', 'Pacific/Honolulu']
  const dated = zones.flatMap((zone) => {
    vi.stubEnv('TZ', zone)
    const at = (hour: number) => ({ date: localInstant(MONDAY, hour * 60), time: `${hour}:00` })
    return [{ date: localInstant(MONDAY) }, at(0), at(11), at(18), at(23)]
  })
  const inbox = dated.map((todo, index) => ({ todoId: String(index), ...todo }))
  for (const zone of zones) {
    vi.stubEnv('TZ', zone)
    const days = mapGroupedTodos(listGroupedTodos.reply.parse({ inbox })).inbox.map(({ day }) => day)
    expect(days, zone).toEqual(inbox.map(() => MONDAY))
  }
})

test.each([
  [540, '09:00:59', false],
  [540, '09:01:00', true],
  [null, '23:59:59', false],
  [null, '24:00:00', true],
])('a todo at minute %j of its day is overdue at %s: %j', (timeMin, time, isLate) => {
  const [todo] = grouped.inbox
  expect(todo && isOverdue({ ...todo, timeMin }, Date.parse(`${MONDAY}T${time}`))).toBe(isLate)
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

test('open todos come first by date, and a ticked one keeps its place while the order is held', () => {
  const [early, late] = ['2026-03-01', '2026-03-02'].map((day) => localInstant(day))
  const listed = mapGroupedTodos(
    listGroupedTodos.reply.parse({
      inbox: [
        { todoId: 'old', date: early, isCompleted: true },
        { todoId: 'undated' },
        { todoId: 'later', date: late },
        { todoId: 'new', date: late, isCompleted: true },
        { todoId: 'sooner', date: early },
      ],
      openGroups: [
        { groupId: 'g', todos: [{ todoId: 'g1', date: late }] },
        { groupId: 'h', todos: [{ todoId: 'h1' }, { todoId: 'h2', date: early }] },
      ],
      completedGroups: [{ groupId: 'g', todos: [{ todoId: 'g2' }] }],
    }),
  )
  const shown = (showCompleted: boolean, todos = listed, held: typeof listed | null = null) =>
    orderTodos(todos, showCompleted, held).map(
      ({ id, targets }) => `${id}: ${targets.map(({ todo }) => todo.todoId).join(' ')}`,
    )
  const open = ['open: sooner h2 later g1 undated', 'h: h1']
  expect(shown(true)).toEqual([...open, 'completed: new old g2'])
  expect(shown(false)).toEqual(open)

  const ticked = applyTodoUpdate(listed, { kind: 'patch', todoId: 'sooner', patch: { isCompleted: true } })
  expect(shown(false, ticked, listed)).toEqual(open)
  expect(shown(false, ticked)[0]).toBe('open: h2 later g1 undated')
})

test('a ticked todo keeps its place among others of the same time, though replies name it last', () => {
  const [first, second] = ['first', 'second'].map((todoId, createTime) => ({ todoId, createTime }))
  const read = (reply: unknown) =>
    listTodos(mapGroupedTodos(listGroupedTodos.reply.parse(reply))).map(({ todo }) => todo.todoId)
  expect(read({ inbox: [second, { ...first, isCompleted: true }] })).toEqual(['first', 'second'])
  const records = {
    openGroups: [{ groupId: 'g', todos: [second] }],
    completedGroups: [{ groupId: 'g', todos: [first] }],
  }
  expect(read(records)).toEqual(['first', 'second'])
  const ofTwoGroups = {
    openGroups: [{ groupId: 'b', todos: [second] }],
    completedGroups: [{ groupId: 'a', todos: [first] }],
  }
  expect(read(ofTwoGroups)).toEqual(['first', 'second'])
})
