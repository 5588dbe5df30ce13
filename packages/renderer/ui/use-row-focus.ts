import { type FocusEvent, type RefObject, useEffect, useRef } from 'react'

/** When the row that had the focus leaves the list, the row in its place gets it. Pass the result to the list. */
export function useRowFocus(list: RefObject<HTMLElement | null>) {
  const last = useRef<{ readonly row: Element; readonly place: number }>(undefined)

  useEffect(() => {
    if (last.current === undefined || last.current.row.isConnected || document.activeElement !== document.body) return
    const buttons = [...(list.current?.children ?? [])].map((row) => row.querySelector('button'))
    const next = buttons.slice(last.current.place).find((button) => button !== null)
    const button = next ?? buttons.findLast((candidate) => candidate !== null)
    last.current = undefined
    button?.focus()
  })

  return {
    onFocus({ target }: FocusEvent): void {
      const rows = [...(list.current?.children ?? [])]
      // The focus can also be in a row's menu, which is elsewhere in the document.
      const place = rows.findIndex((row) => row.contains(target))
      const row = rows[place]
      if (row !== undefined) last.current = { row, place }
    },
  }
}
