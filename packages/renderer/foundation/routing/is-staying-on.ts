import type { AnyRouter } from '@tanstack/react-router'

/**
 * Whether the user is on this page and not on the way to another. What a page does to its address by itself, or after an
 * answer, must not bring them back.
 */
export function isStayingOn(router: AnyRouter, path: string): boolean {
  return router.latestLocation.pathname.replace(/\/$/, '') === path
}
