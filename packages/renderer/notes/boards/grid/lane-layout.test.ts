import { expect, test } from 'vitest'
import { createLaneLayout } from './lane-layout'

const keys = Array.from({ length: 200 }, (_, index) => `k${index}`)
const geometry = (lanes: number) => ({ lanes, laneWidth: 100, gap: 10, paddingStart: 4, paddingEnd: 10 })

function openAt(offset: number, lanes: number) {
  const layout = createLaneLayout()
  layout.setGeometry(geometry(lanes))
  layout.setItems(keys, (index) => 100 + (index % 3) * 30)
  layout.setViewport(offset, 500)
  const onScreen = () =>
    layout.cellsWithin(0).map(({ key, lane, start }) => ({ key, lane, y: start - layout.getOffset() }))
  return { layout, onScreen }
}

test('puts each item under the shortest lane', () => {
  expect(openAt(0, 2).onScreen().slice(0, 4)).toEqual([
    { key: 'k0', lane: 0, y: 4 },
    { key: 'k1', lane: 1, y: 4 },
    { key: 'k2', lane: 0, y: 114 },
    { key: 'k3', lane: 1, y: 144 },
  ])
})

test('rows on screen stay put when rows above them are measured, added or removed', () => {
  const { layout, onScreen } = openAt(5000, 1)
  const before = onScreen()
  layout.measure(new Map([[30, 17]]))
  layout.setItems(['new', ...keys.slice(3)], () => 55)
  expect(onScreen()).toEqual(before)
})

test('the view does not follow a note that moves to the top, and a list at its top stays there', () => {
  const { layout, onScreen } = openAt(5000, 1)
  const [moved, ...others] = onScreen()
  layout.setItems([moved?.key ?? '', ...keys.filter((key) => key !== moved?.key)], () => 0)
  expect(onScreen().slice(-others.length)).toEqual(others)

  const atTop = openAt(0, 1)
  atTop.layout.setItems(['new', ...keys], () => 55)
  expect(atTop.onScreen()[0]).toMatchObject({ key: 'new', y: 4 })
})

test('cards that were seen keep their lanes when a card above turns out shorter', () => {
  const { layout } = openAt(3000, 3)
  const seen = layout.cellsWithin(0)
  const lanes = seen.map(({ lane }) => lane)
  layout.measure(new Map(seen.map(({ index, size }) => [index, size])))
  layout.measure(new Map([[(seen[0]?.index ?? 0) - 3, 20]]))
  expect(seen.map(({ lane }) => lane)).toEqual(lanes)
})

test('changing the lanes back and forth ends at the same place', () => {
  const { layout, onScreen } = openAt(3000, 3)
  const before = onScreen()
  const first = before.find(({ y }) => y >= 0)
  for (const lanes of [2, 5, 4, 3]) {
    layout.setGeometry(geometry(lanes))
    expect(onScreen().find(({ key }) => key === first?.key)?.y).toBe(first?.y)
  }
  expect(onScreen()).toEqual(before)
})
