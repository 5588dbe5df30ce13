import { expect, test } from 'vitest'
import type { Rectangle } from '#shared/geometry/clamp-bounds'
import {
  computeResultPopupPlacement,
  getHudWindowBounds,
  type OverlayDisplay,
  type PopupPlacementInput,
} from './popup-placement'

const rect = (x: number, y: number, width: number, height: number): Rectangle => ({ x, y, width, height })
const screen = (id: number, x: number): OverlayDisplay => ({
  id,
  bounds: rect(x, 0, 1440, 900),
  workArea: rect(x, 25, 1440, 875),
})
const main = screen(1, 0)
const left = screen(2, -1440)

function place(anchor: Rectangle | null, change: Partial<PopupPlacementInput> = {}) {
  const { mode, reason, displayId, cardBounds, windowBounds } = computeResultPopupPlacement({
    displays: [main, left],
    primaryDisplay: main,
    cardSize: { width: 320, height: 200 },
    anchor: anchor && { quality: 'range', rect: anchor },
    sourceRect: null,
    ...change,
  })
  return { mode, reason, displayId, card: Object.values(cardBounds), window: Object.values(windowBounds) }
}

test.each([
  ['right of it', rect(600, 300, 200, 20), 'beside-right', [814, 300, 320, 200], [766, 276, 416, 240]],
  ['left where the right is too narrow', rect(1000, 300, 200, 20), 'beside-left', [666, 300, 320, 200], undefined],
  ['below a wide selection', rect(100, 100, 1300, 20), 'beside-below', [590, 134, 320, 200], undefined],
  ['above one near the bottom', rect(100, 800, 1300, 20), 'beside-above', [590, 586, 320, 200], undefined],
  ['level with the edge, never over the text', rect(600, 30, 200, 20), 'beside-right', [814, 49, 320, 200], undefined],
])('places the card beside the selection: %s', (_, anchor, reason, card, window) => {
  const placement = place(anchor)
  expect(placement).toMatchObject({ mode: 'beside', reason, card, ...(window && { window }) })
})

test.each([
  ['without a selection', null, 'anchor-unavailable'],
  ['with a selection that is hardly on the screen', rect(600, 899, 200, 20), 'anchor-missing-or-offscreen'],
  ['with a broken rectangle', rect(600, Number.NaN, 200, 20), 'anchor-missing-or-offscreen'],
  ['with a selection that fills the screen', rect(0, 25, 1440, 875), 'no-space-beside-selection'],
])('places the card at the bottom: %s', (_, anchor, reason) => {
  expect(place(anchor)).toEqual({
    mode: 'bottom',
    reason,
    displayId: 1,
    card: [560, 684, 320, 200],
    window: [512, 660, 416, 240],
  })
})

test('at the bottom the display of the source window counts, beside it that of the selection', () => {
  const sourceRect = rect(-1000, 100, 500, 500)
  expect(place(null, { sourceRect }).displayId).toBe(2)
  expect(place(null, { sessionDisplayId: 2 }).displayId).toBe(2)
  expect(place(rect(600, 300, 200, 20), { sourceRect }).displayId).toBe(1)
})

test('a small display cuts the margin first and then the card', () => {
  const small: OverlayDisplay = { id: 3, workArea: rect(0, 0, 300, 220) }
  const placement = place(null, { displays: [small], primaryDisplay: small })
  expect(placement.window).toEqual([0, 0, 300, 220])
  expect(placement.card.slice(2)).toEqual([276, 199])
})

test('places the HUD at the bottom centre', () => {
  expect(getHudWindowBounds(main.workArea)).toEqual(rect(380, 748, 680, 152))
})
