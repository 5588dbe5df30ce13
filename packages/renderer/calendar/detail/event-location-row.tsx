import type { ComponentProps } from 'react'
import { copyWithToast } from '#renderer/foundation/browser/clipboard'
import { getPlatform } from '#renderer/foundation/platform/platform'
import { ControlIconArrowUpRight, ControlIconCopy } from '#renderer/icons/control-icons'
import { openWebLink } from '#renderer/markdown/open-web-link'
import * as m from '#renderer/messages/calendar'
import { Button } from '#renderer/ui/button'
import { showToast } from '../toast/toast-store'
import type { EventLocationView, TextSegment } from './location-view'

const MAP_NAMES = { apple: m.calendarOpenMap, amap: m.calendarOpenAmap, google: m.calendarOpenGoogleMaps }

function openMap(url: string): void {
  if (!url.startsWith('maps:')) openWebLink(url)
  else
    getPlatform()
      .system.openExternal(url)
      .catch(() => showToast(m.calendarMapFailed(), { tone: 'error' }))
}

function TextButton({ className = '', ...props }: ComponentProps<'button'>) {
  const look = 'rounded-xs text-start wrap-anywhere outline-ring hover:underline focus-visible:outline-2'
  return <button type="button" className={`${look} ${className}`} {...props} />
}

export function LinkedText({ segments, linkTestId }: { segments: readonly TextSegment[]; linkTestId?: string }) {
  return segments.map(({ text, url }, index) =>
    url === undefined ? (
      text
    ) : (
      // biome-ignore lint/suspicious/noArrayIndexKey: the segments of one text never change places
      <TextButton key={index} data-testid={linkTestId} className="text-info" onClick={() => openWebLink(url)}>
        {text}
      </TextButton>
    ),
  )
}

export function EventLocationRow({ locationView }: { locationView: EventLocationView }) {
  const { primaryText, secondaryAddress, actionKind, searchMapUrl, copyText, segments } = locationView
  const mapName = MAP_NAMES[locationView.mapTarget]()
  const primary = { 'data-testid': 'event-detail-location-primary' }
  const showMap = () => openMap(searchMapUrl)
  const copy = () => void copyWithToast(copyText)

  if (actionKind === 'url') {
    if (segments.length === 1) return <LinkedText segments={segments} linkTestId={primary['data-testid']} />
    return (
      <p {...primary} className="py-1 wrap-anywhere">
        <LinkedText segments={segments} linkTestId="event-detail-location-link" />
      </p>
    )
  }
  if (actionKind === 'map') {
    return (
      <div className="flex flex-col items-start py-1">
        <TextButton {...primary} data-tip={mapName} onClick={showMap}>
          {primaryText}
        </TextButton>
        {secondaryAddress && (
          <span data-testid="event-detail-location-secondary" className="text-xs text-muted-foreground">
            {secondaryAddress}
          </span>
        )}
        <TextButton
          data-testid="event-detail-location-map-link"
          data-tip={mapName}
          className="flex items-center gap-0.5 text-xs/5 text-info"
          onClick={showMap}
        >
          {m.calendarShowOnMap()}
          <ControlIconArrowUpRight className="size-3" />
        </TextButton>
      </div>
    )
  }
  return (
    <div className="group flex w-full items-center">
      <TextButton {...primary} data-tip={copyText} className="me-auto" onClick={copy}>
        {primaryText}
      </TextButton>
      <span className="flex opacity-0 group-focus-within:opacity-100 group-hover:opacity-100 [@media(hover:none)]:opacity-100">
        <Button
          variant="ghost"
          size="icon-sm"
          data-testid="event-detail-location-copy-btn"
          aria-label={m.calendarCopyPlace()}
          data-tip={m.calendarCopyPlace()}
          onClick={copy}
        >
          <ControlIconCopy className="size-3.5" />
        </Button>
        <Button
          variant="ghost"
          size="icon-sm"
          data-testid="event-detail-location-map-btn"
          aria-label={mapName}
          data-tip={mapName}
          onClick={showMap}
        >
          <ControlIconArrowUpRight className="size-3.5" />
        </Button>
      </span>
    </div>
  )
}
