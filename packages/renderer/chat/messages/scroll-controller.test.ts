import { afterEach, expect, test, vi } from 'vitest'
import { createScrollController } from './scroll-controller'

afterEach(() => void vi.unstubAllGlobals())

test('a reply is followed while it grows, until the user scrolls away', () => {
  let notifyResize = () => {}
  class FakeResizeObserver {
    constructor(callback: () => void) {
      notifyResize = callback
    }
    observe() {}
  }
  vi.stubGlobal('ResizeObserver', FakeResizeObserver)
  vi.stubGlobal('requestAnimationFrame', (callback: () => void) => callback())
  vi.stubGlobal('CSS', { escape: String })
  const viewport = Object.assign(new EventTarget(), { scrollTop: 0, scrollHeight: 1000, clientHeight: 400 })
  const question = { offsetTop: 900, offsetHeight: 40 }
  const content = Object.assign(new EventTarget(), { querySelector: () => question, getElementsByClassName: () => [] })
  const controller = createScrollController(viewport as never, content as never, () => {})

  function scrollTo(scrollTop: number, scrollHeight = viewport.scrollHeight): number {
    Object.assign(viewport, { scrollTop, scrollHeight })
    viewport.dispatchEvent(new Event('scroll'))
    notifyResize()
    return viewport.scrollTop
  }

  controller.startTurn('q')
  expect(viewport.scrollTop).toBe(600)
  // The browser moves the position by itself when something above the text changes its height.
  expect(scrollTo(604, 1040)).toBe(640)
  expect(scrollTo(500)).toBe(500)
  expect(scrollTo(500, 1080)).toBe(500)
})
