/*
 * Checks the link for each map, and the cases that end in a search or in no link.
 */
import { expect, test } from 'vitest'
import { buildLocationUrl, type MapLocation, type MapTargetOptions } from './map-location'

const mac = { isDesktop: true, desktopOs: 'mac', isMainland: false }
const web = { isDesktop: false, desktopOs: 'mac', isMainland: false }
const mill = { title: 'Mill & quay', address: 'Quay 4', latitude: 1, longitude: 2 }

// `gcj02` on this mac turns the pin into a search for title and address together. A blank title
// makes the address the name, and Amap takes the longitude first, hence `2,1`. Longitude 180.5 is
// out of range, and no text is left to search for.
test.each<[MapLocation, MapTargetOptions, string | null]>([
  [mill, mac, 'maps://?ll=1,2&q=Mill%20%26%20quay&address=Quay%204'],
  [{ ...mill, coordinateSystem: 'gcj02' }, mac, 'maps://?q=Mill%20%26%20quay%20Quay%204'],
  [{ latitude: 1, longitude: 2 }, web, 'https://www.google.com/maps/search/?api=1&query=1,2'],
  [
    { ...mill, title: ' ' },
    { ...web, isMainland: true },
    'https://uri.amap.com/marker?position=2,1&name=Quay%204&coordinate=gaode&callnative=0',
  ],
  [{ latitude: 1, longitude: 180.5 }, mac, null],
])('links the location %j', (location, options, url) => {
  expect(buildLocationUrl(location, options)).toBe(url)
})
