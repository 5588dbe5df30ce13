import { useSyncExternalStore } from 'react'
import { isBrowserEnvironment } from '#renderer/foundation/browser/page-situation'

const QUERY = '(prefers-reduced-motion: reduce)'

/** Whether the user asks the system for less motion. */
export function prefersReducedMotion(): boolean {
  return isBrowserEnvironment() && (window.matchMedia?.(QUERY).matches ?? false)
}

function subscribe(listener: () => void): () => void {
  const query = window.matchMedia?.(QUERY)
  query?.addEventListener('change', listener)
  return () => query?.removeEventListener('change', listener)
}

export function usePrefersReducedMotion(): boolean {
  return useSyncExternalStore(subscribe, prefersReducedMotion, () => false)
}
