import { useRouter } from '@tanstack/react-router'
import { useEffect } from 'react'
import { isFocusFree } from '#renderer/ui/focus-return'
import { noteIdFromRoute } from '../route-targets'
import { focusComingNote, focusComingPage, onNextInput } from './panes'

let leftNoteId: string | undefined

/** Each row of a list asks this when it appears. The one of the note that was left takes the focus. */
export function takeRowFocus(noteId: string): boolean {
  if (noteId !== leftNoteId) return false
  leftNoteId = undefined
  return true
}

function focusLeftNote(noteId: string | undefined): void {
  leftNoteId = noteId
  onNextInput(() => {
    leftNoteId = undefined
  })
}

/**
 * A key that opens another page takes away what had the focus. A note that opens then gets it, or in a list the one that
 * was left, or else the new page.
 */
export function useNextPageFocus(): void {
  const router = useRouter()
  useEffect(() => {
    let isKeyPress = false
    function onInput({ type }: Event): void {
      isKeyPress = type === 'keydown'
    }
    const unsubscribe = router.subscribe('onBeforeLoad', ({ pathChanged, fromLocation, toLocation }) => {
      const isOnPage = isFocusFree() || document.activeElement?.closest('[data-workspace-main]') != null
      if (!pathChanged || !isKeyPress || !isOnPage) return
      // A list can name a selected note, too, but that may not be shown beside it.
      const noteId = noteIdFromRoute(toLocation.pathname, {})
      if (noteId !== undefined) return focusComingNote(noteId)
      focusLeftNote(fromLocation && noteIdFromRoute(fromLocation.pathname, {}))
      focusComingPage(router)
    })
    addEventListener('keydown', onInput, true)
    addEventListener('pointerdown', onInput, true)
    return () => {
      unsubscribe()
      removeEventListener('keydown', onInput, true)
      removeEventListener('pointerdown', onInput, true)
    }
  }, [router])
}
