import { find } from 'linkifyjs'
import {
  buildMapSearchUrl,
  buildMapUrl,
  type MapTarget,
  type MapTargetOptions,
  resolveMapTarget,
} from '#renderer/data/notes/map-location'
import type { CalendarEvent } from '../model/calendar-event'

export interface TextSegment {
  readonly text: string
  readonly url?: string
}

export interface EventLocationView {
  readonly primaryText: string
  readonly secondaryAddress: string | null
  readonly actionKind: 'map' | 'url' | 'copy'
  readonly mapTarget: MapTarget
  readonly targetUrl: string | null
  readonly searchMapUrl: string
  readonly copyText: string
  readonly segments: readonly TextSegment[]
}

/** Cuts a text at its web links. */
export function splitLinks(text: string): TextSegment[] {
  // The link finder would run on over full-width punctuation and tags. The replacement keeps all positions.
  const links = find(text.replace(/[，。；！？、（）「」<>"]/g, ' '), 'url').filter(({ href }) =>
    /^https?:/i.test(href),
  )
  const segments: TextSegment[] = []
  let position = 0
  for (const { start, end, href } of links) {
    segments.push({ text: text.slice(position, start) }, { text: text.slice(start, end), url: href })
    position = end
  }
  return [...segments, { text: text.slice(position) }].filter((segment) => segment.text !== '')
}

export function buildEventLocationView(
  { location, locationGeo = {} }: Pick<CalendarEvent, 'location' | 'locationGeo'>,
  options?: MapTargetOptions,
): EventLocationView | null {
  const { lat, lng, coordType } = locationGeo
  const hasCoords = Number.isFinite(lat) && Number.isFinite(lng)
  const placeName = locationGeo.name?.trim()
  const address = locationGeo.address?.trim()
  const primaryText = location?.trim() || placeName || address || (hasCoords ? `${lat},${lng}` : '')
  if (primaryText === '') return null

  const target = resolveMapTarget(options)
  const segments = splitLinks(primaryText)
  const link = segments.find(({ url }) => url !== undefined)?.url
  const view = { primaryText, secondaryAddress: null, mapTarget: target.mapTarget, copyText: primaryText, segments }

  if (hasCoords || address || (placeName && link === undefined)) {
    const secondaryAddress = address && address !== primaryText ? address : null
    const searchQuery = secondaryAddress ? `${primaryText} ${secondaryAddress}` : primaryText
    const url = buildMapUrl({ primaryText, secondaryAddress, searchQuery, hasCoords, lat, lng, coordType, ...target })
    const place = { secondaryAddress, copyText: searchQuery, segments: [{ text: primaryText }] }
    return { ...view, ...place, actionKind: 'map', targetUrl: url, searchMapUrl: url }
  }
  if (link !== undefined) return { ...view, actionKind: 'url', targetUrl: link, searchMapUrl: link }
  return {
    ...view,
    actionKind: 'copy',
    targetUrl: null,
    searchMapUrl: buildMapSearchUrl(primaryText, target.mapTarget),
  }
}
