import { defaultParseSearch, defaultStringifySearch } from '@tanstack/react-router'
import { isSameTarget } from '#shared/ipc/content-target'
import type { ContentWindowInput, ContentWindowInputBridge, ContentWindowTarget } from '#shared/ipc/content-windows'
import { observeContentWindowListRegions } from './list-regions'

const CARD = '[data-content-window-id]'
const CONTROL = 'a[href], button, input, textarea, select, [contenteditable="true"], [role="button"], [role="menuitem"]'
const DISABLED = '[data-content-window-disabled], [aria-disabled="true"], [disabled], [inert]'
const CANCELLING_EVENTS = ['dragstart', 'pointercancel', 'contextmenu', 'keydown']
const WATCHED_ATTRIBUTES = [
  ...['data-content-window-id', 'data-content-window-kind', 'data-content-window-disabled'],
  ...['aria-disabled', 'disabled', 'inert', 'hidden', 'aria-hidden', 'style', 'class'],
]

interface Candidate {
  readonly card: HTMLElement
  readonly input: ContentWindowInput
  /** The first click has landed, and the core has been told. */
  activated: boolean
}

const routeOf = ({ pathname, search, hash }: URL | Location) => pathname + search + hash

function targetOf({ dataset: { contentWindowKind: kind, contentWindowId: id } }: HTMLElement) {
  return id && (kind === 'note' || kind === 'chat') ? ({ kind, id } as const) : null
}

/** Where the first click leads. */
function destinationOf(card: HTMLElement): string {
  const { contentWindowRoute, contentWindowSelection, contentWindowId } = card.dataset
  const url = new URL(card.getAttribute('href') ?? contentWindowRoute ?? location.href, location.href)
  if (contentWindowSelection === 'true') {
    url.search = defaultStringifySearch({ ...defaultParseSearch(url.search), selected: contentWindowId })
  }
  return routeOf(url)
}

function findCandidate(event: PointerEvent): Candidate | null {
  const { button, pointerType, shiftKey, metaKey, ctrlKey, altKey, target: pressed } = event
  const isPlainPress = button === 0 && pointerType === 'mouse' && !(shiftKey || metaKey || ctrlKey || altKey)
  if (!isPlainPress || !(pressed instanceof Element)) return null
  const card = pressed.closest<HTMLElement>(CARD)
  const target = card && targetOf(card)
  if (!card || !target || card.closest(DISABLED) !== null) return null
  const control = pressed.closest(CONTROL)
  if (control !== card && card.contains(control)) return null

  const { x, y, width, height } = card.getBoundingClientRect()
  const input = {
    target,
    sourceRoute: routeOf(location),
    destinationRoute: destinationOf(card),
    bounds: { x, y, width, height },
    point: { x: event.clientX, y: event.clientY },
  }
  return { card, input, activated: false }
}

/** The card is still what the user pressed, or the first click has replaced it with the card's own page. */
function isStillValid({ card, input, activated }: Candidate): boolean {
  const route = routeOf(location)
  if (!card.isConnected) return activated && route === input.destinationRoute
  return (
    (route === input.sourceRoute || route === input.destinationRoute) &&
    isSameTarget(targetOf(card), input.target) &&
    card.closest(DISABLED) === null &&
    card.contains(document.elementFromPoint(input.point.x, input.point.y))
  )
}

/** The page's half of the double click that detaches a card: it tells the core what the first click was on. */
export function installContentWindowPointerHandoff(
  bridge: ContentWindowInputBridge,
  open: (target: ContentWindowTarget) => void,
): () => void {
  let candidate: Candidate | null = null

  const changes = new MutationObserver((records) => {
    if (candidate === null) return
    const { card } = candidate
    const concernsCard = ({ type, target }: MutationRecord) =>
      type === 'childList' || target.contains(card) || card.contains(target)
    if (!records.some(concernsCard)) return
    if (!isStillValid(candidate)) cancel()
    else if (!card.isConnected) changes.disconnect()
  })

  function drop(): void {
    candidate = null
    changes.disconnect()
  }

  function cancel(): void {
    if (candidate !== null) bridge.resolve(candidate.input.point, null)
    drop()
  }

  function onPress(event: PointerEvent): void {
    drop()
    candidate = findCandidate(event)
    if (candidate === null) bridge.resolve({ x: event.clientX, y: event.clientY }, null)
    else changes.observe(document.body, { subtree: true, childList: true, attributeFilter: WATCHED_ATTRIBUTES })
  }

  function onClick({ detail, target }: MouseEvent): void {
    if (candidate === null || detail === 0) return
    if (target instanceof Node && candidate.card.contains(target)) {
      candidate.activated = true
      bridge.resolve(candidate.input.point, candidate.input)
    } else {
      cancel()
    }
  }

  function onLeave({ target }: PointerEvent): void {
    if (target === candidate?.card && candidate.card.isConnected) cancel()
  }

  function onScroll({ target }: Event): void {
    if (candidate !== null && target instanceof Node && target.contains(candidate.card)) cancel()
  }

  const listening = new AbortController()
  const options = { capture: true, signal: listening.signal }
  document.addEventListener('pointerdown', onPress, options)
  document.addEventListener('click', onClick, options)
  document.addEventListener('pointerleave', onLeave, options)
  document.addEventListener('scroll', onScroll, options)
  for (const name of CANCELLING_EVENTS) document.addEventListener(name, cancel, options)
  window.addEventListener('resize', cancel, options)

  const stopObserving = observeContentWindowListRegions(bridge)
  const stopListening = bridge.onOpen((target) => {
    const isWanted = candidate?.activated && isSameTarget(candidate.input.target, target) && isStillValid(candidate)
    drop()
    if (isWanted) open(target)
  })

  return () => {
    cancel()
    stopListening()
    stopObserving()
    listening.abort()
  }
}
