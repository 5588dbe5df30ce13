import { expect, test } from 'vitest'
import { clampTransform, fitTransform, refitTransform, zoomAbout } from './stage-geometry'
import { NO_RETIREMENTS, nextFileIdRevision, reconcileViewerSession } from './viewer-session-state'

const sizes = { content: { width: 4000, height: 3000 }, viewport: { width: 1000, height: 1000 } }
const fitted = fitTransform(sizes)

test('an image fits without growing, zooms about a point, and stays on the stage', () => {
  expect(fitted).toEqual({ scale: 0.25, x: 0, y: 0 })
  expect(fitTransform({ ...sizes, content: { width: 200, height: 100 } }).scale).toBe(1)
  expect(zoomAbout(fitted, 1, sizes, { x: 100, y: -50 })).toEqual({ scale: 1, x: -300, y: 150 })
  expect(zoomAbout(fitted, 20, sizes, { x: 0, y: 0 }).scale).toBe(8)
  expect(clampTransform({ ...fitted, x: 80, y: -80 }, sizes)).toEqual(fitted)
})

test('a resize keeps a fitted image fitted and a zoomed one zoomed', () => {
  const larger = { ...sizes, viewport: { width: 2000, height: 2000 } }
  expect(refitTransform(fitTransform(larger), larger, sizes)).toEqual(fitted)
  expect(refitTransform({ scale: 1, x: 1500, y: 0 }, sizes, larger)).toEqual({ scale: 1, x: 1000, y: 0 })
})

test('a withdrawn image closes with one notice, and one that only left the items closes without', () => {
  const open = { activeId: 'a', retirements: NO_RETIREMENTS, notices: 0 }
  const items = [{ id: 'a' }]
  const withdrawn = nextFileIdRevision(NO_RETIREMENTS, ['a'])
  const closed = reconcileViewerSession(open, items, withdrawn)
  expect(closed).toMatchObject({ activeId: null, notices: 1 })

  const reopened = { ...closed, activeId: 'a' }
  expect(reconcileViewerSession(reopened, items, nextFileIdRevision(withdrawn, ['a']))).toBe(reopened)
  expect(reconcileViewerSession(open, [], NO_RETIREMENTS)).toMatchObject({ activeId: null, notices: 0 })
})
