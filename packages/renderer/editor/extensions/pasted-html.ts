import { normalizePastedTables } from './table'

/** Gives HTML from another page, a reply or a shown memo the forms that the schema reads. */
export function normalizePastedHtml(html: string): string {
  // What was copied from an editor has them already, and may be a few cells from the middle of a table.
  if (html.includes('data-pm-slice')) return html
  const page = new DOMParser().parseFromString(html, 'text/html')
  normalizePastedTables(page)
  normalizeTasks(page)
  removeOwnLinks(page)
  // The browser copies the looks of these along: bold, underlined, struck through.
  for (const element of page.querySelectorAll<HTMLElement>('h1, h2, h3, h4, h5, h6, a, a *, [data-type="taskItem"] p'))
    Object.assign(element.style, { fontWeight: '', textDecoration: '' })
  return page.body.innerHTML
}

/** A list with check boxes is a list of tasks. */
function normalizeTasks(page: Document): void {
  for (const box of page.querySelectorAll('li input[type="checkbox"]')) {
    const item = box.closest('li')
    const list = item?.parentElement
    if (item == null || !(list instanceof HTMLUListElement)) continue
    list.dataset.type = 'taskList'
    for (const { dataset } of list.querySelectorAll<HTMLElement>(':scope > li')) dataset.type = 'taskItem'
    item.dataset.checked = String(box.hasAttribute('checked'))
  }
}

/** Such as those of a reply's footnotes, which lead nowhere once they are in a memo. */
function removeOwnLinks(page: Document): void {
  const { protocol, host } = window.location
  for (const link of page.querySelectorAll('a'))
    if (link.href.startsWith(`${protocol}//${host}/`)) link.removeAttribute('href')
}
