import { useRouter } from '@tanstack/react-router'
import { createContext, type ReactNode, useContext, useLayoutEffect, useRef, useState } from 'react'
import { currentAccessToken } from '#renderer/foundation/session/session'
import type { ContentWindowTarget } from '#shared/ipc/content-windows'
import { createDisposables } from '#shared/state/disposables'
import { type ContentLeaveScopeHandle, createContentLeaveScope } from './content-leave-scope'
import { leaveRegistry } from './leave-registry'

const ScopeContext = createContext<ContentLeaveScopeHandle | null>(null)

/** Provides the scope to the participants below it. Its element takes no box of its own. */
export function ContentLeaveScope({ scope, children }: { scope: ContentLeaveScopeHandle | null; children: ReactNode }) {
  return (
    <div
      ref={scope?.attach}
      className="contents"
      onCompositionStartCapture={(event) => scope?.compositionStart(event.target)}
      onCompositionEndCapture={() => scope?.compositionEnd()}
    >
      <ScopeContext value={scope}>{children}</ScopeContext>
    </div>
  )
}

export function useContentLeaveScope(): ContentLeaveScopeHandle | null {
  return useContext(ScopeContext)
}

interface OwnedScopeOptions {
  /** The screen stays the same one when only the search part of its address changes. */
  readonly outlivesSearch?: boolean
}

/** Makes a scope that is asked before the window is left and before the route changes, while the caller is mounted. */
export function useOwnedLeaveScope(
  target: ContentWindowTarget | null,
  { outlivesSearch = false }: OwnedScopeOptions = {},
): ContentLeaveScopeHandle {
  const { history } = useRouter()
  const latestTarget = useRef(target)
  const [scope] = useState(() => createContentLeaveScope({ getTarget: () => latestTarget.current }))

  useLayoutEffect(() => {
    latestTarget.current = target
  })
  useLayoutEffect(() => {
    const unblock = history.block({
      enableBeforeUnload: false,
      async blockerFn({ currentLocation: from, nextLocation: to }) {
        const staysOnScreen = from.pathname === to.pathname && (outlivesSearch || from.search === to.search)
        // Once the session has ended nothing can be saved, and the way to the sign-in screen must stay open.
        if (staysOnScreen || currentAccessToken() === '') return false
        return !(await scope.confirmLeave())
      },
    })
    return createDisposables(scope.resume, unblock, leaveRegistry.registerOwner(scope)).dispose
  }, [history, scope, outlivesSearch])
  return scope
}
