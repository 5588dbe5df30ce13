import { memo } from 'react'
import { formatDuration } from '#renderer/foundation/browser/format'
import {
  MaterialSymbolIconFlag,
  MaterialSymbolIconFlagFilled,
  MaterialSymbolIconPerson,
} from '#renderer/icons/audio-icons'
import { getCurrentLocale } from '#renderer/messages/current-locale'
import { useLocale } from '#renderer/messages/locale'
import { dockMark } from '#renderer/messages/recording-dock'
import {
  captionsDetected,
  captionsSpeaker,
  captionsSpeakerPending,
  markerShow,
} from '#renderer/messages/recording-panels'
import { Button } from '#renderer/ui/button'
import { joinClassNames } from '#renderer/ui/join-class-names'
import type { CaptionSegment } from '../engine/captions/caption-segments'
import { NO_TIME, type SegmentReveal } from './caption-reveal'

const FRESH_MS = 400
const FADE_IN = 'transition-[opacity,color] duration-200 data-fresh:starting:opacity-0'
const TONES = ['woad', 'verdigris', 'heather', 'walnut', 'madder', 'moss', 'cochineal', 'weld']

const freshMark = (atMs = NO_TIME) => (performance.now() - atMs < FRESH_MS ? '' : undefined)

/** The caption's moment in the recording, or null when its time counts from something else. */
export function momentOf({ timeBase, startMs }: CaptionSegment): number | null {
  return timeBase !== 'connection' && startMs >= 0 ? startMs / 1000 : null
}

function languageNameOf(code: string): string {
  try {
    return new Intl.DisplayNames(getCurrentLocale(), { type: 'language' }).of(code) ?? code
  } catch {
    // Not a language tag.
    return code
  }
}

interface RecordingCaptionRowProps {
  reveal: SegmentReveal
  isLarge: boolean
  showSpeaker: boolean
  /** From 1. Null while the speaker is not known. */
  speakerNumber: number | null
  /** In the order in which the speakers first spoke, which their colours follow. */
  speakerPosition: number
  translateTarget: string | null
  /** Null hides the flag. */
  flag: 'marked' | 'unmarked' | null
  onMarkMoment(timestampSec: number): void
}

export const RecordingCaptionRow = memo(function RecordingCaptionRow(props: RecordingCaptionRowProps) {
  useLocale()
  const { segment, all, revealed, stable, at, translatedAtMs } = props.reveal
  if (revealed === 0) return null
  const isInTarget =
    props.translateTarget !== null && (segment.translateLang ?? props.translateTarget) === props.translateTarget
  const translation = isInTarget && revealed === all.length ? segment.translateText : null
  const [mainSize, sideSize] = props.isLarge ? ['text-[22px]/8', 'text-[17px]/7'] : ['text-[15px]/6', 'text-row']
  return (
    <div data-translating={translation ? '' : undefined} className="rec-caption-row group pb-2.5 ps-7.5">
      {props.showSpeaker && <CaptionHeading {...props} />}
      <p
        data-caption-text=""
        data-selectable="true"
        dir="auto"
        aria-hidden={segment.state === 'partial' || undefined}
        className={`max-w-[80ch] wrap-anywhere ${translation ? `${sideSize} text-muted-foreground` : mainSize}`}
      >
        {all.slice(0, revealed).map((cluster, index) => (
          <span
            // biome-ignore lint/suspicious/noArrayIndexKey: a revision replaces the word at its place
            key={index}
            data-phase={index < stable ? 'stable' : 'tentative'}
            data-fresh={freshMark(at[index])}
            className={`${FADE_IN} data-[phase=tentative]:text-subtle-foreground`}
          >
            {cluster}
          </span>
        ))}
      </p>
      {translation && (
        <p
          data-caption-translation=""
          data-selectable="true"
          data-fresh={freshMark(translatedAtMs)}
          dir="auto"
          lang={props.translateTarget ?? undefined}
          className={`${FADE_IN} ${mainSize} max-w-[80ch] font-medium wrap-anywhere`}
        >
          {translation}
        </p>
      )}
      {segment.detectedLanguage !== null && (
        <p className="text-xs/5 text-subtle-foreground">
          {captionsDetected({ language: languageNameOf(segment.detectedLanguage) })}
        </p>
      )}
    </div>
  )
})

function CaptionHeading({ reveal, speakerNumber, speakerPosition, flag, onMarkMoment }: RecordingCaptionRowProps) {
  const moment = momentOf(reveal.segment)
  const tone = speakerNumber === null ? 'var(--input)' : `var(--memo-${TONES[speakerPosition % TONES.length]})`
  const flagLabel = flag === 'marked' ? markerShow() : dockMark()
  return (
    <div className="-ms-7.5 flex h-6 items-center gap-2 text-xs">
      <span
        aria-hidden="true"
        className="me-0.5 grid size-5 place-items-center rounded-full text-[10px] font-semibold select-none"
        style={{
          color: `color-mix(in srgb, ${tone} 70%, var(--foreground))`,
          background: `color-mix(in srgb, ${tone} 18%, transparent)`,
        }}
      >
        {speakerNumber ?? <MaterialSymbolIconPerson className="size-3" />}
      </span>
      <span className="font-semibold">
        {speakerNumber === null ? captionsSpeakerPending() : captionsSpeaker({ number: String(speakerNumber) })}
      </span>
      {moment !== null && <time className="text-subtle-foreground tabular-nums">{formatDuration(moment)}</time>}
      {moment !== null && flag !== null && (
        <Button
          variant="ghost"
          size="icon-sm"
          aria-label={flagLabel}
          data-tip={flagLabel}
          data-marked={flag === 'marked' ? '' : undefined}
          className={joinClassNames(
            '-ms-1',
            flag === 'marked'
              ? 'text-brand hover:text-brand'
              : '[@media(hover:hover)]:group-[:not(:hover,:focus-within)]:opacity-0',
          )}
          onClick={() => onMarkMoment(moment)}
        >
          {flag === 'marked' ? (
            <MaterialSymbolIconFlagFilled className="size-4" />
          ) : (
            <MaterialSymbolIconFlag className="size-4" />
          )}
        </Button>
      )}
    </div>
  )
}
