import { WORKSPACE_PANEL_SIZES } from '../workspace-width'
import { clampWidth, LIST_MIN_WIDTH, MAIN_MIN_WIDTH, NAVIGATION, PREVIEW } from './column-sizes'

export type ColumnName = 'navigation' | 'list' | 'side' | 'preview'

export interface ColumnRequest {
  readonly open: boolean
  readonly width: number
  readonly resizing?: boolean
  readonly minWidth?: number
  readonly maxWidth?: number
}

export interface PreviewRequest {
  /** Absent until the user has chosen a width. */
  readonly width?: number
  readonly resizing?: boolean
  /** The side column gives or takes what the preview does, so that both together keep this width. */
  readonly pairWidth?: number
}

/** The columns that the current page wants. */
export type WorkspaceContent =
  | {
      readonly kind: 'home'
      readonly list: ColumnRequest | null
      readonly ai: ColumnRequest
      readonly preview?: PreviewRequest
      readonly hasSelection: boolean
    }
  | { readonly kind: 'page'; readonly side: ColumnRequest | null; readonly preview?: PreviewRequest }
  | { readonly kind: 'chat' }

export interface ColumnLayout {
  readonly navigationWidth: number
  /** 0 while the list is folded away. */
  readonly listWidth: number
  readonly sideWidth: number
  readonly sidePresentation: 'docked' | 'overlay'
  /** What the main content has beyond its minimum: a column can grow by this much without squeezing another. */
  readonly spareWidth: number
  readonly preview?: {
    readonly presentation: 'column' | 'drawer'
    readonly width: number
    readonly maxWidth: number
    readonly defaultWidth: number
  }
}

export interface ColumnLayoutInput {
  readonly viewportWidth: number
  readonly mobile: boolean
  readonly navigation: ColumnRequest & { readonly collapsed: 'hidden' | 'rail' }
  readonly content: WorkspaceContent
  readonly priority?: ColumnName
}

interface Claim {
  readonly min: number
  readonly wanted: number
  readonly resizing?: boolean
}

type Claims = Partial<Record<ColumnName, Claim>>

const GROWTH_ORDER: readonly ColumnName[] = ['navigation', 'list', 'side', 'preview']

/**
 * Divides the window among its columns. Columns get their minimum width in order of importance; one that does not fit
 * takes its other form (the side panel an overlay, the preview a drawer, navigation and list fold away). What is left
 * then widens them, and the main content takes the rest.
 */
export function layoutColumns(input: ColumnLayoutInput): ColumnLayout {
  const { viewportWidth, mobile, navigation, content, priority } = input
  const collapsedWidth = navigation.collapsed === 'rail' ? NAVIGATION.RAIL_WIDTH : 0
  const paperWidth = Math.min(PREVIEW.PAPER_WIDTH, viewportWidth * PREVIEW.PAPER_SHARE)
  const defaultPreviewWidth = Math.round(Math.max(PREVIEW.MIN_WIDTH, paperWidth, viewportWidth * PREVIEW.DEFAULT_SHARE))
  const wishes = collectClaims(input, collapsedWidth, defaultPreviewWidth)
  // Without a selected item the list is all there is to see.
  const isListEssential = content.kind === 'home' && !content.hasSelection
  const importance: ColumnName[] = isListEssential
    ? ['list', 'side', 'preview', 'navigation']
    : ['side', 'preview', 'navigation', 'list']

  const placed: Claims = {}
  let room = viewportWidth - collapsedWidth - MAIN_MIN_WIDTH
  for (const name of importance) {
    const claim = wishes[name]
    if (claim === undefined) continue
    const fits = !mobile && claim.min <= room
    if (!fits && !(name === 'list' && isListEssential)) continue
    placed[name] = claim
    room -= claim.min
  }

  const { widths, spareWidth } = growColumns(placed, Math.max(0, room), priority)
  const navigationWidth = collapsedWidth + widths.navigation
  const overlaidSide = placed.side === undefined ? wishes.side : undefined
  return {
    navigationWidth,
    listWidth: widths.list,
    sideWidth: overlaidSide ? Math.min(overlaidSide.wanted, viewportWidth - navigationWidth) : widths.side,
    sidePresentation: overlaidSide ? 'overlay' : 'docked',
    spareWidth,
    ...(wishes.preview && {
      preview: {
        presentation: placed.preview ? 'column' : 'drawer',
        width: widths.preview,
        maxWidth: wishes.preview.min + Math.max(0, room),
        defaultWidth: defaultPreviewWidth,
      },
    }),
  }
}

function sideRequestOf(content: WorkspaceContent): ColumnRequest | null {
  if (content.kind === 'chat') return null
  return content.kind === 'home' ? content.ai : content.side
}

function collectClaims({ navigation, content }: ColumnLayoutInput, collapsedWidth: number, defaultPreview: number) {
  const claims: Claims = {}
  if (navigation.open) {
    // The collapsed form always has its room, so the navigation only claims what it needs beyond that.
    const { min, wanted } = closableClaim(navigation.width, NAVIGATION.MIN_WIDTH, navigation.resizing)
    claims.navigation = { min: min - collapsedWidth, wanted: wanted - collapsedWidth, resizing: navigation.resizing }
  }
  if (content.kind === 'chat') return claims

  if (content.kind === 'home' && content.list?.open) {
    const { width, minWidth = LIST_MIN_WIDTH, maxWidth, resizing } = content.list
    claims.list = { min: minWidth, wanted: clampWidth(width, minWidth, maxWidth), resizing }
  }
  const { preview } = content
  if (preview) claims.preview = closableClaim(preview.width ?? defaultPreview, PREVIEW.MIN_WIDTH, preview.resizing)

  const side = sideRequestOf(content)
  if (side?.open) {
    const { minWidth = WORKSPACE_PANEL_SIZES.minWidth, maxWidth = WORKSPACE_PANEL_SIZES.maxWidth, resizing } = side
    const width = preview?.pairWidth && claims.preview ? preview.pairWidth - claims.preview.wanted : side.width
    claims.side = { min: minWidth, wanted: clampWidth(width, minWidth, maxWidth), resizing }
  }
  return claims
}

/** A column that is closed by dragging follows the pointer below its minimum width. */
function closableClaim(width: number, minWidth: number, resizing = false): Claim {
  if (resizing) return { min: Math.min(width, minWidth), wanted: width, resizing }
  return { min: minWidth, wanted: Math.max(width, minWidth) }
}

function growColumns(placed: Claims, room: number, priority: ColumnName | undefined) {
  const rank = (name: ColumnName) => (placed[name]?.resizing ? 0 : name === priority ? 1 : 2)
  const widths = { navigation: 0, list: 0, side: 0, preview: 0 }
  let spareWidth = room
  for (const name of GROWTH_ORDER.toSorted((a, b) => rank(a) - rank(b))) {
    const claim = placed[name]
    if (claim === undefined) continue
    const growth = Math.min(claim.wanted - claim.min, spareWidth)
    widths[name] = claim.min + growth
    spareWidth -= growth
  }
  return { widths, spareWidth }
}
