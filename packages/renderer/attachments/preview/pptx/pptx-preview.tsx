// biome-ignore-all lint/suspicious/noArrayIndexKey: a deck never changes once it is read
import { memo } from 'react'
import { previewSlide } from '#renderer/messages/file-preview'
import { useObjectUrl } from '../../use-object-url'
import { PreviewCutNotice, PreviewErrorState, PreviewLoadingState } from '../preview-states'
import { useGrowingCount } from '../use-growing-count'
import { useParsedFile } from '../use-parsed-file'
import type { Deck, Frame, Slide, SlideElement } from './deck'
import { readPptxDeck } from './read-pptx-deck'

const SLIDES_PER_FRAME = 1

export function PptxPreview({ url }: { url: string }) {
  const { status, data: deck } = useParsedFile(url, readPptxDeck)
  if (deck === null) return status === 'loading' ? <PreviewLoadingState /> : <PreviewErrorState />
  return <SlideColumn deck={deck} />
}

function SlideColumn({ deck: { slideSize, slides, isCut } }: { deck: Deck }) {
  const shownCount = useGrowingCount(slides.length, SLIDES_PER_FRAME)
  return (
    <div data-selectable="true" className="flex min-h-full flex-col items-center gap-4 bg-muted p-4">
      {slides.slice(0, shownCount).map((slide) => (
        <SlideFigure key={slide.index} slide={slide} aspectRatio={slideSize.cx / slideSize.cy} />
      ))}
      {isCut && <PreviewCutNotice />}
    </div>
  )
}

const SlideFigure = memo(function SlideFigure({ slide, aspectRatio }: { slide: Slide; aspectRatio: number }) {
  return (
    <figure className="w-full max-w-240">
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

function PptxSlideElement({ element }: { element: SlideElement }) {
  if (element.type === 'image') return <SlidePicture picture={element.picture} frame={element.frame} />
  if (element.type === 'shape') {
    // Text is as long as it is on the slide, where it runs over the edge of its box.
    const { height: minHeight, ...frame } = element.frame
    return (
      <div
        style={{ ...frame, minHeight, ...element.style }}
        className="absolute flex flex-col justify-center overflow-hidden p-[0.25em] leading-[1.22] wrap-break-word whitespace-pre-wrap"
      >
        {element.text}
      </div>
    )
  }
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

function SlidePicture({ picture, frame }: { picture: Blob; frame: Frame }) {
  const src = useObjectUrl(picture)
  return src && <img src={src} alt="" draggable={false} style={frame} className="absolute max-w-none object-contain" />
}
