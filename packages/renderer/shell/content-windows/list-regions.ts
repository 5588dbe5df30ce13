import type { ContentWindowInputBridge } from '#shared/ipc/content-windows'
import { visibleBoxOf } from '../frame/initial-focus'

const LIST = '[data-content-window-list]'
const HIDDEN = '[inert], [hidden], [aria-hidden="true"]'
const WATCHED_ATTRIBUTES = ['data-content-window-list', 'inert', 'aria-hidden', 'hidden', 'style', 'class']

function visibleRegionOf(list: Element) {
  if (list.closest(HIDDEN) !== null || getComputedStyle(list).visibility === 'hidden') return []
  return visibleBoxOf(list) ?? []
}

/** Tells the core where the lists of detachable cards are, so that it leaves clicks anywhere else alone. */
export function observeContentWindowListRegions(input: ContentWindowInputBridge): () => void {
  let lists: Element[] = []
  let published = ''
  let frame: number | undefined
  const sizes = new ResizeObserver(schedule)

  function publish(): void {
    frame = undefined
    const found = [...document.querySelectorAll(LIST)]
    for (const list of lists) if (!found.includes(list)) sizes.unobserve(list)
    for (const list of found) if (!lists.includes(list)) sizes.observe(list)
    lists = found
    const regions = lists.flatMap(visibleRegionOf)
    if (JSON.stringify(regions) === published) return
    published = JSON.stringify(regions)
    input.regions(regions)
  }

  function schedule(): void {
    frame ??= requestAnimationFrame(publish)
  }

  const holdsKnownList = (node: Node) => lists.some((list) => node.contains(list))
  const holdsList = (node: Node) => node instanceof Element && (node.matches(LIST) || node.querySelector(LIST) !== null)

  function movesList({ type, target, attributeName, addedNodes, removedNodes }: MutationRecord): boolean {
    if (type === 'attributes') return attributeName === 'data-content-window-list' || holdsKnownList(target)
    return [...removedNodes].some(holdsKnownList) || [...addedNodes].some(holdsList)
  }

  function onScroll({ target }: Event): void {
    // A list that scrolls its own content stays where it is.
    if (target instanceof Node && lists.some((list) => list !== target && target.contains(list))) schedule()
  }

  const changes = new MutationObserver((records) => records.some(movesList) && schedule())
  changes.observe(document.body, { subtree: true, childList: true, attributeFilter: WATCHED_ATTRIBUTES })
  document.addEventListener('scroll', onScroll, { capture: true, passive: true })
  window.addEventListener('resize', schedule)
  publish()

  return () => {
    if (frame !== undefined) cancelAnimationFrame(frame)
    changes.disconnect()
    sizes.disconnect()
    document.removeEventListener('scroll', onScroll, { capture: true })
    window.removeEventListener('resize', schedule)
    input.regions([])
  }
}
