import fc from 'fast-check'
import { expect, test } from 'vitest'
import { computeHeaderReservedWidth } from '../header/header-reserved-width'
import { clampWidth, MAIN_MIN_WIDTH, MOBILE_BELOW_WIDTH } from './column-sizes'
import { computeWorkspaceLayout } from './compute-workspace-layout'
import type { WorkspaceContent } from './layout-columns'
import { type FrameState, freezeWidths, layoutWithOverrides } from './layout-with-overrides'

const frame = (viewportWidth: number, changes: Partial<FrameState> = {}): FrameState => ({
  isDesktop: true,
  nativeControls: true,
  viewportWidth,
  isNarrow: viewportWidth < MOBILE_BELOW_WIDTH,
  navigation: { enabled: true, collapsed: false, width: 256 },
  priority: 'navigation',
  preview: null,
  drag: null,
  pairedSideWidth: null,
  ...changes,
})

const home = ({ list = true, ai = false, hasSelection = true } = {}): WorkspaceContent => ({
  kind: 'home',
  list: { open: list, width: 300 },
  ai: { open: ai, width: 380, minWidth: 360, maxWidth: 400 },
  hasSelection,
})

const withAi = home({ ai: true })
const preview = { storedWidth: 500 }
const web = { isDesktop: false }
const collapsed = { navigation: { enabled: true, collapsed: true, width: 256 } }

function widths(content: WorkspaceContent, state: FrameState) {
  const { layout, mode } = layoutWithOverrides(content, state)
  const side = layout?.sidePresentation === 'overlay' ? 'overlay' : layout?.sideWidth
  const file = layout?.preview?.presentation === 'drawer' ? 'drawer' : (layout?.preview?.width ?? 0)
  return [mode, layout?.navigationWidth, layout?.listWidth, side, file].join(' ')
}

test.each([
  ['everything fits', withAi, frame(1440), 'expanded 256 300 380 0'],
  ['the list folds away for the preview', withAi, frame(1440, { preview }), 'expanded 256 0 380 404'],
  [
    'the last resized column grows first',
    withAi,
    frame(1440, { preview, priority: 'preview' }),
    'expanded 200 0 360 480',
  ],
  ['the smallest window keeps navigation and panel', withAi, frame(960), 'expanded 200 0 360 0'],
  ['a preview without room is a drawer', withAi, frame(960, { preview }), 'expanded 200 0 360 drawer'],
  ['the navigation gives way to a preview', home(), frame(900, { preview }), 'hidden 0 0 0 500'],
  ['a panel without room is an overlay', withAi, frame(600), 'expanded 200 0 overlay 0'],
  ['a list without a selection stays', home({ hasSelection: false }), frame(700), 'hidden 0 300 0 0'],
  ['a narrow browser has a rail', home(), frame(900, web), 'rail 56 300 0 0'],
  ['a phone has no columns', withAi, frame(500, { ...web, preview }), 'hidden 0 0 overlay drawer'],
])('%s', (_, content, state, expected) => {
  expect(widths(content, state)).toBe(expected)
})

test('dragging the preview edge trades width with the side panel first, and may go below the minimum', () => {
  const start = { navigationWidth: 256, sideWidth: 380, previewWidth: 500 }
  const at = (liveWidth: number) =>
    widths(withAi, frame(2000, { preview, drag: { column: 'preview', liveWidth, start } }))
  expect([510, 600, 200].map(at)).toEqual([
    'expanded 256 300 370 510',
    'expanded 256 300 360 600',
    'expanded 256 300 400 200',
  ])
})

test('the main content keeps its minimum width whatever is open', () => {
  const situation = fc.record({
    viewportWidth: fc.integer({ min: 560, max: 2600 }),
    list: fc.boolean(),
    ai: fc.boolean(),
    isDesktop: fc.boolean(),
    preview: fc.option(fc.record({ storedWidth: fc.integer({ min: 1, max: 3000 }) })),
    priority: fc.constantFrom('navigation' as const, 'preview' as const),
  })
  fc.assert(
    fc.property(situation, ({ viewportWidth, list, ai, ...changes }) => {
      const { layout } = layoutWithOverrides(home({ list, ai }), frame(viewportWidth, changes))
      if (layout === null) return false
      const side = layout.sidePresentation === 'docked' ? layout.sideWidth : 0
      const columns = layout.navigationWidth + layout.listWidth + side + (layout.preview?.width ?? 0)
      return viewportWidth - columns >= MAIN_MIN_WIDTH
    }),
  )
})

test('before the window is measured the navigation has its own width', () => {
  const navigation = { enabled: true, open: true, width: 300, resizing: false }
  const environment = { kind: 'web', mobile: false } as const
  expect(computeWorkspaceLayout({ environment, viewportWidth: 0, navigation, content: home() })).toMatchObject({
    layout: null,
    width: 300,
    mode: 'expanded',
  })
})

const detached = { navigation: { enabled: false, collapsed: false, width: 256 } }

test.each([
  ['an expanded sidebar', home(), frame(1440), [true, 0, 0]],
  ['a hidden sidebar', home(), frame(1440, collapsed), [true, 108, 108]],
  ['a note that fills the window', home({ list: false }), frame(1440, collapsed), [false, 76, 108]],
  ['a detached window on macOS', home(), frame(860, detached), [true, 76, 76]],
  ['a detached window elsewhere', home(), frame(860, { ...detached, nativeControls: false }), [true, 0, 0]],
])('the first header beside %s leaves room for the floating controls', (_, content, state, expected) => {
  const { layout, header, width, chrome } = layoutWithOverrides(content, state)
  const navigation = { navigationEnabled: state.navigation.enabled, navigationWidth: width, navigationChrome: chrome }
  const workspace = { isMobile: false, layout, header, ...navigation }
  expect([
    header.toggle,
    computeHeaderReservedWidth(workspace),
    computeHeaderReservedWidth(workspace, { includeTuckedToggle: true }),
  ]).toEqual(expected)
})

test('clampWidth takes its bounds in either order', () => {
  expect([100, 500, Number.NaN].map((width) => clampWidth(width, 400, 200))).toEqual([200, 400, 200])
})

test('columns that a drag squeezed keep their widths until the window changes', () => {
  const before = frame(1440, { preview, priority: 'preview' })
  const frozen = freezeWidths(layoutWithOverrides(withAi, before).layout, 1440, 'side')
  const after = { preview, frozen, priority: 'side' } as const
  expect([before, frame(1440, after), frame(1441, after)].map((state) => widths(withAi, state))).toEqual([
    'expanded 200 0 360 480',
    'expanded 200 0 380 460',
    'expanded 256 0 380 405',
  ])
})
