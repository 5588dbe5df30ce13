/*
 * Draws a notice as a card or as drawer content, and speaks it to screen readers through a
 * separate live region. `RecordingNoticeSheet` only presents: texts come from
 * `describeRecordingNotice`, the icon and colours from the two tables keyed by the notice's glyph
 * and severity, and the buttons and microphone control from the caller. Its one behaviour of its
 * own is collapsing, by button or Escape, where the surface and the placement allow it.
 */
import { type KeyboardEvent, type ReactNode, useId } from 'react'
import { keepFocus } from '#renderer/foundation/browser/keep-focus'
import {
  MaterialSymbolIconClock,
  MaterialSymbolIconDownload,
  MaterialSymbolIconExpandMore,
  MaterialSymbolIconGraphicEq,
  MaterialSymbolIconMic,
  MaterialSymbolIconRefresh,
} from '#renderer/icons/audio-icons'
import { noticeCollapse } from '#renderer/messages/recording-notices'
import { Button } from '#renderer/ui/button'
import { isEscapeOwnedElsewhere } from '#renderer/ui/escape-ownership'
import { joinClassNames } from '#renderer/ui/join-class-names'
import { RecordingFaultPill } from './fault-reference'
import type { RecordingNotice } from './notice-catalogue'
import { describeRecordingNotice } from './notice-copy'

export const NOTICE_GLYPHS = {
  mic: MaterialSymbolIconMic,
  download: MaterialSymbolIconDownload,
  clock: MaterialSymbolIconClock,
  refresh: MaterialSymbolIconRefresh,
  'graphic-eq': MaterialSymbolIconGraphicEq,
}

/**
 * The keys must match the `severity` values of a notice, because the sheet indexes this table
 * directly and has no fallback colour.
 */
export const SEVERITY_COLORS = {
  attention: 'bg-warning-mark/14 text-warning',
  danger: 'bg-destructive-tint/10 text-destructive dark:bg-destructive-tint/20',
  muted: 'bg-foreground/7 text-muted-foreground',
}

/** A sheet is a card of its own. The drawer is the same content as the capsule's panel. */
export type NoticeSurface = 'sheet' | 'drawer'

interface RecordingNoticeSheetProps {
  notice: RecordingNotice
  surface: NoticeSurface
  /** Why the last action changed nothing, or empty. */
  refusal: string
  /**
   * May be `false`, which leaves out its wrapper as well, so no empty margin remains.
   */
  microphoneControl: ReactNode
  actions: ReactNode
  onCollapse?(): void
}

export function RecordingNoticeSheet({ notice, surface, microphoneControl, ...props }: RecordingNoticeSheetProps) {
  // Unique for each rendered sheet, so the title and body ids do not clash when two sheets are on
  // the page.
  const id = useId()
  const { title, body, detail } = describeRecordingNotice(notice)
  const Glyph = NOTICE_GLYPHS[notice.glyph]
  // Only a card above the capsule can be collapsed. A notice that replaces the capsule gets
  // undefined here even if the caller passed a handler, and then both the button and the Escape
  // handling are off.
  const collapse = surface === 'sheet' && notice.placement === 'above-capsule' ? props.onCollapse : undefined

  // Receives keys that bubble up from the focused control inside the section, so Escape collapses
  // the sheet only while focus is within it.
  function onKeyDown(event: KeyboardEvent): void {
    // `defaultPrevented` means that a control inside has already used this Escape. Without the
    // check, one key press would be answered twice.
    if (!collapse || event.key !== 'Escape' || event.defaultPrevented) return
    if (isEscapeOwnedElsewhere()) return
    // Marks the key as used and keeps it from React handlers further up. Both happen only once it
    // is certain that the sheet will collapse, so an Escape it does not use travels on.
    event.preventDefault()
    event.stopPropagation()
    collapse()
  }

  return (
    <section
      aria-labelledby={`${id}-title`}
      aria-describedby={`${id}-body`}
      data-slot="notice-sheet"
      data-surface={surface}
      data-placement={notice.placement}
      data-notice-id={notice.id}
      data-notice-family={notice.family}
      className={joinClassNames('flex gap-3 p-4', surface === 'sheet' && 'rounded-2xl bg-popover shadow-popover')}
      onKeyDown={onKeyDown}
    >
      <span
        data-severity={notice.severity}
        className={`grid size-8 shrink-0 place-items-center rounded-[10px] ${SEVERITY_COLORS[notice.severity]}`}
      >
        <Glyph aria-hidden="true" className="size-4" />
      </span>
      <div className="min-w-0 flex-1">
        <header className="flex items-start justify-between gap-2">
          <h2 id={`${id}-title`} className="text-sm font-semibold">
            {title}
          </h2>
          {collapse && (
            <Button
              variant="ghost"
              size="icon-sm"
              className="-m-0.5"
              aria-label={noticeCollapse()}
              data-tip={noticeCollapse()}
              onMouseDown={keepFocus}
              onClick={collapse}
            >
              <MaterialSymbolIconExpandMore className="size-4" />
            </Button>
          )}
        </header>
        {detail && <p className="mt-0.5">{detail}</p>}
        <p id={`${id}-body`} className="mt-0.5 text-muted-foreground">
          {body}
        </p>
        <output className="block font-medium text-destructive not-empty:mt-2">{props.refusal}</output>
        {microphoneControl && <div className="mt-3">{microphoneControl}</div>}
        <footer className="mt-3.5 flex flex-wrap items-center gap-2">
          <RecordingFaultPill fault={notice.fault} compact={surface === 'drawer'} />
          <div className="ms-auto flex flex-wrap items-center justify-end gap-2">{props.actions}</div>
        </footer>
      </div>
    </section>
  )
}

/** Both regions always exist, because a screen reader only announces a change inside one. */
export function RecordingNoticeLiveRegion({ notice }: { notice: RecordingNotice | null }) {
  // A 'bar-only' notice is not announced here. It leaves both regions empty, as no notice does.
  const copy = notice && notice.placement !== 'bar-only' ? describeRecordingNotice(notice) : null
  // An absent detail is dropped before joining, so the title and body are separated by one space,
  // not two.
  const text = [copy?.title, copy?.detail, copy?.body].filter(Boolean).join(' ')
  // Danger goes to the alert, which interrupts speech, and the rest to the polite output. The text
  // is in one region at a time: when a danger notice gives way to a muted one, the alert empties
  // and the output fills.
  const isDanger = notice?.severity === 'danger'
  return (
    <div data-slot="notice-live-region" className="sr-only">
      <div role="alert" aria-atomic="true">
        {isDanger && text}
      </div>
      <output aria-atomic="true">{!isDanger && text}</output>
    </div>
  )
}
