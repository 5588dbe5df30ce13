import { parseAsync, renderDocument } from 'docx-preview'
import { unzipSync } from 'fflate'
import { openWebLink } from '#renderer/markdown/open-web-link'
import { previewDrawingMissing } from '#renderer/messages/file-preview'
import { toHttpUrl } from '#shared/diagnostic-feedback/http-url'
import { inflateArchive } from '../archive/inflate-archive'
import { createLimitedBuilder, sharePictures, withoutRequests } from './docx-limits'
import { alignNumbers, keepNumberStyles, numberParagraphs } from './number-paragraphs'

/** Several hundred pages. The renderer works on the page's thread. */
const XML_LIMITS = { bytes: 24 * 1024 * 1024, tags: 1_000_000 }

/**
 * Only the pages near the screen are laid out. The others are as tall as their paper. A document that does not name its
 * paper gets the usual one.
 */
const PAGE_STYLE = `
  .docx-wrapper { background: none; padding: var(--page-gap) var(--page-gap) 0; width: max-content; min-width: 100%; box-sizing: border-box }
  .docx-wrapper > section.docx { content-visibility: auto; width: 612pt; min-height: 792pt; padding: 72pt; margin-bottom: var(--page-gap); box-shadow: 0 0 0 1px rgb(0 0 0 / 8%), 0 1px 4px rgb(0 0 0 / 12%) }
  svg, foreignObject { overflow: visible }
  ins, del { color: #b3261e }
  .missing { display: inline-grid !important; place-items: center; box-sizing: border-box; min-width: max-content; min-height: 3em; padding: 0 1em; border: 1px dashed rgb(0 0 0 / 30%); color: rgb(0 0 0 / 70%); font: 9pt sans-serif }`

/** The document with its styles, for a shadow root. */
export async function renderDocx(bytes: ArrayBuffer, signal: AbortSignal): Promise<HTMLElement> {
  const options = {
    h: createLimitedBuilder(),
    // The pattern for this takes minutes on a crafted file, and the browser's parser does not need it.
    trimXmlDeclaration: false,
    inWrapper: true,
    breakPages: true,
    ignoreLastRenderedPageBreak: true,
    // Without them, a proposal would read as if it were agreed.
    renderChanges: true,
    // Embedded HTML would become a frame of our own origin.
    renderAltChunks: false,
    // A shadow root cannot declare fonts.
    ignoreFonts: true,
  }
  const archive = await inflateArchive(bytes, XML_LIMITS, signal)
  const parsed = await parseAsync(archive, options)
  signal.throwIfAborted()
  sharePictures(parsed, unzipSync(archive), signal)
  const pages = document.createElement('div')
  for (const node of await renderDocument(parsed, options)) pages.append(node)
  for (const element of pages.querySelectorAll('script, iframe, object, embed, form, link, meta')) element.remove()
  for (const link of pages.querySelectorAll('a')) guardLink(link, pages)
  if (parsed.numberingPart) numberParagraphs(pages, parsed.numberingPart)
  for (const paragraph of pages.querySelectorAll<HTMLElement>('p[class*="docx-num-"]')) {
    const { textIndent } = paragraph.style
    if (textIndent) paragraph.style.setProperty('--hanging', textIndent.startsWith('-') ? textIndent.slice(1) : '0')
    paragraph.prepend(Object.assign(document.createElement('span'), { className: 'number' }))
  }
  // The renderer puts the text of a box into its outline, where it is not drawn.
  for (const text of pages.querySelectorAll(':is(rect, ellipse) > foreignObject')) text.parentElement?.after(text)
  // The renderer leaves a gap for every drawing that is not a picture.
  for (const drawing of pages.querySelectorAll('div[style*="inline-block"]:empty')) {
    drawing.classList.add('missing')
    drawing.textContent = previewDrawingMissing()
  }
  for (const name of ['style', 'fill', 'stroke']) {
    for (const element of pages.querySelectorAll(`[${name}*="("]`))
      element.setAttribute(name, withoutRequests(element.getAttribute(name) ?? ''))
  }
  // Bullets are private characters of fonts that most systems lack.
  for (const style of pages.querySelectorAll('style'))
    style.textContent = alignNumbers(keepNumberStyles(withoutRequests(style.textContent))).replace(
      /[\uf0a7\uf0b7]/g,
      '•',
    )
  pages.append(Object.assign(document.createElement('style'), { textContent: PAGE_STYLE }))
  return pages
}

function guardLink(link: HTMLAnchorElement, pages: HTMLElement): void {
  const target = link.getAttribute('href') ?? ''
  if (!target.startsWith('#') && toHttpUrl(target) === null) {
    link.removeAttribute('href')
    return
  }
  link.addEventListener('auxclick', (event) => event.preventDefault())
  link.addEventListener('click', (event) => {
    event.preventDefault()
    if (!target.startsWith('#')) openWebLink(target)
    else if (target !== '#') pages.querySelector(`#${CSS.escape(target.slice(1))}`)?.scrollIntoView()
  })
}
