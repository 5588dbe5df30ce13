/** The row or card of the first of these notes that is on screen. It gets the focus back from a menu or dialog. */
export function findListedNote(...noteIds: readonly string[]): HTMLElement | undefined {
  const cards = document.querySelectorAll<HTMLElement>('[data-content-window-list] [data-content-window-id]')
  const byId = new Map([...cards].map((card) => [card.dataset.contentWindowId, card]))
  return noteIds.map((id) => byId.get(id)).find((card) => card !== undefined)
}
