// biome-ignore-all lint/suspicious/noArrayIndexKey: a deck never changes once it is read
import { memo } from 'react'
import { useObjectUrl } from '#renderer/foundation/browser/use-object-url'
import { previewDrawingMissing, previewSlide } from '#renderer/messages/file-preview'
import { useLocale } from '#renderer/messages/locale'
import { PreviewScroller } from '../preview-scroller'
import { PreviewCutNotice, PreviewErrorState, PreviewLoadingState } from '../preview-states'
import { useGrowingCount } from '../use-growing-count'
import { useParsedFile } from '../use-parsed-file'
import type { Deck, Frame, Slide, SlideElement } from './deck'
import { readPptxDeck } from './read-pptx-deck'

const SLIDES_PER_FRAME = 1
/**
 * The limit grows with the zoom: at 2 the column is 200% wide but at most 124rem.
 */
const MAX_SLIDE_WIDTH_REM = 62

/**
 * The deck is null both while loading and after a failure, so the status decides which state
 * shows. The column is a component of its own because its hook could not follow these early
 * returns.
 */
export function PptxPreview({ url }: { url: string }) {
  const { status, data: deck, refusal } = useParsedFile(url, readPptxDeck)
  if (deck === null) return status === 'loading' ? <PreviewLoadingState /> : <PreviewErrorState refusal={refusal} />
  return <SlideColumn deck={deck} />
}

/**
 * Only the first slides, up to the current count, are mounted, so a long deck does not have to be
 * rendered in one go. The notice about a cut deck concerns what the reader left out, not slides
 * still to be mounted.
 */
function SlideColumn({ deck: { slideSize, slides, isCut } }: { deck: Deck }) {
  const shownCount = useGrowingCount(slides.length, SLIDES_PER_FRAME)
  return (
    <PreviewScroller hasPages>
      {(zoom) => (
        <div
          data-selectable="true"
          className="mx-auto flex flex-col gap-4 p-4"
          style={{ width: `${zoom * 100}%`, maxWidth: `${zoom * MAX_SLIDE_WIDTH_REM}rem` }}
        >
          {slides.slice(0, shownCount).map((slide) => (
            <SlideFigure key={slide.index} slide={slide} aspectRatio={slideSize.cx / slideSize.cy} />
          ))}
          {isCut && <PreviewCutNotice />}
        </div>
      )}
    </PreviewScroller>
  )
}

/**
 * The slide objects keep their identity and the ratio is a plain number, so a zoom step or a newly
 * added slide does not render the others again. The box is a size container, which makes cqw
 * lengths inside it, such as those of tables and rounded corners, follow the width of the slide.
 */
const SlideFigure = memo(function SlideFigure({ slide, aspectRatio }: { slide: Slide; aspectRatio: number }) {
  // The value is not used. Since memo skips a render with equal props, the caption needs a hook
  // here to follow a change of language.
  useLocale()
  return (
    <figure>
      <figcaption className="mb-1.5 text-xs text-muted-foreground">
        {previewSlide({ number: slide.index + 1 })}
      </figcaption>
      <div
        style={{ aspectRatio, background: slide.background }}
        className="relative overflow-clip bg-white text-black/90 shadow-card [container-type:size] [content-visibility:auto]"
      >
        {slide.elements.map((element, position) => (
          <PptxSlideElement key={position} element={element} />
        ))}
      </div>
    </figure>
  )
})

/**
 * Elements lie in the box by their percentages, and later ones cover earlier ones. The branches
 * return for images, shapes and missing drawings, which leaves tables for the end.
 */
function PptxSlideElement({ element }: { element: SlideElement }) {
  if (element.type === 'image') return <SlidePicture picture={element.picture} frame={element.frame} />
  if (element.type === 'shape') {
    // Text is as long as it is on the slide, where it runs over the edge of its box.
    const { height: minHeight, ...frame } = element.frame
    // Paragraph sizes become relative to the first one with text, while the box gets its own font
    // size from the style. With sizes 4400 and 2200 the paragraphs get 1em and 0.5em.
    const { size: firstSize = 1 } = element.paragraphs.find(({ text }) => text !== '') ?? {}
    return (
      <div
        style={{ ...frame, minHeight, ...element.style }}
        className="absolute flex flex-col overflow-hidden p-[0.25em] leading-[1.22] wrap-break-word whitespace-pre-wrap"
      >
        {element.paragraphs.map(({ text, size }, position) => (
          <p key={position} className="min-h-[1lh]" style={{ fontSize: `${size / firstSize}em` }}>
            {text}
          </p>
        ))}
      </div>
    )
  }
  if (element.type === 'missing') {
    return (
      <div
        style={element.frame}
        className="absolute grid place-items-center border border-black/30 border-dashed bg-white/80 p-2 text-center text-[min(12px,2.2cqw)] text-black/70"
      >
        {previewDrawingMissing()}
      </div>
    )
  }
  // A table that needs more room than its frame scrolls inside it. Spans that are undefined leave
  // no attribute on the cell.
  return (
    <div style={element.frame} className="absolute overflow-auto scheme-light">
      <table className="h-full min-w-full border-collapse bg-white/90 text-[min(12px,2.2cqw)] leading-[1.22]">
        <tbody>
          {element.rows.map((cells, row) => (
            <tr key={row}>
              {cells.map(({ text, ...spans }, column) => (
                <td key={column} {...spans} className="border border-black/20 px-[0.4em] whitespace-pre-wrap">
                  {text}
                </td>
              ))}
            </tr>
          ))}
        </tbody>
      </table>
    </div>
  )
}

/**
 * A component of its own, since the hook may not be called in only one branch of the element
 * above. Nothing is rendered as long as there is no URL.
 */
function SlidePicture({ picture, frame }: { picture: Blob; frame: Frame }) {
  const src = useObjectUrl(picture)
  return src && <img src={src} alt="" draggable={false} style={frame} className="absolute max-w-none object-contain" />
}
