import { useRouter } from '@tanstack/react-router'
import { useCallback, useEffect } from 'react'
import { prefersReducedMotion } from '#renderer/ui/motion/reduced-motion'
import { historyIndexOf, moveHistoryPosition } from './history-position'
import {
  moveAnchors,
  type NavigationApi,
  readNavigationEntries,
  resolveSectionHistoryMove,
  type Section,
  type SectionAnchors,
  sectionOfPath,
} from './section-history'

interface SectionHistoryState {
  /** The last URL seen in each section. */
  readonly routes: Readonly<Partial<Record<Section, string>>>
  readonly anchors: SectionAnchors
  readonly maxIndex: number
}

const EMPTY: SectionHistoryState = { routes: {}, anchors: {}, maxIndex: 0 }

let state = EMPTY

function navigationApi(): (NavigationApi & EventTarget) | undefined {
  const host: Window & { navigation?: NavigationApi & EventTarget } = window
  return host.navigation
}

/** Remembers where the user last was in each section, for as long as this token is signed in. */
export function useSectionHistoryTracking(token: string): void {
  const router = useRouter()

  useEffect(() => {
    if (token === '') return
    const { history } = router
    const navigation = navigationApi()

    function recordRoute({ pathname, href }: { pathname: string; href: string }): void {
      const section = sectionOfPath(pathname)
      if (section !== undefined) state = { ...state, routes: { ...state.routes, [section]: href } }
    }

    function recordEntry(action = 'REPLACE'): void {
      const live = readNavigationEntries(navigation)
      const index = live?.currentIndex ?? historyIndexOf(history.location)
      const { pathname } = live === null ? history.location : window.location
      const entry = { index, entryId: live?.currentEntryId ?? null, pathname, isNewEntry: action === 'PUSH' }
      const { maxIndex } = moveHistoryPosition({ currentIndex: index, maxIndex: state.maxIndex }, index, action)
      state = { ...state, anchors: moveAnchors(state.anchors, entry), maxIndex }
    }

    history.flush()
    recordRoute(router.state.location)
    recordEntry()
    const listeners = new AbortController()
    navigation?.addEventListener('currententrychange', () => recordEntry(), { signal: listeners.signal })
    const stopRoutes = router.subscribe('onResolved', ({ toLocation }) => recordRoute(toLocation))
    // The Navigation API has no entries for a page on the application's own scheme.
    const stopHistory = history.subscribe(({ action }) => navigation?.currentEntry || recordEntry(action.type))
    return () => {
      listeners.abort()
      stopRoutes()
      stopHistory()
      state = EMPTY
    }
  }, [router, token])
}

export function scrollMainListToTop(): void {
  const list = document.querySelector(
    '[data-workspace-main] :is([data-content-window-list], [data-slot="scroll-area-viewport"])',
  )
  list?.scrollTo({ top: 0, behavior: prefersReducedMotion() ? 'auto' : 'smooth' })
}

/** Goes to a section the way a tab bar does: to where the user left it, and from inside it to its root. */
export function useSectionNavigation(): (target: Section) => void {
  const router = useRouter()
  return useCallback(
    (target) => {
      const { history } = router
      history.flush()
      const { pathname, search } = history.location
      if (pathname === target && search === '') return scrollMainListToTop()
      if (sectionOfPath(pathname) === target) return void router.navigate({ href: target })

      const move = resolveSectionHistoryMove({
        ...state,
        target,
        currentIndex: historyIndexOf(history.location),
        historyLength: history.length,
        liveHistory: readNavigationEntries(navigationApi()),
      })
      if (move.kind === 'jump') history.go(move.delta)
      else void router.navigate({ href: state.routes[target] ?? target, replace: move.replace })
    },
    [router],
  )
}
