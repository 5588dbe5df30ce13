import type { MouseInputEvent } from 'electron'
import { expect, test } from 'vitest'
import { installContentWindowInput } from './content-window-input'
import { createFakeWindow } from './fake-window.fixture'

const ZOOM = 2
const point = { x: 50, y: 50 }
const card = {
  target: { kind: 'note', id: 'n' } as const,
  sourceRoute: '/boards',
  destinationRoute: '/boards/n',
  bounds: { x: 0, y: 0, width: 100, height: 100 },
  point,
}

/** `seen` lists what reaches the page: mouse events, and the request to open a window. */
function setUp() {
  const seen: string[] = []
  const state = { route: '/boards' }
  const { window } = createFakeWindow(1, () => seen.push('open'))

  function deliver(mouse: MouseInputEvent): void {
    let isPrevented = false
    window.webContents.emit('before-mouse-event', { preventDefault: () => (isPrevented = true) }, mouse)
    if (!isPrevented) seen.push(`${mouse.type.slice(5).toLowerCase()}${mouse.clickCount || ''}`)
  }

  function mouse(type: MouseInputEvent['type'], clickCount = 0, changes: Partial<MouseInputEvent> = {}): void {
    const [x, y] = [point.x * ZOOM, point.y * ZOOM]
    deliver({ type, button: 'left', clickCount, x, y, globalX: x + 10, globalY: y + 20, ...changes })
  }

  function click(count: number, changes?: Partial<MouseInputEvent>): void {
    mouse('mouseDown', count, changes)
    mouse('mouseUp', count, changes)
  }

  Object.assign(window, { getContentBounds: () => ({ x: 10, y: 20 }) })
  Object.assign(window.webContents, {
    getURL: () => `app://app${state.route}`,
    getZoomFactor: () => ZOOM,
    sendInputEvent: deliver,
  })
  const input = installContentWindowInput(window)
  input.regions([{ x: 0, y: 0, width: 60, height: 60 }])
  return { ...input, window, state, seen, mouse, click }
}

type Scene = ReturnType<typeof setUp>
const arm = ({ resolve }: Scene) => resolve(point, card)
const secondClick = ({ click }: Scene) => click(2)
const pressKey = ({ window }: Scene) => window.webContents.emit('before-input-event')
const goTo = (route: string) => (scene: Scene) => Object.assign(scene.state, { route })
const move = ({ mouse }: Scene) => mouse('mouseMove')
const blur = ({ window }: Scene) => window.emit('blur')

test.each<[string, ((scene: Scene) => unknown)[], string]>([
  ['the page confirms a card', [arm, secondClick], 'open'],
  ['the page confirms it late', [secondClick, move, move, arm], 'open move'],
  ['the first click opened the card', [arm, goTo('/boards/n'), secondClick], 'open'],
  ['the page finds no card', [secondClick, move, move, ({ resolve }) => resolve(point, null)], 'down2 up2 move'],
  ['an answer is about another click', [secondClick, ({ resolve }) => resolve({ x: 9, y: 9 }, null), arm], 'open'],
  ['the page withdraws its answer', [arm, ({ resolve }) => resolve(point, null), secondClick], 'down2 up2'],
  ['the page never answers', [secondClick, ({ click }) => click(3)], 'down2 up2 down3 up3'],
  ['the route has changed', [arm, goTo('/calendar'), secondClick], 'down2 up2'],
  ['the second click misses the card', [arm, ({ click }) => click(2, { x: 400 })], 'down2 up2'],
  ['a key is pressed', [secondClick, pressKey, arm], 'down2 up2'],
  [
    'the window loses the focus mid-click',
    [arm, ({ mouse }) => mouse('mouseDown', 2), blur, ({ mouse }) => mouse('mouseUp', 2)],
    '',
  ],
])('after a first click, when %s', (_, steps, expected) => {
  const scene = setUp()
  scene.click(1)
  for (const step of steps) step(scene)
  expect(scene.seen.join(' ')).toBe(`down1 up1 ${expected}`.trim())
})

test.each([
  ['outside the lists', { x: 140, globalX: 150 }],
  ['in a guest view', { globalX: 500 }],
])('a double click %s is left alone', (_, changes) => {
  const { click, seen } = setUp()
  click(1, changes)
  click(2, changes)
  expect(seen).toEqual(['down1', 'up1', 'down2', 'up2'])
})
