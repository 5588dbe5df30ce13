import { useRouter } from '@tanstack/react-router'
import { useEffect } from 'react'
import { noteIdFromRoute } from '../route-targets'
import { focusComingNote, focusComingPage } from './panes'

let leftNoteId: string | undefined

/** Each row of a list asks this when it appears. The one of the note that was left takes the focus. */
export function takeRowFocus(noteId: string): boolean {
  if (noteId !== leftNoteId) return false
  leftNoteId = undefined
  return true
}

function forgetLeftNote(): void {
  leftNoteId = undefined
}

/** A key that opens another page takes away what had the focus. A note that opens gets it then, or the one that was left, or else the new page. */
export function useNextPageFocus(): void {
  const router = useRouter()
  useEffect(() => {
    const unsubscribe = router.subscribe('onBeforeLoad', ({ pathChanged, fromLocation, toLocation }) => {
      const hasKeyFocus = document.querySelector('[data-workspace-main] :focus-visible') !== null
      if (!pathChanged || !hasKeyFocus) return
      const noteId = noteIdFromRoute(toLocation.pathname, toLocation.search)
      if (noteId !== undefined) return focusComingNote(noteId)
      leftNoteId = fromLocation && noteIdFromRoute(fromLocation.pathname, fromLocation.search)
      focusComingPage(router)
    })
    const inputs = ['keydown', 'pointerdown']
    for (const type of inputs) addEventListener(type, forgetLeftNote, true)
    return () => {
      unsubscribe()
      for (const type of inputs) removeEventListener(type, forgetLeftNote, true)
    }
  }, [router])
}
