import { type RefObject, useLayoutEffect, useMemo } from 'react'
import type { HudHitRegions } from '#shared/ipc/voice-input-command'
import { isSameData } from '../snapshot/snapshot-equality'

const NO_REGIONS: HudHitRegions = { cancel: null, retry: null, toast: null }
/** Small buttons are easier to hit with a margin around them. */
const BUTTON_PADDING = 8

const offered = (slot: string) => `[data-slot="${slot}"]:not([tabindex="-1"])`

/**
 * An element's rectangle as it is laid out. Transforms do not count, since they are still moving when this is asked:
 * `shiftX` is where they will have moved it to.
 */
function measureHitRect(stage: HTMLElement, selector: string, padding = 0, shiftX = 0) {
  const element = stage.querySelector<HTMLElement>(selector)
  if (element === null || element.closest('[inert]') !== null) return null
  const { offsetWidth: width, offsetHeight: height } = element
  if (width === 0 || height === 0) return null
  let { left: x, top: y } = stage.getBoundingClientRect()
  for (let box: Element | null = element; box instanceof HTMLElement && box !== stage; box = box.offsetParent) {
    x += box.offsetLeft
    y += box.offsetTop
  }
  return { x: x + shiftX - padding, y: y - padding, width: width + 2 * padding, height: height + 2 * padding }
}

interface HudControls {
  readonly isRetryableError: boolean
  readonly cancelOffsetX: number
}

function measureHudHitRegions(stage: HTMLElement, { isRetryableError, cancelOffsetX }: HudControls): HudHitRegions {
  return {
    cancel: isRetryableError
      ? measureHitRect(stage, offered('capsule-error-close'), BUTTON_PADDING)
      : measureHitRect(stage, offered('capsule-cancel'), BUTTON_PADDING, cancelOffsetX),
    retry: isRetryableError ? measureHitRect(stage, offered('capsule-error-retry'), BUTTON_PADDING) : null,
    toast: measureHitRect(stage, '[data-slot="hud-toast"][data-interactive]'),
  }
}

/** Reports only what is new, unless told that the receiver has dropped what it knew. */
function createRegionsReport(report: (regions: HudHitRegions) => void) {
  let reported: HudHitRegions | null = null
  return (regions: HudHitRegions, isForced = false) => {
    if (!isForced && isSameData(reported, regions)) return
    reported = regions
    report(regions)
  }
}

interface HudHitRegionsOptions extends HudControls {
  readonly stage: RefObject<HTMLElement | null>
  readonly isVisible: boolean
  /** Changes whenever different controls are offered. */
  readonly controlsKey: string
  /** A new function for each presentation of the window. */
  readonly onChange: (regions: HudHitRegions) => void
}

/** Tells the core where the window has something to click, before it is shown and after each change. */
export function useHudHitRegions(options: HudHitRegionsOptions): void {
  const { stage, isVisible, controlsKey, isRetryableError, cancelOffsetX, onChange } = options
  const report = useMemo(() => createRegionsReport(onChange), [onChange])

  // biome-ignore lint/correctness/useExhaustiveDependencies: other controls are measured anew
  useLayoutEffect(() => {
    const element = stage.current
    if (!isVisible || element === null) return
    const measure = (isForced = false) =>
      report(measureHudHitRegions(element, { isRetryableError, cancelOffsetX }), isForced)
    measure()
    const sizes = new ResizeObserver(() => measure())
    sizes.observe(element)
    for (const part of element.querySelectorAll('[data-slot="capsule-shell"], [data-slot="hud-toast"]')) {
      sizes.observe(part)
    }
    // The core refuses what was measured at another zoom or window size.
    const measureAgain = () => measure(true)
    window.addEventListener('resize', measureAgain)
    return () => {
      sizes.disconnect()
      window.removeEventListener('resize', measureAgain)
    }
  }, [stage, isVisible, controlsKey, isRetryableError, cancelOffsetX, report])

  useLayoutEffect(() => {
    if (isVisible) return () => report(NO_REGIONS)
  }, [isVisible, report])
}
