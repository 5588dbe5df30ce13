import { useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react'
import { type CaptionFollowEvent, FOLLOWING, reduceCaptionFollow } from './caption-follow'

const NEAR_BOTTOM_PX = 24
const BACK_KEYS = ['ArrowUp', 'PageUp', 'Home']

const isNearBottom = ({ scrollHeight, scrollTop, clientHeight }: HTMLElement) =>
  scrollHeight - scrollTop - clientHeight <= NEAR_BOTTOM_PX

function isScrollBarPress(viewport: HTMLElement, { button, pointerType, target, clientX }: PointerEvent): boolean {
  if (button !== 0 || pointerType === 'touch' || viewport.scrollHeight <= viewport.clientHeight) return false
  const x = clientX - viewport.getBoundingClientRect().left - viewport.clientLeft
  return target === viewport || x < 0 || x >= viewport.clientWidth
}

/** Turns every sign that the user wants to read back into an event. */
function listenToReader(viewport: HTMLElement, dispatch: (event: CaptionFollowEvent) => void, signal: AbortSignal) {
  const options = { passive: true, signal }
  let lastTop = viewport.scrollTop
  let touchY: number | null = null

  function pauseIfScrolled(): void {
    lastTop = viewport.scrollTop
    if (lastTop > 0) dispatch({ type: 'pause' })
  }

  function onScroll(): void {
    const movingDown = viewport.scrollTop > lastTop
    lastTop = viewport.scrollTop
    dispatch({ type: 'scroll', movingDown, nearBottom: isNearBottom(viewport) })
  }

  function onKeyDown({ key, shiftKey, target, defaultPrevented }: KeyboardEvent): void {
    const isBack = BACK_KEYS.includes(key) || (key === ' ' && shiftKey)
    if (key === 'Tab') dispatch({ type: 'pause' })
    else if (isBack && target === viewport && !defaultPrevented) pauseIfScrolled()
  }

  function onTouch({ type, touches }: TouchEvent): void {
    const y = touches.length === 1 ? (touches[0]?.clientY ?? null) : null
    if (type === 'touchmove' && y !== null && touchY !== null && y > touchY) pauseIfScrolled()
    touchY = y
  }

  function onPointerDown(event: PointerEvent): void {
    if (!isScrollBarPress(viewport, event)) return
    dispatch({ type: 'drag-start', top: viewport.scrollTop })
    pauseIfScrolled()
  }

  viewport.addEventListener('scroll', onScroll, options)
  viewport.addEventListener('wheel', ({ deltaY, ctrlKey }) => deltaY < 0 && !ctrlKey && pauseIfScrolled(), options)
  viewport.addEventListener('keydown', onKeyDown, options)
  viewport.addEventListener('focusin', ({ target }) => target !== viewport && dispatch({ type: 'pause' }), options)
  viewport.addEventListener('touchstart', onTouch, options)
  viewport.addEventListener('touchmove', onTouch, options)
  viewport.addEventListener('pointerdown', onPointerDown, options)
  const endDrag = () => dispatch({ type: 'drag-end', top: viewport.scrollTop, nearBottom: isNearBottom(viewport) })
  for (const type of ['pointerup', 'pointercancel', 'blur']) window.addEventListener(type, endDrag, options)
}

/** Keeps the list at its newest caption. The state is not render state, so that scrolling renders nothing. */
export function useCaptionFollowLatest(viewport: HTMLElement | null, ended: boolean) {
  const state = useRef(FOLLOWING)
  const [showFollowButton, setShowFollowButton] = useState(false)

  function settle(snap: boolean): void {
    if (viewport === null) return
    if (snap) viewport.scrollTop = viewport.scrollHeight
    setShowFollowButton(!state.current.following && !isNearBottom(viewport))
  }

  function dispatch(event: CaptionFollowEvent): void {
    const next = reduceCaptionFollow(state.current, event)
    state.current = next.state
    if (next.state.drag === null) settle(next.snap)
  }

  const onEvent = useEffectEvent(dispatch)
  const keepFollowing = useEffectEvent(() => settle(state.current.following && state.current.drag === null))

  useLayoutEffect(() => {
    if (ended) state.current = { following: false, drag: null }
  }, [ended])

  useEffect(() => {
    if (viewport === null) return
    const attached = new AbortController()
    listenToReader(viewport, (event) => onEvent(event), attached.signal)
    // Sizes are reported after layout and before paint, so following costs no layout of its own.
    const sizes = new ResizeObserver(() => keepFollowing())
    for (const element of [viewport, ...viewport.children]) sizes.observe(element)
    return () => {
      attached.abort()
      sizes.disconnect()
      state.current = { ...state.current, drag: null }
    }
  }, [viewport])

  function followLatest(): void {
    dispatch({ type: 'follow-latest' })
    viewport?.focus({ preventScroll: true })
  }
  return { showFollowButton, followLatest }
}
