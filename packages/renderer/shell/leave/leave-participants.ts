import { useLayoutEffect, useRef } from 'react'
import { useContentLeaveScope } from './leave-scope-provider'
import type { DraftGuard, LeaveGuards, SaveGuard, UploadGuard } from './run-content-leave'

/** Joins the nearest leave scope while the guard is given. The guard may be a new object on every render. */
export function useContentLeaveParticipant<Kind extends keyof LeaveGuards>(
  kind: Kind,
  guard: LeaveGuards[Kind] | null = null,
): void {
  const scope = useContentLeaveScope()
  const latest = useRef(guard)
  const isGuarding = guard !== null

  useLayoutEffect(() => {
    latest.current = guard
  })
  useLayoutEffect(() => (isGuarding ? scope?.register({ kind, guard: latest }) : undefined), [scope, kind, isGuarding])
}

export function useSaveLeaveGuard(guard?: SaveGuard | null): void {
  useContentLeaveParticipant('save', guard)
}

export function useDraftLeaveGuard(guard?: DraftGuard | null): void {
  useContentLeaveParticipant('draft', guard)
}

export function useUploadLeaveGuard(guard?: UploadGuard | null): void {
  useContentLeaveParticipant('upload', guard)
}
