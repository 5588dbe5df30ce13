/*
 * Turns a location into a link for Apple Maps, Amap or Google Maps. `buildLocationUrl` cleans the
 * texts, checks the coordinates and has the map chosen; `buildMapUrl` then decides between a pin
 * and a text search. Titles and addresses are encoded wherever they enter a link, since a `&` in
 * them would begin a new parameter.
 */
import { isMainlandEdition } from '#renderer/foundation/http/default-api-headers'
import { getPlatform } from '#renderer/foundation/platform/platform'
import { type CoordinateSystem, readCoordinates } from '#shared/note-domain/coordinates'

export type MapTarget = 'apple' | 'amap' | 'google'

export interface MapTargetOptions {
  readonly isDesktop?: boolean
  readonly desktopOs?: string
  readonly isMainland?: boolean
}

export interface MapPlace {
  readonly primaryText: string
  readonly secondaryAddress?: string | null
  readonly searchQuery: string
  readonly hasCoords: boolean
  readonly lat?: number | null
  readonly lng?: number | null
  readonly coordType?: CoordinateSystem | null
  readonly mapTarget: MapTarget
  readonly isMainland: boolean
}

export interface MapLocation {
  readonly title?: string | null
  readonly address?: string | null
  readonly latitude?: number | null
  readonly longitude?: number | null
  readonly coordinateSystem?: CoordinateSystem | null
}

const MAINLAND_MAPS = 'https://uri.amap.com'
const GLOBAL_MAP_SEARCH = 'https://www.google.com/maps/search/?api=1&query='

const encode = encodeURIComponent

/**
 * A default is evaluated when its option is undefined, so a caller that passes all three never
 * asks the platform.
 */
export function resolveMapTarget({
  isDesktop = getPlatform().env.target === 'desktop',
  desktopOs = getPlatform().env.os,
  isMainland = isMainlandEdition(),
}: MapTargetOptions = {}): { mapTarget: MapTarget; isMainland: boolean } {
  // A desktop with an unknown system is treated like a mac. `isMainland` is returned here too,
  // because it decides which coordinate system the Apple link accepts.
  if (isDesktop && (desktopOs === 'mac' || desktopOs === 'unknown')) return { mapTarget: 'apple', isMainland }
  return { mapTarget: isMainland ? 'amap' : 'google', isMainland }
}

export function buildMapSearchUrl(query: string, mapTarget: MapTarget): string {
  if (mapTarget === 'apple') return `maps://?q=${encode(query)}`
  if (mapTarget === 'amap') return `${MAINLAND_MAPS}/search?keyword=${encode(query)}&callnative=0`
  return GLOBAL_MAP_SEARCH + encode(query)
}

/** A pin at the coordinates. A map that expects another coordinate system would misplace it, and gets a search. */
export function buildMapUrl(place: MapPlace): string {
  const { primaryText, secondaryAddress, hasCoords, lat, lng, coordType, mapTarget, isMainland } = place
  const search = buildMapSearchUrl(place.searchQuery, mapTarget)
  // Tests the type, not the truth, of the numbers, as 0 is a valid latitude and longitude.
  if (!hasCoords || typeof lat !== 'number' || typeof lng !== 'number') return search
  switch (mapTarget) {
    case 'apple': {
      // Coordinates without a stated system are taken as fitting; a stated one has to be `gcj02`
      // for the mainland and `wgs84` elsewhere.
      if (coordType && coordType !== (isMainland ? 'gcj02' : 'wgs84')) return search
      const address = secondaryAddress ? `&address=${encode(secondaryAddress)}` : ''
      return `maps://?ll=${lat},${lng}&q=${encode(primaryText)}${address}`
    }
    case 'amap': {
      // Amap is told the system in the link, so neither one needs the search. A missing system is
      // passed as `gaode`. The position below puts longitude before latitude, the reverse of the
      // other two maps.
      const system = coordType === 'wgs84' ? 'wgs84' : 'gaode'
      return `${MAINLAND_MAPS}/marker?position=${lng},${lat}&name=${encode(primaryText)}&coordinate=${system}&callnative=0`
    }
    case 'google':
      return coordType === 'gcj02' ? search : `${GLOBAL_MAP_SEARCH}${lat},${lng}`
  }
}

/** Null for a location without a title, an address or valid coordinates. */
export function buildLocationUrl(location: MapLocation, options?: MapTargetOptions): string | null {
  const coordinates = readCoordinates(location.latitude, location.longitude)
  const address = location.address?.trim()
  const primaryText =
    location.title?.trim() || address || (coordinates && `${coordinates.latitude},${coordinates.longitude}`)
  if (!primaryText) return null
  // An address that already serves as the title is not repeated: with a blank title and `Quay 4`,
  // the search reads `Quay 4`, not `Quay 4 Quay 4`.
  const secondaryAddress = address === primaryText ? undefined : address
  return buildMapUrl({
    primaryText,
    secondaryAddress,
    searchQuery: secondaryAddress ? `${primaryText} ${secondaryAddress}` : primaryText,
    hasCoords: coordinates !== null,
    lat: coordinates?.latitude,
    lng: coordinates?.longitude,
    coordType: location.coordinateSystem,
    ...resolveMapTarget(options),
  })
}
