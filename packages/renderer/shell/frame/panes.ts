import type { AnyRouter } from '@tanstack/react-router'
import { useEffect } from 'react'
import { isEscapeOwnedElsewhere } from '#renderer/ui/escape-ownership'
import { isFocusFree } from '#renderer/ui/focus-return'
import { listFocusableElements } from './initial-focus'

const NAVIGATION_ID = 'workspace-navigation'
const PAGE = '[data-workspace-main]'
const PANES = [
  `#${NAVIGATION_ID}`,
  PAGE,
  '[data-pane]',
  '[data-panel-side]',
  '[data-panel-preview]',
  '[data-slot="toast-viewport"]',
].join(',')
/** What a pane is about. Its header comes last. */
const CONTENTS = [
  '[data-sidebar-body]',
  '[data-content-window-list]',
  '[data-slot="note-surface-body"]',
  '[data-slot="composer-dock"]',
  '[role="tabpanel"]',
].join(',')

function findPanes(): HTMLElement[] {
  const panes = [...document.querySelectorAll<HTMLElement>(PANES)]
  return panes.filter((pane) => pane.querySelector('[data-pane]') === null && listFocusableElements(pane).length > 0)
}

function focusFirst(pane: HTMLElement): void {
  const contents = [...pane.querySelectorAll(CONTENTS)].flatMap(listFocusableElements)
  const target = contents[0] ?? listFocusableElements(pane)[0]
  target?.focus()
}

/** From a list into the text of the note that is open beside it. */
export function focusOpenNote(): void {
  const note = document.querySelector<HTMLElement>('[data-workspace-main] [data-slot="note-page"]')
  const memo = note?.querySelector<HTMLElement>('[data-slot="note-memo-card"][tabindex="0"]')
  if (memo) memo.focus()
  else if (note) focusFirst(note)
}

/** Gives the focus to a page or layer itself. A screen reader says its heading, and would else say nothing. */
export function focusPage(page: HTMLElement): void {
  const heading = page.querySelector('h1')?.textContent
  if (heading) {
    page.role = 'group'
    page.ariaLabel = heading
    const forget = () => {
      page.role = null
      page.ariaLabel = null
    }
    page.addEventListener('blur', forget, { once: true })
  }
  page.focus({ preventScroll: true })
}

export function onNextInput(listener: () => void): void {
  for (const type of ['keydown', 'pointerdown']) addEventListener(type, listener, { once: true, capture: true })
}

/** Leads to the page that is about to open, unless something there takes the focus or the user does something else. */
export function focusComingPage(router: AnyRouter): void {
  const stop = router.subscribe('onRendered', () => {
    stop()
    const page = document.querySelector<HTMLElement>(PAGE)
    if (page === null || !isFocusFree()) return
    page.tabIndex = -1
    // A click beside its controls gives it no focus.
    addEventListener('pointerdown', () => page.removeAttribute('tabindex'), { once: true, capture: true })
    focusPage(page)
  })
  onNextInput(stop)
}

let awaitedNoteId: string | undefined

/** Leads into the text of a note that is about to open, unless the user does something else first. */
export function focusComingNote(noteId: string): void {
  awaitedNoteId = noteId
  onNextInput(() => {
    awaitedNoteId = undefined
  })
}

/** Each memo asks this when it appears. The first one of the awaited note takes the focus. */
export function takeNoteFocus(noteId: string): boolean {
  if (noteId !== awaitedNoteId) return false
  awaitedNoteId = undefined
  return true
}

/** F6 leads to the next column, or to the notices, and Shift+F6 back, each time to where the focus was there. */
export function usePaneKeys(): void {
  useEffect(() => {
    const lastFocus = new WeakMap<HTMLElement, HTMLElement>()
    let current: HTMLElement | undefined

    function onFocus({ target }: FocusEvent): void {
      if (!(target instanceof HTMLElement)) return
      const pane = target.closest<HTMLElement>(PANES)
      if (pane === null || pane === target) return
      current = pane
      // On its way out of the sidebar, Tab passes the account and the edge.
      if (pane.id !== NAVIGATION_ID || target.closest(CONTENTS) !== null) lastFocus.set(pane, target)
    }

    function onKeyDown(event: KeyboardEvent): void {
      const { key, altKey, ctrlKey, metaKey, shiftKey, defaultPrevented } = event
      if (key !== 'F6' || altKey || ctrlKey || metaKey || defaultPrevented || isEscapeOwnedElsewhere()) return
      const panes = findPanes()
      // After a change of page the focus is on none of its controls, and the page comes first.
      if (document.activeElement?.matches(`body, ${PAGE}`)) current = panes.find((pane) => pane.id === NAVIGATION_ID)
      const at = panes.indexOf(current as HTMLElement)
      const next = panes[(at + (shiftKey ? -1 : 1) + panes.length) % panes.length] ?? panes[0]
      if (next === undefined) return
      event.preventDefault()
      // By itself, the list of notices would always come next.
      event.stopImmediatePropagation()
      const known = lastFocus.get(next)
      if (known !== undefined && listFocusableElements(next).includes(known)) known.focus()
      else focusFirst(next)
    }

    document.addEventListener('focusin', onFocus)
    window.addEventListener('keydown', onKeyDown)
    return () => {
      document.removeEventListener('focusin', onFocus)
      window.removeEventListener('keydown', onKeyDown)
    }
  }, [])
}
