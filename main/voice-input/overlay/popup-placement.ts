import { clamp } from '#shared/geometry/clamp'
import type { Rectangle } from '#shared/geometry/clamp-bounds'

export interface Size {
  readonly width: number
  readonly height: number
}

export interface OverlayDisplay {
  readonly id: number
  readonly bounds?: Rectangle
  readonly workArea: Rectangle
}

/** The transparent margin of the popup window, in which the card's shadow and motion are drawn. */
export interface ShadowInset {
  readonly top: number
  readonly right: number
  readonly bottom: number
  readonly left: number
}

export interface SelectionAnchor {
  readonly quality: 'range' | 'gesture'
  readonly rect: Rectangle
}

export interface PopupPlacementInput {
  readonly displays: readonly OverlayDisplay[]
  readonly primaryDisplay: OverlayDisplay
  readonly sessionDisplayId?: number | null
  readonly cardSize?: Size
  readonly anchor: SelectionAnchor | null
  readonly sourceRect: Rectangle | null
  readonly zoomFactor?: number
}

type BesideReason = 'beside-right' | 'beside-left' | 'beside-below' | 'beside-above'
type BottomReason = 'anchor-unavailable' | 'anchor-missing-or-offscreen' | 'no-space-beside-selection'

export type PopupPlacementResult = {
  readonly displayId: number
  readonly windowBounds: Rectangle
  readonly cardBounds: Rectangle
} & (
  | { readonly mode: 'beside'; readonly reason: BesideReason }
  | { readonly mode: 'bottom'; readonly reason: BottomReason }
)

const DEFAULT_HUD_WINDOW_LAYOUT = { width: 680, height: 136, marginBottom: 16 }
export const DEFAULT_POPUP_CARD_SIZE: Size = { width: 320, height: 344 }
const POPUP_BESIDE_GAP = 14
const POPUP_BOTTOM_WORKAREA_MARGIN = DEFAULT_HUD_WINDOW_LAYOUT.marginBottom
const DEFAULT_POPUP_SHADOW_INSET: ShadowInset = { top: 24, right: 48, bottom: 16, left: 48 }
const MIN_SHADOW_INSET: ShadowInset = { top: 8, right: 12, bottom: 8, left: 12 }
const CARD_WIDTH = 320
const MIN_VERTICAL_INSET = MIN_SHADOW_INSET.top + MIN_SHADOW_INSET.bottom
const VERTICAL_GROWTH = DEFAULT_POPUP_SHADOW_INSET.top + DEFAULT_POPUP_SHADOW_INSET.bottom - MIN_VERTICAL_INSET
const TOP_SHARE = (DEFAULT_POPUP_SHADOW_INSET.top - MIN_SHADOW_INSET.top) / VERTICAL_GROWTH
const MIN_VISIBLE_ANCHOR = 2

const right = (rect: Rectangle) => rect.x + rect.width
const bottom = (rect: Rectangle) => rect.y + rect.height
/** Rounds half up, below zero too. */
const round = Math.round

export function rectIntersection(a: Rectangle, b: Rectangle): Rectangle | null {
  const x = Math.max(a.x, b.x)
  const y = Math.max(a.y, b.y)
  const width = Math.min(right(a), right(b)) - x
  const height = Math.min(bottom(a), bottom(b)) - y
  return width > 0 && height > 0 ? { x, y, width, height } : null
}

export function isFinitePositiveRect(rect: Rectangle | null | undefined): rect is Rectangle {
  if (rect === null || rect === undefined) return false
  return [rect.x, rect.y, rect.width, rect.height].every(Number.isFinite) && rect.width > 0 && rect.height > 0
}

export function resolveDisplayById(
  displays: readonly OverlayDisplay[],
  id: number | null | undefined,
): OverlayDisplay | null {
  return displays.find((display) => display.id === id) ?? null
}

export function resolveDisplayForRect(displays: readonly OverlayDisplay[], rect: Rectangle): OverlayDisplay | null {
  let best: OverlayDisplay | null = null
  let bestArea = 0
  for (const display of displays) {
    const shared = rectIntersection(display.bounds ?? display.workArea, rect)
    const area = shared === null ? 0 : shared.width * shared.height
    if (area > bestArea) {
      best = display
      bestArea = area
    }
  }
  return best
}

export function fitBounds(rect: Rectangle, area: Rectangle): Rectangle {
  const width = Math.min(rect.width, area.width)
  const height = Math.min(rect.height, area.height)
  return {
    x: clamp(rect.x, area.x, right(area) - width),
    y: clamp(rect.y, area.y, bottom(area) - height),
    width,
    height,
  }
}

export function sanitizeCardSize(size: Size | undefined): Size {
  const isUsable = size !== undefined && [size.width, size.height].every((side) => Number.isFinite(side) && side > 0)
  return isUsable ? { width: Math.ceil(size.width), height: Math.ceil(size.height) } : DEFAULT_POPUP_CARD_SIZE
}

/** Whether a card that the user works with may stay where it is. */
export function canKeepInteractiveBounds(rect: Rectangle | undefined, area: Rectangle): boolean {
  if (rect === undefined) return false
  return rect.x >= area.x && rect.y >= area.y && right(rect) <= right(area) && bottom(rect) <= bottom(area)
}

/** The HUD window ends on the work area's edge; its page keeps the margin below the capsule free. */
export function getHudWindowBounds(workArea: Rectangle, layout = DEFAULT_HUD_WINDOW_LAYOUT): Rectangle {
  const { width, height, marginBottom } = layout
  const x = round(workArea.x + (workArea.width - width) / 2)
  const y = round(bottom(workArea) - height - marginBottom)
  return fitBounds({ x, y, width, height: height + marginBottom }, workArea)
}

