import { type AnyRouter, useRouter } from '@tanstack/react-router'
import { type RefObject, useEffect, useRef } from 'react'
import { isEditableTarget } from '#renderer/foundation/browser/page-situation'

const LAYERS = '[role="dialog"], [role="alertdialog"], [role="menu"], [role="listbox"]'

/** Takes the focus, unless the user is typing elsewhere, selecting text, or has a menu or dialog open. */
export function focusIfFree(field: HTMLElement | null): void {
  const active = document.activeElement
  if (isEditableTarget(active) || active?.closest(LAYERS) || getSelection()?.isCollapsed === false) return
  field?.focus({ preventScroll: true })
}

/** The button that starts an answer or ends it can be gone then, and the focus with it: dictated words went nowhere. */
export function useFocusAroundWork(field: RefObject<HTMLElement | null>, isBusy: boolean): void {
  const wasBusy = useRef(isBusy)
  useEffect(() => {
    if (wasBusy.current !== isBusy) focusIfFree(field.current)
    wasBusy.current = isBusy
  }, [field, isBusy])
}

/** "New Chat" links ask for the focus in their address, which also works while the new chat is already shown. */
export function subscribeToNewChat(router: AnyRouter, onRequest: () => void): () => void {
  return router.subscribe('onResolved', ({ toLocation }) => {
    if (new URLSearchParams(toLocation.searchStr).get('focus') === 'composer') onRequest()
  })
}

export function useRequestedFocus(field: RefObject<HTMLElement | null>): void {
  const router = useRouter()
  useEffect(() => subscribeToNewChat(router, () => focusIfFree(field.current)), [router, field])
}

export function putCaretAtEnd(field: HTMLTextAreaElement | null): void {
  field?.setSelectionRange(field.value.length, field.value.length)
}

/** What is typed or pasted anywhere on the page goes into the composer. */
export function useComposerTypingFocus(fieldRef: RefObject<HTMLTextAreaElement | null>): void {
  useEffect(() => {
    function onKeyDown(event: KeyboardEvent): void {
      const { key, target } = event
      const field = fieldRef.current
      const isCommand = event.metaKey || event.ctrlKey
      // Space presses the focused button or scrolls.
      const typesText = (key.length === 1 && key !== ' ') || key === 'Process'
      const writes = isCommand ? key.toLowerCase() === 'v' : typesText
      if (!writes || event.defaultPrevented || field === null || field.disabled) return
      if (isEditableTarget(target) || (target instanceof Element && target.closest(LAYERS) !== null)) return
      field.focus({ preventScroll: true })
      putCaretAtEnd(field)
    }
    document.addEventListener('keydown', onKeyDown)
    return () => document.removeEventListener('keydown', onKeyDown)
  }, [fieldRef])
}