/** In CSS pixels; narrow areas and tall cards make the margin smaller. */
export function getPopupShadowInset(viewport: Size, cardHeight: number): ShadowInset {
  const side = clamp((viewport.width - CARD_WIDTH) / 2, MIN_SHADOW_INSET.left, DEFAULT_POPUP_SHADOW_INSET.left)
  const growth = clamp(viewport.height - cardHeight - MIN_VERTICAL_INSET, 0, VERTICAL_GROWTH)
  return {
    top: MIN_SHADOW_INSET.top + growth * TOP_SHARE,
    right: side,
    bottom: MIN_SHADOW_INSET.bottom + growth * (1 - TOP_SHARE),
    left: side,
  }
}

function insetOnDisplay({ workArea }: OverlayDisplay, card: Size, zoom: number): ShadowInset {
  const viewport = { width: workArea.width / zoom, height: workArea.height / zoom }
  const inset = getPopupShadowInset(viewport, card.height / zoom)
  // A floating-point error must not round up to a whole point.
  const toPoints = (side: number) => Math.ceil(side * zoom - 1e-6)
  return {
    top: toPoints(inset.top),
    right: toPoints(inset.right),
    bottom: toPoints(inset.bottom),
    left: toPoints(inset.left),
  }
}

export function solveBottomPlacement(
  display: OverlayDisplay,
  reason: BottomReason,
  card: Size,
  inset: ShadowInset,
): PopupPlacementResult {
  const { workArea } = display
  const width = card.width + inset.left + inset.right
  const height = card.height + inset.top + inset.bottom
  const x = round(workArea.x + (workArea.width - width) / 2)
  const y = round(bottom(workArea) - POPUP_BOTTOM_WORKAREA_MARGIN + inset.bottom - height)
  const windowBounds = fitBounds({ x, y, width, height }, workArea)
  const cardWidth = Math.min(card.width, Math.max(0, windowBounds.width - inset.left - inset.right))
  const cardHeight = Math.min(card.height, Math.max(0, windowBounds.height - inset.top - inset.bottom))
  return {
    mode: 'bottom',
    reason,
    displayId: display.id,
    windowBounds,
    cardBounds: {
      x: round(windowBounds.x + (windowBounds.width - cardWidth) / 2),
      y: bottom(windowBounds) - inset.bottom - cardHeight,
      width: cardWidth,
      height: cardHeight,
    },
  }
}

function solveBesidePlacement(
  display: OverlayDisplay,
  anchor: Rectangle,
  visible: Rectangle,
  card: Size,
  inset: ShadowInset,
): PopupPlacementResult | null {
  const { workArea } = display
  const lowX = workArea.x + inset.left
  const highX = right(workArea) - inset.right - card.width
  const lowY = workArea.y + inset.top
  const highY = bottom(workArea) - inset.bottom - card.height
  const sideY = clamp(round(anchor.y), lowY, highY)
  const middleX = clamp(round(visible.x + (visible.width - card.width) / 2), lowX, highX)

  // The coordinate that keeps the card off the anchor is never moved, so the two cannot overlap.
  const candidates: readonly [BesideReason, number, number][] = [
    ['beside-right', round(right(anchor) + POPUP_BESIDE_GAP), sideY],
    ['beside-left', round(anchor.x - POPUP_BESIDE_GAP - card.width), sideY],
    ['beside-below', middleX, round(bottom(anchor) + POPUP_BESIDE_GAP)],
    ['beside-above', middleX, round(anchor.y - POPUP_BESIDE_GAP - card.height)],
  ]
  const found = candidates.find(([, x, y]) => x >= lowX && x <= highX && y >= lowY && y <= highY)
  if (found === undefined) return null
  const [reason, x, y] = found
  return {
    mode: 'beside',
    reason,
    displayId: display.id,
    cardBounds: { x, y, ...card },
    windowBounds: {
      x: x - inset.left,
      y: y - inset.top,
      width: card.width + inset.left + inset.right,
      height: card.height + inset.top + inset.bottom,
    },
  }
}

/** Puts the result card beside the text it answers, or at the bottom of the screen where that is not possible. */
export function computeResultPopupPlacement(input: PopupPlacementInput): PopupPlacementResult {
  const { primaryDisplay, sourceRect, zoomFactor = 1 } = input
  const card = sanitizeCardSize(input.cardSize)
  const displays = input.displays.length > 0 ? input.displays : [primaryDisplay]

  const placeAtBottom = (reason: BottomReason) => {
    const display =
      (sourceRect && resolveDisplayForRect(displays, sourceRect)) ??
      resolveDisplayById(displays, input.sessionDisplayId) ??
      primaryDisplay
    return solveBottomPlacement(display, reason, card, insetOnDisplay(display, card, zoomFactor))
  }

  if (input.anchor === null) return placeAtBottom('anchor-unavailable')
  const anchor = input.anchor.rect
  const display = isFinitePositiveRect(anchor) ? resolveDisplayForRect(displays, anchor) : null
  if (display === null) return placeAtBottom('anchor-missing-or-offscreen')
  const visible = rectIntersection(anchor, display.workArea)
  if (visible === null || visible.width < MIN_VISIBLE_ANCHOR || visible.height < MIN_VISIBLE_ANCHOR) {
    return placeAtBottom('anchor-missing-or-offscreen')
  }
  const inset = insetOnDisplay(display, card, zoomFactor)
  const beside = solveBesidePlacement(display, anchor, visible, card, inset)
  return beside ?? placeAtBottom('no-space-beside-selection')
}
